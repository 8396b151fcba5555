// The children of one block as a list that is reordered by dragging. A block stays drawn, with its caret, when the
// service gives its reference another id.

import { memo, type ReactNode, useRef, useState } from 'react';
import { shownBlocks } from '@/lib/blocks/read-blocks.ts';
import { sortableGroup, sortableItem, sortableList } from './block-drag.ts';
import { type Group, regroup } from './nest-groups.ts';
import { RestoreCaret } from './RestoreCaret.ts';
import { useFocusAfterMove } from './use-focus-after-move.ts';
import { useProgressiveCount } from './use-progressive-count.ts';

export interface SortableNestProps {
  /** References in their order. */
  refIds: readonly number[];
  /** Draws the child of a reference; always the same function. */
  children: (refId: number) => ReactNode;
  /** For the blocks of a page: those that are scrolled out of sight cost no layout. */
  isPage?: boolean | undefined;
}

/** Groups in a chapter: at every frame the browser looks at each chapter, and at the groups of those in sight. */
const CHAPTER = 10;

/**
 * What stands beside a block (handle, toolbar) is inside of its group, which is as wide as the page; on a narrow one the
 * toolbar reaches 16 pixels above the block. The group that has the focus may reach beyond it, as with a menu.
 */
const SKIPPED =
  '-mr-(--page-end) -ml-(--page-start) pr-(--page-end) pl-(--page-start) [content-visibility:auto] [overflow-clip-margin:16px] focus-within:[content-visibility:visible]';

const GROUP_PX = 750;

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
  /** Their entries are ids of groups. */
  chapters: readonly Group[];
}

export function SortableNest({ refIds, children, isPage }: SortableNestProps) {
  const drawn = useRef<Drawn>({ refIds: [], refs: new Map(), names: [], groups: [], chapters: [] });
  if (drawn.current.refIds !== refIds) {
    const refs = namedRefs(refIds);
    const names = [...refs.keys()];
    const groups = regroup(drawn.current.groups, names);
    const ids = groups.map(({ id }) => String(id));
    const chapters = regroup(drawn.current.chapters, ids, CHAPTER);
    drawn.current = { refIds, refs, names, groups, chapters };
  }
  const { refs, names, groups, chapters } = drawn.current;
  const count = useProgressiveCount(groups.length);
  const shown = new Map(groups.slice(0, count).map((group) => [String(group.id), group]));
  return (
    <div {...sortableList}>
      {chapters.map(({ id, entries }) => {
        const inside = entries.flatMap((group) => shown.get(group) ?? []);
        if (inside.length === 0) return null;
        return (
          <Neighbours key={id} isPage={isPage} likelyHeight={entries.length * GROUP_PX}>
            {inside.map((group) => (
              <NestGroup
                key={group.id}
                entries={group.entries}
                refIds={group.entries.map((entry) => refs.get(entry)!)}
                draw={children}
                isPage={isPage}
              />
            ))}
          </Neighbours>
        );
      })}
      <RestoreCaret order={names} />
    </div>
  );
}

interface NeighboursProps extends Pick<SortableNestProps, 'isPage'> {
  /** Until they were in sight. */
  likelyHeight: number;
  children: ReactNode;
}

function Neighbours({ isPage, likelyHeight, children }: NeighboursProps) {
  // The browser keeps in place what somebody reads while others write above it, unless a style around it changes.
  const [style] = useState({ containIntrinsicHeight: `auto ${likelyHeight}px` });
  return (
    <div {...sortableGroup} {...(isPage && { className: SKIPPED, style })}>
      {children}
    </div>
  );
}

interface NestGroupProps {
  entries: readonly string[];
  refIds: readonly number[];
  draw: (refId: number) => ReactNode;
  isPage: boolean | undefined;
}

function isSameGroup(one: NestGroupProps, other: NestGroupProps): boolean {
  return (
    one.draw === other.draw &&
    one.isPage === other.isPage &&
    one.refIds.length === other.refIds.length &&
    one.refIds.every((refId, index) => refId === other.refIds[index])
  );
}

const NestGroup = memo(function NestGroup({ entries, refIds, draw, isPage }: NestGroupProps) {
  return (
    <Neighbours isPage={isPage} likelyHeight={GROUP_PX}>
      {refIds.map((refId, index) => (
        <SortableItem key={entries[index]} name={entries[index]!} refId={refId} draw={draw} />
      ))}
    </Neighbours>
  );
}, isSameGroup);

interface SortableItemProps extends Pick<NestGroupProps, 'draw'> {
  name: string;
  refId: number;
}

const SortableItem = memo(function SortableItem({ name, refId, draw }: SortableItemProps) {
  return (
    <div ref={useFocusAfterMove(name)} {...sortableItem(refId)}>
      {draw(refId)}
    </div>
  );
});
