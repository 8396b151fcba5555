/*
 * Checks the geometry of split panes as plain numbers in percent of the grid, without rendering.
 * One test lays out a nested tree and compares rectangles and separators; the other drags a line
 * and compares the shares.
 */
import { expect, it } from 'vitest';
import { layoutPanes, moveSeparator } from './pane-layout.ts';
import type { SplitTreeNode } from './split-tree.ts';

const leaf = (id: string): SplitTreeNode => ({ type: 'leaf', id, paneId: id });
const split = (
  direction: 'horizontal' | 'vertical',
  sizes: number[],
  ...children: SplitTreeNode[]
): SplitTreeNode => ({ type: 'split', id: `${direction}-${children.length}`, direction, children, sizes });

it('places nested panes and the lines between them', () => {
  const tree = split('horizontal', [60, 40], leaf('a'), split('vertical', [25, 75], leaf('b'), leaf('c')));
  const { panes, separators } = layoutPanes(tree);
  // The right column is 40 wide from 60 on; c begins after 25 percent of its height and takes 75.
  expect(panes.map(({ leaf: { paneId }, rect }) => [paneId, ...Object.values(rect)])).toEqual([
    ['a', 0, 0, 60, 100],
    ['b', 60, 0, 40, 25],
    ['c', 60, 25, 40, 75],
  ]);
  expect(separators.map(({ rect, length }) => [...Object.values(rect), length])).toEqual([
    [60, 0, 0, 100, 100],
    [60, 25, 40, 0, 100],
  ]);
});

it.each([
  ['moves a line between its two neighbours', [30, 30, 40], 1, 5, [30, 35, 35]],
  ['stops before a pane gets too small', [60, 40], 0, 50, [90, 10]],
  ['does so on the other side', [60, 40], 0, -55, [10, 90]],
  ['lets a pane that is smaller already stay so', [5, 95], 0, -3, [5, 95]],
])('%s', (_name, sizes, index, percent, result) => {
  // For 50 on [60, 40], the right pane can give up 40 - 10 = 30, hence [90, 10].
  expect(moveSeparator(sizes, index, percent)).toEqual(result);
});
