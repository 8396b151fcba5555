/*
 * Checks how record fields are read when stored values may be malformed: which column names a
 * record, how choices are toggled, which options are valid, and what search text an edit produces.
 */
import type { ColumnSpec } from '@corvantile/state/blocks/record-types.ts';
import { expect, it } from 'vitest';
import { asStringArray, firstTextColumn, optionsOf, textAfterEdit, toggled } from './record-fields.ts';

const text = (key: string, more: Partial<ColumnSpec> = {}): ColumnSpec => ({ key, type: 'text', ...more });

// A required number column doesn't count, since only text columns can name a record.
it.each<[string, ColumnSpec[] | undefined, string | undefined]>([
  ['the first required text', [text('a'), text('b', { required: true }), text('c', { required: true })], 'b'],
  ['else the first text', [{ key: 'n', type: 'number', required: true }, text('a'), text('b')], 'a'],
  ['no old or computed one', [text('a', { deprecated: true }), text('b', { computed: '1' }), text('c')], 'c'],
  ['none', [text('a', { deprecated: true })], undefined],
  ['none without columns', undefined, undefined],
])('a record is named by %s', (_which, columns, key) => {
  expect(firstTextColumn(columns)).toBe(key);
});

it('keeps stored choices that are no longer options', () => {
  const stored = asStringArray(['a', 7, 'x']);
  // `asStringArray` has dropped the 7, but `x` stays. `toggled` returns a new list, so the next
  // check starts from `a` and `x` again.
  expect(toggled(stored, 'b')).toEqual(['a', 'x', 'b']);
  expect(toggled(stored, 'a')).toEqual(['x']);
});

it('reads options with invalid entries', () => {
  // The null entry must not throw, and entries without a string `value` are skipped. A missing
  // label falls back to the value.
  const options = [
    { value: 'a', label: 'A' },
    { value: 'b' },
    { label: 'C' },
    null,
    'd',
  ] as ColumnSpec['options'];
  expect(optionsOf({ options })).toEqual([
    { value: 'a', text: 'A' },
    { value: 'b', text: 'b' },
  ]);
  expect(optionsOf({ options: 'a, b' as never })).toEqual([]);
});

// Undefined means that the search text stays as it is. Without columns, only edits of `title`,
// `text` or `summary` change it.
it.each<[string, ColumnSpec[] | undefined, [string, unknown], string | undefined]>([
  ['its new name', [text('name')], ['name', 'Dagny'], 'Dagny'],
  ['the name that it has, after another change', [text('name')], ['seats', 4], 'Aurora'],
  ['unchanged without a name', [{ key: 'seats', type: 'number' }], ['seats', 4], undefined],
  ['the title of a task', undefined, ['title', 'Sail'], 'Sail'],
  ['unchanged by a new status', undefined, ['status', 'done'], undefined],
])('the search text of a record is %s', (_what, columns, edit, expected) => {
  // The data still holds the old name, so `Dagny` can only come from the edit.
  expect(textAfterEdit(columns, { name: 'Aurora' }, edit)).toBe(expected);
});
