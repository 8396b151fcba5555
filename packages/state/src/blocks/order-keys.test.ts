/*
 * Checks the keys that order siblings: single keys between two neighbours, then whole lists in
 * which a new sibling has to find its place, even where others left no room.
 */
import { expect, it } from 'vitest';
import { keyAfter, keyBetween, placeAt } from './order-keys.ts';

it.each([
  [null, null, 'h'],
  ['h', null, 'q'],
  ['y', null, 'yh'],
  ['a', 'b', 'ah'],
  ['a', 'c', 'b'],
  [null, '1', '0h'],
  ['hz', 'i', 'hzh'],
  ['h', 'h1', 'h0h'],
  ['h', 'h0h', 'h08'],
])('finds a key between %s and %s', (a, b, key) => {
  expect(keyBetween(a, b)).toBe(key);
});

// Each key halves what is left below "z": positions 17, 26, 30, 32, 33, 34. After "y" no digit is
// left between, so a second one begins.
it('keeps appended keys short', () => {
  const keys: string[] = [];
  for (let count = 0; count < 12; count++) keys.push(keyAfter(keys.at(-1) ?? null));
  expect(keys.join(' ')).toBe('h q u w x y yh yq yu yw yx yy');
});

it('refuses keys that are equal or reversed', () => {
  expect(() => keyBetween('a', 'a')).toThrow('keyBetween: expected a < b, got a >= a');
  expect(() => keyBetween('b', 'a')).toThrow('got b >= a');
});

// Whatever keys the siblings have, the new one stands where it was put and the others keep their order.
it.each([
  ['room enough', ['a', 'c'], 1, 0],
  ['equal keys', ['a', 'h', 'h', 'h', 'q'], 2, 2],
  ['equal keys at the end', ['h', 'h'], 1, 1],
  ['neighbours without room', ['h', 'h0'], 1, 1],
  ['nothing below', ['0', '1'], 0, 1],
  ['siblings without keys', ['h', null, null], 2, 1],
  ['before siblings without keys', ['h', null], 1, 0],
  ['keys of other writers', ['Z', 'é'], 2, 0],
])('makes room: %s', (_what, keys, index, changed) => {
  const siblings = keys.map((key, id) => ({ id, key }));
  // For "a h h h q" at index 2, the new key is "l", and the two siblings behind it move to "n" and
  // "o".
  const { key, moved } = placeAt(siblings, index);
  expect(moved).toHaveLength(changed);
  const after = new Map(moved.map((sibling) => [sibling.id, sibling.key]));
  const all = [...siblings.map(({ id, key: old }) => ({ id, key: after.get(id) ?? old })), { id: 99, key }];
  // Equal keys fall back to the id, and siblings without a key go last.
  const order = all.toSorted((a, b) => {
    const [x, y] = [a.key ?? '￿', b.key ?? '￿'];
    return x === y ? a.id - b.id : x < y ? -1 : 1;
  });
  expect(order.map(({ id }) => id)).toEqual(siblings.map(({ id }) => id).toSpliced(index, 0, 99));
});
