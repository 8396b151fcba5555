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
}

export function SortableNest({ refIds, children }: SortableNestProps) {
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
          <SortableItem key={times === 0 ? childId : `${childId} ${times}`} refId={refId} draw={children} />
        );
      })}
    </div>
  );
}

const SortableItem = memo(function SortableItem({
  refId,
  draw,
}: {
  refId: number;
  draw: (refId: number) => ReactNode;
}) {
  return <div {...sortableItem(refId)}>{draw(refId)}</div>;
});
