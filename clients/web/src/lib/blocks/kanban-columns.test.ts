/*
 * Sends blocks through grouping and column ordering together, then compares the column titles. The
 * cases cover the default order, the options of a block type and an order set by the view.
 */
import type { Block } from '@corvantile/state/blocks/block-records.ts';
import type { BlockTypeSpec } from '@corvantile/state/blocks/record-types.ts';
import { expect, it } from 'vitest';
import { type ColumnRules, displayValue, groupBlocks, orderedColumns } from './kanban-columns.ts';

/**
 * An undefined status leaves the key out altogether. The cast is enough because grouping reads
 * nothing but `data`.
 */
const withStatus = (...values: unknown[]) =>
  values.map((status) => ({ data: status === undefined ? {} : { status } }) as unknown as Block);

const choice = (...values: string[]): BlockTypeSpec => ({
  type: 'bug',
  revision: 1,
  columns: [{ key: 'status', type: 'select', options: values.map((value) => ({ value })) }],
});

it.each<[string, unknown[], Partial<ColumnRules>, string[]]>([
  ['the usual ones first', ['blocked', undefined, 'todo'], {}, ['todo', 'unset', 'blocked']],
  ['whole numbers in order', ['10', 2, 'x'], {}, ['todo', '2', '10', 'x']],
  [
    'the options of the type, and always the unset ones',
    ['blocked', 'todo'],
    { spec: choice('todo', 'in_progress', 'done') },
    ['todo', 'in_progress', 'done', 'blocked', 'unset'],
  ],
  ['the view’s own alone', ['todo', 'done'], { columnOrder: ['done', 3] }, ['done', '3']],
  ['a value of a list', [['a'], ['a', 'b'], []], {}, ['todo', 'a', 'a,b', 'unset']],
])('a board has %s', (_which, values, rules, expected) => {
  const groups = groupBlocks(withStatus(...values), 'status');
  const columns = orderedColumns(groups.keys(), { groupKey: 'status', ...rules });
  // An empty list gets the key '' rather than '—', but both are displayed as "unset".
  expect(columns.map(({ key }) => displayValue(key))).toEqual(expected);
});

it('gives a new block the value of its column, and an empty one in the column for unset values', () => {
  // The view's own order needs no groups. The number 3 stays a number in `value`, although its key
  // is the string "3".
  const columns = orderedColumns([], { groupKey: 'status', columnOrder: [3, '—'] });
  expect(columns.map(({ value }) => value)).toEqual([3, '']);
});
