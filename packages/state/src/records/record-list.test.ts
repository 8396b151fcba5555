/*
 * Pins down what readers of a `RecordList` rely on: an array once handed out stays as it was,
 * unchanged records keep their objects, and look-ups stay right when positions shift. Identity is
 * checked with `toBe`, content with `toEqual`.
 */
import { expect, it } from 'vitest';
import { RecordList } from './record-list.ts';

interface Item {
  id: number;
  name?: string;
}

const list = (...items: Item[]) => {
  const records = new RecordList<Item, number>((item) => item.id);
  records.append(items);
  return records;
};

it('hands out the same array until something changes, and never changes one that it handed out', () => {
  const records = list({ id: 1 }, { id: 2 });
  const before = records.items;
  // An equal copy, an unknown key, and an undefined name in place of an absent one: none of the
  // three counts as a change.
  records.update(2, (item) => ({ ...item }));
  records.update(9, (item) => ({ ...item, name: 'renamed' }));
  records.replaceAll([{ id: 1 }, { id: 2, name: undefined }]);
  expect(records.items).toBe(before);

  records.append([{ id: 3 }]);
  records.update(1, (item) => ({ ...item, name: 'first' }));
  expect(before).toEqual([{ id: 1 }, { id: 2 }]);
  expect(records.items).toEqual([{ id: 1, name: 'first' }, { id: 2 }, { id: 3 }]);
  expect(records.items[1]).toBe(before[1]);
});

it('renews the end of a long list, and finds what stands there now', () => {
  const records = list({ id: 1 }, { id: 2 }, { id: 3, name: 'old' }, { id: 4 });
  expect(records.has(4)).toBe(true);
  const before = records.items;
  records.replaceFrom(1, [{ id: 2 }, { id: 3, name: 'old' }, { id: 4 }]);
  expect(records.items).toBe(before);

  // Keys 2, 3 and 4 lose their positions, then 2, 3 and 5 are entered again. So 4 is no longer
  // found, and 5 is found at position 3.
  records.replaceFrom(1, [{ id: 2 }, { id: 3, name: 'new' }, { id: 5 }]);
  expect(records.items).toEqual([{ id: 1 }, { id: 2 }, { id: 3, name: 'new' }, { id: 5 }]);
  expect(records.items[1]).toBe(before[1]);
  expect([1, 3, 4, 5].map((id) => records.find(id)?.name ?? records.has(id))).toEqual([
    true,
    'new',
    false,
    true,
  ]);
  expect(before).toHaveLength(4);
});

it('finds the first of several records with one key, also after positions shifted', () => {
  const records = list({ id: 1, name: 'a' }, { id: 1, name: 'b' });
  expect(records.find(1)?.name).toBe('a');
  // The first record with key 1 moves from position 0 to 1.
  records.prepend([{ id: 0 }]);
  expect(records.find(1)?.name).toBe('a');
  records.remove(1);
  expect(records.items).toEqual([{ id: 0 }]);
  expect(records.find(1)).toBeUndefined();
});
