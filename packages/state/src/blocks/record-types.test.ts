/*
 * Checks how `buildSpecMap` picks one definition per type key and drops what it can't decode,
 * using blocks that all lie in workspace `w`.
 */
import { expect, it } from 'vitest';
import type { JsonObject } from '../messages/json-text.ts';
import type { Block } from './block-records.ts';
import { buildSpecMap } from './record-types.ts';

/**
 * `fields` is spread last so that a row can replace the key `ship`.
 */
const definitions = (...data: JsonObject[]) =>
  data.map(
    (fields) =>
      ({
        workspace_id: 'w',
        type: 'block_type_def',
        data: { type_key: 'ship', ...fields },
      }) as unknown as Block,
  );

// A missing revision counts as 0 and only a higher one replaces a known definition, so 0 followed
// by none keeps `a`.
it.each([
  [
    'the newest',
    [
      { revision: 3, label: 'b' },
      { revision: 2, label: 'a' },
    ],
    'b',
  ],
  [
    'the newest, whatever the order',
    [
      { revision: 2, label: 'a' },
      { revision: 3, label: 'b' },
    ],
    'b',
  ],
  ['the first of two alike', [{ revision: 0, label: 'a' }, { label: 'b' }], 'a'],
  ['one with a revision', [{ label: 'a' }, { revision: 1, label: 'b' }], 'b'],
])('takes %s', (_what, data, label) => {
  expect(buildSpecMap(definitions(...data), 'w').get('ship')?.label).toBe(label);
});

it('leaves out what names no type, no column, or belongs elsewhere', () => {
  // The first two yield no spec at all; the third survives, but loses the columns without a string
  // `key` and `type`.
  const blocks = definitions(
    { type_key: '' },
    { type_key: 7 },
    { columns: [{ key: 'name', type: 'text' }, { key: 'seats' }, null, 'x'] },
  );
  expect([...buildSpecMap(blocks, 'w')]).toEqual([
    ['ship', expect.objectContaining({ columns: [{ key: 'name', type: 'text' }] })],
  ]);
  expect(buildSpecMap(blocks, 'other').size).toBe(0);
});
