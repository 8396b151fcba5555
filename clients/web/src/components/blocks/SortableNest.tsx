// The children of one block as a list that can be reordered by dragging. A child stays mounted, with its caret, when
// the service gives its reference another id.

import { memo, type ReactNode, useRef, useState } from 'react';
import { shownBlocks } from '@/lib/blocks/read-blocks.ts';
import { sortableGroup, sortableItem, sortableList } from './block-drag.ts';
import { type Group, regroup } from './nest-groups.ts';
import { RestoreCaret } from './RestoreCaret.ts';
import { useFocusAfterMove } from './use-focus-after-move.ts';
import { useProgressiveCount } from './use-progressive-count.ts';

export interface SortableNestProps {
  /** Ids of the references, in order. */
  refIds: readonly number[];
  /** Draws the child of a reference. Must be the same function on every render. */
  children: (refId: number) => ReactNode;
  /** For the blocks of a page: those outside the visible area are not laid out. */
  isPage?: boolean | undefined;
}

/** Groups per chapter. For every frame the browser checks all chapters, but only the groups of the visible ones. */
const GROUPS_PER_CHAPTER = 10;

/**
 * Handles and toolbars beside a block have to be inside its group, which is therefore as wide as the page. On a narrow
 * page the toolbar reaches 16 pixels above the block. The group with the focus is not clipped, since a menu may be open
 * in it.
 */
const SKIPPED_WHEN_HIDDEN =
  '-mr-(--page-end) -ml-(--page-start) pr-(--page-end) pl-(--page-start) [content-visibility:auto] [overflow-clip-margin:16px] focus-within:[content-visibility:visible]';

const GROUP_PX = 750;

/** References by the id of their child. When a child occurs twice, the second key also holds the reference's id. */
function refsByName(refIds: readonly number[]): Map<string, number> {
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
  /** The entries of a chapter are ids of groups. */
  chapters: readonly Group[];
}

export function SortableNest({ refIds, children, isPage }: SortableNestProps) {
  const drawn = useRef<Drawn>({ refIds: [], refs: new Map(), names: [], groups: [], chapters: [] });
  if (drawn.current.refIds !== refIds) {
    const refs = refsByName(refIds);
    const names = [...refs.keys()];
    const groups = regroup(drawn.current.groups, names);
    const ids = groups.map(({ id }) => String(id));
    const chapters = regroup(drawn.current.chapters, ids, GROUPS_PER_CHAPTER);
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
          <SkippableBox key={id} isPage={isPage} estimatedHeight={entries.length * GROUP_PX}>
            {inside.map((group) => (
              <NestGroup
                key={group.id}
                entries={group.entries}
                refIds={group.entries.map((entry) => refs.get(entry)!)}
                draw={children}
                isPage={isPage}
              />
            ))}
          </SkippableBox>
        );
      })}
      <RestoreCaret order={names} />
    </div>
  );
}

interface SkippableBoxProps extends Pick<SortableNestProps, 'isPage'> {
  /** The assumed height of a group that has not been visible yet. */
  estimatedHeight: number;
  children: ReactNode;
}

function SkippableBox({ isPage, estimatedHeight, children }: SkippableBoxProps) {
  // Must stay the same object. The browser keeps the visible text in place while other users write above it, unless the
  // style of an element around it changes.
  const [style] = useState({ containIntrinsicHeight: `auto ${estimatedHeight}px` });
  return (
    <div {...sortableGroup} {...(isPage && { className: SKIPPED_WHEN_HIDDEN, style })}>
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
    <SkippableBox isPage={isPage} estimatedHeight={GROUP_PX}>
      {refIds.map((refId, index) => (
        <SortableItem key={entries[index]} name={entries[index]!} refId={refId} draw={draw} />
      ))}
    </SkippableBox>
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
