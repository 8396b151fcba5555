/*
 * Checks that text counts as variables only when its lines, apart from blank ones and notes, are
 * assignments, and that the rows made from them merge into the editor's rows.
 */
import { expect, test } from 'vitest';
import { pastedAssignments, withPasted } from './pasted-variables.ts';

test.each([
  [
    'A=1\r\nexport b="x=y"\n# note\n',
    [
      { key: 'A', value: '1' },
      { key: 'b', value: 'x=y' },
    ],
  ],
  ['XAI_API_KEY', undefined],
  ['two words = 3', undefined],
])('pasted %j', (text, rows) => {
  expect(pastedAssignments(text)).toEqual(rows);
});

test('the row that was pasted into keeps its other fields, and further rows follow it', () => {
  const row = (id: number, key: string, isStored = false) => ({ id, key, value: '1', isStored });
  const pasted = [row(8, 'HOST'), row(9, 'PORT')];
  // Row 8 gives row 1 its key and value, but not its id.
  expect(withPasted([row(1, 'OLD', true), row(2, 'LAST')], 1, pasted)).toEqual([
    row(1, 'HOST', true),
    row(9, 'PORT'),
    row(2, 'LAST'),
  ]);
});
