/*
 * Checks where `resolveColumns` takes its columns from: the view's own, else those of the record
 * type that aren't deprecated, else title and status. Only the labels are compared; a column
 * without one, such as 'c', shows its key.
 */
import type { BlockTypeSpec } from '@corvantile/state/blocks/record-types.ts';
import { expect, it } from 'vitest';
import { resolveColumns } from './table-columns.ts';

const type: BlockTypeSpec = {
  type: 'ship',
  revision: 1,
  columns: [
    { key: 'a', type: 'text', label: 'Name' },
    { key: 'b', type: 'text', label: 'Old', deprecated: true },
    { key: 'c', type: 'number' },
  ],
};

it.each([
  ['those of the type', undefined, type, ['Name', 'c']],
  [
    'its own, also old ones',
    [{ key: 'b' }, { key: 'a', label: 'Ship' }, { key: 'z' }],
    type,
    ['Old', 'Ship', 'z'],
  ],
  ['the usual ones', [], undefined, ['title', 'status']],
])('a table shows %s', (_which, own, spec, expected) => {
  expect(resolveColumns(own, spec).map(({ label }) => label)).toEqual(expected);
});
