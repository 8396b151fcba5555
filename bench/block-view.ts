// `block-view`: a view over 5,000 records, filtered by two conditions and sorted by two keys.

import type { Block } from '@corvantile/state/blocks/block-records.ts';
import { queryBlocks, readViewData } from '../clients/web/src/lib/blocks/view-query.ts';
import { type Figure, median } from './figure.ts';

/**
 * Builds the records once, then times reading the view's definition and running the query
 * together, and holds the median of the rounds against a fixed limit.
 */
const RECORDS = 5000;
const ROUNDS = 21;
const LIMIT_MS = 50;

export async function measure(): Promise<Figure[]> {
  const records = Array.from({ length: RECORDS }, (_, index) => {
    // 7919 and 5000 share no factor, so the names are all different but out of order: 0, 2919, 838
    // and so on. The 97 values of seats repeat about 51 times each, which leaves the second sort
    // key ties to break.
    const data = {
      name: `Ship ${(index * 7919) % RECORDS}`,
      seats: index % 97,
      state: index % 3 ? 'sailing' : 'yard',
    };
    return { id: `r${index}`, type: 'ship', workspace_id: 'w', data } as unknown as Block;
  });
  const times: number[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    const began = performance.now();
    // Both conditions hold for all the records, so the sort has the full 5,000 to order.
    const view = readViewData({
      source_type: 'ship',
      layout: 'table',
      filters: [
        { key: 'state', op: 'ne', value: 'lost' },
        { key: 'name', op: 'contains', value: 'Ship' },
      ],
      sort: [{ key: 'seats', direction: 'desc' }, { key: 'name' }],
    });
    queryBlocks(records, view, 'w');
    times.push(performance.now() - began);
  }
  const value = median(times);
  const ok = value <= LIMIT_MS;
  return [{ name: 'block-view', unit: 'ms', value, limit: LIMIT_MS, ratio: value / LIMIT_MS, ok }];
}
