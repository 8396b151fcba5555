/*
 * Compares an opened record with its edited copy and checks which fields come out as changed.
 */
import { expect, it } from 'vitest';
import { changedFields } from './changed-fields.ts';

it('finds what was changed, added and deleted in a record', () => {
  const before: Record<string, unknown> = { type: 'bar', title: 'Sold', x_key: 'm', series: [{ data: [1] }] };
  const after: Record<string, unknown> = { type: 'bar', title: 'Sales', y_key: 'n', series: [{ data: [1] }] };
  // `toStrictEqual` is needed: `toEqual` would also accept a result without `x_key`. The two
  // `series` are separate arrays with equal content, so they don't count.
  expect(changedFields(before, after)).toStrictEqual({ title: 'Sales', x_key: undefined, y_key: 'n' });
});
