// Where the panes of a split tree stand. Panes are placed side by side in one list, not inside of one another, so that
// splitting or closing one leaves the terminals of all others as they are.

import type { SplitBranch, SplitDirection, SplitLeaf, SplitTreeNode } from './split-tree.ts';

/** In percent of the whole grid. */
export interface PaneRect {
  left: number;
  top: number;
  width: number;
  height: number;
}

export interface PlacedPane {
  leaf: SplitLeaf;
  rect: PaneRect;
}

/** The line between a child of a split and the next one. */
export interface PlacedSeparator {
  split: SplitBranch;
  /** Of the child before it. */
  index: number;
  /** Without a width, or without a height. */
  rect: PaneRect;
  /** Of the whole split, along its direction. */
  length: number;
}

export interface PaneLayout {
  panes: PlacedPane[];
  separators: PlacedSeparator[];
}

const WHOLE: PaneRect = { left: 0, top: 0, width: 100, height: 100 };

/** The part of a rectangle that begins after `start` percent of it and takes `share` percent. */
function partOf(rect: PaneRect, direction: SplitDirection, start: number, share: number): PaneRect {
  const { left, top, width, height } = rect;
  return direction === 'horizontal'
    ? { left: left + (width * start) / 100, top, width: (width * share) / 100, height }
    : { left, top: top + (height * start) / 100, width, height: (height * share) / 100 };
}

export function layoutPanes(tree: SplitTreeNode, rect: PaneRect = WHOLE): PaneLayout {
  if (tree.type === 'leaf') return { panes: [{ leaf: tree, rect }], separators: [] };
  const { direction, children, sizes } = tree;
  const layout: PaneLayout = { panes: [], separators: [] };
  const length = direction === 'horizontal' ? rect.width : rect.height;
  let start = 0;
  children.forEach((child, index) => {
    const share = sizes[index] ?? 0;
    if (index > 0) {
      layout.separators.push({
        split: tree,
        index: index - 1,
        rect: partOf(rect, direction, start, 0),
        length,
      });
    }
    const { panes, separators } = layoutPanes(child, partOf(rect, direction, start, share));
    layout.panes.push(...panes);
    layout.separators.push(...separators);
    start += share;
  });
  return layout;
}

const SMALLEST_SHARE = 10;

/** The sizes after the line behind a child moved by so many percent of the split. Only its two neighbours change. */
export function moveSeparator(sizes: readonly number[], index: number, percent: number): number[] {
  const before = sizes[index] ?? 0;
  const after = sizes[index + 1] ?? 0;
  // With many panes some are smaller already; they may stay so, but not shrink.
  const most = Math.max(0, after - SMALLEST_SHARE);
  const least = Math.min(0, SMALLEST_SHARE - before);
  const moved = Math.min(most, Math.max(least, percent));
  return sizes.with(index, before + moved).with(index + 1, after - moved);
}
