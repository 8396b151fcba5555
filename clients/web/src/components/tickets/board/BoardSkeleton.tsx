// Shown while the board is loading for the first time.

import { LoadingText } from '@/components/ui/LoadingText.tsx';
import { Skeleton } from '@/components/ui/Skeleton.tsx';

/** By column. */
const CARDS = { backlog: 3, todo: 4, in_progress: 2, in_review: 2 };

export function BoardSkeleton() {
  return (
    <output className="flex h-full gap-3 overflow-hidden p-4">
      <LoadingText />
      {Object.entries(CARDS).map(([column, cards]) => (
        <span
          key={column}
          className="flex h-full w-80 shrink-0 flex-col gap-2 rounded-md border bg-chrome p-2"
        >
          <Skeleton className="my-2 h-4 w-24" />
          {Array.from({ length: cards }, (_, card) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: the cards are alike and never move
            <Skeleton key={card} className="h-24" />
          ))}
        </span>
      ))}
    </output>
  );
}
