// The number of comments below a block, which opens its thread.

import { MessageSquare } from 'lucide-react';
import { cn } from '@/components/ui/class-names.ts';
import { useBlockstoreStore } from '@/lib/blocks/blockstore-store.ts';
import { useComments } from '@/lib/blocks/use-blocks.ts';
import { toggleComments } from './block-actions.ts';
import { commentCount } from './comment-count.ts';

export function CommentsSection({ blockId }: { blockId: string }) {
  const count = useComments(blockId).length;
  // Compared inside the selector, so that opening a thread draws only the sections whose answer
  // changes, not those of all blocks on the page.
  const isOpen = useBlockstoreStore((state) => state.activeCommentBlockID === blockId);
  // Comes after both hooks, which have to run in every render. Without comments there is no
  // button, even if the block's thread is open.
  if (count === 0) return null;
  return (
    <button
      type="button"
      aria-expanded={isOpen}
      onClick={() => toggleComments(blockId)}
      className={cn(
        'focus-ring my-0.5 flex h-5 items-center gap-1 rounded-sm px-1 text-muted-foreground text-xs hover:bg-accent hover:text-foreground',
        isOpen && 'bg-accent text-foreground',
      )}
    >
      <MessageSquare className="size-3" />
      {commentCount(count)}
    </button>
  );
}
