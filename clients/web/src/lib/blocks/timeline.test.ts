/*
 * Checks which blocks `datedBlocks` keeps and how `timelineOf` turns them into a range and bars in
 * percent.
 */
import type { Block } from '@corvantile/state/blocks/block-records.ts';
import { expect, it } from 'vitest';
import { datedBlocks, timelineOf } from './timeline.ts';

const from = (start_date: unknown, end_date: unknown) =>
  ({ data: { start_date, end_date } }) as unknown as Block;

it('leaves out blocks without two dates in order', () => {
  const good = [from('2024-03-01', '2024-03-01'), from('2024-03-01T10:00:00Z', '2024-03-31')];
  // None passes `start <= end`: the first is reversed, and the others have at least one NaN, with
  // which every comparison is false.
  const bad = [
    from('2024-03-02', '2024-03-01'),
    from(undefined, '2024-03-01'),
    from('soon', 'later'),
    from(1, 2),
  ];
  expect(datedBlocks([...bad, ...good]).map(({ block }) => block)).toEqual(good);
});

it('places bars between the first and the last day', () => {
  // The span is 30 days, so 15 days make 50 percent. The second bar has no length: it gets the
  // least width, 2, and moves from 100 to 98.
  const dated = datedBlocks([from('2024-03-01', '2024-03-16'), from('2024-03-31', '2024-03-31')]);
  const { range, placeOf } = timelineOf(dated)!;
  expect(range).toBe('2024-03-01 → 2024-03-31 (30 days)');
  expect(dated.map(placeOf)).toEqual([
    { left: 0, width: 50 },
    { left: 98, width: 2 },
  ]);
});

it('is undefined without blocks', () => {
  expect(timelineOf([])).toBeUndefined();
});

it('shows a single date as one day', () => {
  expect(timelineOf(datedBlocks([from('2024-03-01', '2024-03-01')]))?.range).toContain('(1 days)');
});
