// The children of one block as a list that is reordered by dragging. A block stays drawn, with its caret, when the
// service gives its reference another id.

import { memo, type ReactNode, useRef } from 'react';
import { shownBlocks } from '@/lib/blocks/read-blocks.ts';
import { sortableItem, sortableList } from './block-drag.ts';
import { KeptCaret } from './KeptCaret.ts';
import { type Group, regroup } from './nest-groups.ts';
import { useGrowingCount } from './use-growing-count.ts';
import { useKeptFocus } from './use-kept-focus.ts';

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
  names: readonly string[];
  groups: readonly Group[];
}

export function SortableNest({ refIds, children, groupClassName }: SortableNestProps) {
  const drawn = useRef<Drawn>({ refIds: [], refs: new Map(), names: [], groups: [] });
  if (drawn.current.refIds !== refIds) {
    const refs = namedRefs(refIds);
    const names = [...refs.keys()];
    drawn.current = { refIds, refs, names, groups: regroup(drawn.current.groups, names) };
  }
  const { refs, names, groups } = drawn.current;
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
      <KeptCaret order={names} />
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
        <SortableItem key={entries[index]} name={entries[index]!} refId={refId} draw={draw} />
      ))}
    </div>
  );
}, isSameGroup);

interface SortableItemProps extends Pick<NestGroupProps, 'draw'> {
  name: string;
  refId: number;
}

const SortableItem = memo(function SortableItem({ name, refId, draw }: SortableItemProps) {
  return (
    <div ref={useKeptFocus(name)} {...sortableItem(refId)}>
      {draw(refId)}
    </div>
  );
});
