/*
 * Checks that a positive width, as number or text, becomes a share, and other input half a row.
 */
import { expect, it } from 'vitest';
import { columnSize } from './column-size.ts';

it.each([
  [2, '2 1 0%'],
  ['1.5', '1.5 1 0%'],
  [undefined, '1 1 50%'],
  [0, '1 1 50%'],
  [-1, '1 1 50%'],
  ['wide', '1 1 50%'],
  [[3], '1 1 50%'],
])('a column of two with the width %j', (width, flex) => {
  expect(columnSize(width, 2)).toEqual({ flex });
});
