// The children of one block as a list that is reordered by dragging. A block stays drawn, with its caret, when the
// service gives its reference another id.

import { memo, type ReactNode } from 'react';
import { shownBlocks } from '@/lib/blocks/read-blocks.ts';
import { sortableItem } from './block-drag.ts';
import { useGrowingCount } from './use-growing-count.ts';

export interface SortableNestProps {
  /** References in their order. */
  refIds: readonly number[];
  /** Draws the child of a reference; always the same function. */
  children: (refId: number) => ReactNode;
  /** Around each child. */
  itemClassName?: string | undefined;
}

export function SortableNest({ refIds, children, itemClassName }: SortableNestProps) {
  const count = useGrowingCount(refIds.length);
  const met = new Map<string, number>();
  return (
    <div>
      {refIds.slice(0, count).map((refId) => {
        // The same child may stand here twice.
        const childId = shownBlocks().ref(refId)?.to_id ?? String(refId);
        const times = met.get(childId) ?? 0;
        met.set(childId, times + 1);
        return (
          <SortableItem
            key={times === 0 ? childId : `${childId} ${times}`}
            refId={refId}
            draw={children}
            className={itemClassName}
          />
        );
      })}
    </div>
  );
}

const SortableItem = memo(function SortableItem({
  refId,
  draw,
  className,
}: {
  refId: number;
  draw: (refId: number) => ReactNode;
  className: string | undefined;
}) {
  return (
    <div {...sortableItem(refId)} className={className}>
      {draw(refId)}
    </div>
  );
});
