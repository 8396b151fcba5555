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
  records.update(2, (item) => ({ ...item }));
  records.update(9, (item) => ({ ...item, name: 'nobody' }));
  records.replaceAll([{ id: 1 }, { id: 2, name: undefined }]);
  expect(records.items).toBe(before);

  records.append([{ id: 3 }]);
  records.update(1, (item) => ({ ...item, name: 'first' }));
  expect(before).toEqual([{ id: 1 }, { id: 2 }]);
  expect(records.items).toEqual([{ id: 1, name: 'first' }, { id: 2 }, { id: 3 }]);
  expect(records.items[1]).toBe(before[1]);
});

it('finds the first of several records with one key, also after positions shifted', () => {
  const records = list({ id: 1, name: 'a' }, { id: 1, name: 'b' });
  expect(records.find(1)?.name).toBe('a');
  records.prepend([{ id: 0 }]);
  expect(records.find(1)?.name).toBe('a');
  records.remove(1);
  expect(records.items).toEqual([{ id: 0 }]);
  expect(records.find(1)).toBeUndefined();
});
