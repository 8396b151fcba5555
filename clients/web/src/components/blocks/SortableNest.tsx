// The children of one block as a list that is reordered by dragging. A block stays drawn, with its caret, when the
// service gives its reference another id.

import { memo, type ReactNode, useRef } from 'react';
import { shownBlocks } from '@/lib/blocks/read-blocks.ts';
import { sortableItem, sortableList } from './block-drag.ts';
import { type Group, regroup } from './nest-groups.ts';
import { useGrowingCount } from './use-growing-count.ts';

export interface SortableNestProps {
  /** References in their order. */
  refIds: readonly number[];
  /** Draws the child of a reference; always the same function. */
  children: (refId: number) => ReactNode;
  /** Around each group of neighbours. */
  groupClassName?: string | undefined;
}

/** The references by the names of their children; one that stands here twice has two names. */
function namedRefs(refIds: readonly number[]): Map<string, number> {
  const named = new Map<string, number>();
  for (const refId of refIds) {
    const childId = shownBlocks().ref(refId)?.to_id ?? String(refId);
    named.set(named.has(childId) ? `${childId} ${refId}` : childId, refId);
  }
  return named;
}

interface Drawn {
  refIds: readonly number[];
  refs: ReadonlyMap<string, number>;
  groups: readonly Group[];
}

export function SortableNest({ refIds, children, groupClassName }: SortableNestProps) {
  const drawn = useRef<Drawn>({ refIds: [], refs: new Map(), groups: [] });
  if (drawn.current.refIds !== refIds) {
    const refs = namedRefs(refIds);
    drawn.current = { refIds, refs, groups: regroup(drawn.current.groups, [...refs.keys()]) };
  }
  const { refs, groups } = drawn.current;
  const count = useGrowingCount(groups.length);
  return (
    <div {...sortableList}>
      {groups.slice(0, count).map(({ id, entries }) => (
        <NestGroup
          key={id}
          entries={entries}
          refIds={entries.map((entry) => refs.get(entry)!)}
          draw={children}
          className={groupClassName}
        />
      ))}
    </div>
  );
}

interface NestGroupProps {
  entries: readonly string[];
  refIds: readonly number[];
  draw: (refId: number) => ReactNode;
  className: string | undefined;
}

function isSameGroup(one: NestGroupProps, other: NestGroupProps): boolean {
  return (
    one.draw === other.draw &&
    one.className === other.className &&
    one.refIds.length === other.refIds.length &&
    one.refIds.every((refId, index) => refId === other.refIds[index])
  );
}

const NestGroup = memo(function NestGroup({ entries, refIds, draw, className }: NestGroupProps) {
  return (
    <div className={className}>
      {refIds.map((refId, index) => (
        <SortableItem key={entries[index]} refId={refId} draw={draw} />
      ))}
    </div>
  );
}, isSameGroup);

const SortableItem = memo(function SortableItem({
  refId,
  draw,
}: Pick<NestGroupProps, 'draw'> & { refId: number }) {
  return <div {...sortableItem(refId)}>{draw(refId)}</div>;
});
