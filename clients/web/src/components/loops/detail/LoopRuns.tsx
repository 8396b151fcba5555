// The runs of the open loop: the newest few, and on request all of them.
import type { CachedLoopRun } from '@corvantile/state/loop/loop-records.ts';
import { type RefObject, useState } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { ErrorState } from '@/components/ui/ErrorState.tsx';
import { LongList } from '@/components/ui/LongList.tsx';
import { Skeleton } from '@/components/ui/Skeleton.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { FIRST_RUNS, useLoopRuns, useLoopStore } from '@/lib/loops/loop-store.ts';
import { LoopRunCard } from './LoopRunCard.tsx';

/** How many runs are shown until the user asks for all. */
const NEWEST = 6;

export interface LoopRunsProps {
  slug: string;
  onOpen: (run: CachedLoopRun) => void;
  onCancel: (runId: number) => void;
  /** The scrolling page that contains the runs. */
  scroller: RefObject<HTMLElement | null>;
}

/** Its state belongs to one loop: give it the slug as its `key`. */
export function LoopRuns({ slug, onOpen, onCancel, scroller }: LoopRunsProps) {
  const t = useTranslations('loops');
  const runs = useLoopRuns();
  const { runsLoading, runsFetched, runsTotalCount, failures, fetchRuns, loadMoreRuns } = useLoopStore();
  const [showsAll, setShowsAll] = useState(false);
  const shown = showsAll ? runs : runs.slice(0, NEWEST);
  // A run that has just begun isn't in the service's count yet.
  const total = Math.max(runs.length, runsTotalCount);
  const hasMore = shown.length < total;

  const showMore = () => {
    setShowsAll(true);
    if (runs.length < total) void loadMoreRuns(slug);
  };
  const card = (run: CachedLoopRun) => <LoopRunCard run={run} onOpen={onOpen} onCancel={onCancel} />;

  return (
    <section aria-label={t('recentRuns')} className="@container min-w-0">
      <header className="flex min-h-8 items-center justify-between gap-3">
        <h2 className="font-semibold text-base">{t('recentRuns')}</h2>
        {runs.length > 0 && (
          <span className="text-muted-foreground text-xs tabular-nums">
            {t('showingLast', { count: shown.length, total })}
          </span>
        )}
      </header>
      {runs.length > 0 ? (
        <LongList items={shown} keyOf={(run) => run.id} rowHeight={58} row={card} scroller={scroller} />
      ) : runsFetched ? (
        <p className="rounded-md border px-4 py-8 text-center text-muted-foreground">{t('noRuns')}</p>
      ) : failures.runs !== undefined ? (
        <ErrorState
          size="compact"
          className="rounded-md border"
          what="runs"
          description={failures.runs}
          retryLabel={t('retry')}
          onRetry={() => void fetchRuns(slug, FIRST_RUNS)}
        />
      ) : (
        <RunsSkeleton />
      )}
      {hasMore && (
        <Button variant="ghost" size="sm" className="mt-2" disabled={runsLoading} onClick={showMore}>
          {t(showsAll || runsLoading ? 'loadMore' : 'viewAll')} →
        </Button>
      )}
    </section>
  );
}

function RunsSkeleton() {
  return (
    <div className="flex flex-col gap-0.5">
      {[1, 2, 3, 4, 5, 6].map((row) => (
        <Skeleton key={row} className="h-14" />
      ))}
    </div>
  );
}
