/*
 * Checks the three-way merge that `toServiceOp` runs when a waiting update is sent: the block
 * holds `theirs`, the operation carries `mine` as its patch and `former` as the base, and the
 * payload must hold `merged`.
 */
import { expect, it } from 'vitest';
import type { Block } from './block-records.ts';
import { toServiceOp, updateBlockOp } from './pending-ops.ts';

const said = (...texts: string[]) => texts.map((text, index) => ({ id: `${index}`, content: [{ text }] }));

// The kind of value picks the merge: strings, lists of objects, lists of strings, or else cells.
// In the last row `x` goes because `former` had it and `theirs` lacks it, `c` is new in `theirs`,
// and `b` is appended from `mine`.
it.each([
  ['a text', 'tide', 'low tide', 'tide at noon', 'low tide at noon'],
  ['a word that goes on where they began', 'hel', 'hello', 'hel, you', 'hello, you'],
  ['cells of a table', [['a', 'b']], [['mine', 'b']], [['a', 'theirs']], [['mine', 'theirs']]],
  ['a cell that both have replaced', [['10']], [['20']], [['30']], [['20']]],
  ['a table that has a column more since', [['a']], [['mine']], [['a', 'b']], [['mine', 'b']]],
  ['a new row of a table', [['a']], [['a'], ['mine']], [['b'], ['theirs']], [['b'], ['theirs'], ['mine']]],
  ['a table that has a row less since', [['a'], ['b']], [['mine'], ['b']], [['a']], [['mine']]],
  ['a row of a table that is removed since', [['a'], ['b']], [['a'], ['mine']], [['a']], [['a'], ['mine']]],
  [
    'a cell whose row an agent has moved',
    [['a'], ['b']],
    [['a'], ['b1']],
    [['x'], ['a'], ['b']],
    [['x'], ['a'], ['b1']],
  ],
  ['a cell, leaving numbers as they are', [['a', '7']], [['a1', '7']], [['a', 7]], [['a1', 7]]],
  ['a document', said('a', 'b'), said('mine', 'b'), said('a', 'theirs'), said('mine', 'theirs')],
  ['several choices', ['a', 'x'], ['a', 'x', 'b'], ['a', 'c'], ['a', 'c', 'b']],
])('lays %s over what others have written meanwhile', (_what, former, mine, theirs, merged) => {
  const block = {
    id: 'x',
    data: { words: theirs, other: 1 },
    text: '',
    updated_at: 'now',
  } as unknown as Block;
  const op = updateBlockOp({
    id: 'x',
    data_patch: { words: mine },
    former: { data: { words: former }, text: '' },
  });
  const sent = toServiceOp(op, { block: () => block, nestRefOf: () => undefined });
  // Data is sent whole, so `other` must come along, while `data_patch` and `former` must not reach
  // the service.
  expect(sent?.payload).toEqual({
    id: 'x',
    data: { words: merged, other: 1 },
    expected_updated_at: 'now',
  });
});
