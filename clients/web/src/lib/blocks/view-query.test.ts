/*
 * Runs view queries over small hand-made blocks and checks which are listed, in what order, and
 * how summaries are computed and captioned. The listing cases pass raw view data through
 * `readViewData` before `queryBlocks`, so malformed fields are covered together with filtering and
 * sorting. Block ids are single letters joined into one text, so an expected 'bcd' states both the
 * selection and its order.
 */
import type { Block } from '@corvantile/state/blocks/block-records.ts';
import type { JsonObject } from '@corvantile/state/messages/json-text.ts';
import { describe, expect, it } from 'vitest';
import {
  computeAggregate,
  deriveLabel,
  formatValue,
  queryBlocks,
  readViewData,
  type SummaryColumn,
} from './view-query.ts';

/**
 * `more` is spread last, so a case can replace the type or workspace. The cast is needed because
 * just a few fields of a block are filled in.
 */
const item = (id: string, data: JsonObject, more: Partial<Block> = {}) =>
  ({ id, type: 'task', workspace_id: 'w', data, ...more }) as Block;

function listed(blocks: readonly Block[], view: JsonObject): string {
  return queryBlocks(blocks, readViewData({ source_type: 'task', layout: 'list', ...view }), 'w')
    .map(({ id }) => id)
    .join('');
}

it('lists the blocks of a view’s types and workspace, without deleted ones', () => {
  const blocks = [
    item('a', {}),
    item('b', {}, { type: 'incident' }),
    item('c', {}, { type: 'page' }),
    item('d', {}, { workspace_id: 'other' }),
    item('e', {}, { deleted_at: '2026-01-01' }),
  ];
  // The 5 is dropped as it isn't a text, which leaves 'incident' beside the 'task' of
  // `source_type`.
  expect(listed(blocks, { source_types: ['incident', 5] })).toBe('ab');
  // None of these three is a list, so each counts as empty and 'task' alone decides.
  expect(listed(blocks, { source_types: 'incident', filters: 'x', sort: {} })).toBe('a');
});

describe('filters', () => {
  // `c` has a null status and `d` has none: a filter for null finds `c`, one without a value finds
  // `d`.
  const blocks = [
    item('a', { status: 'done', n: '1' }),
    item('b', { status: 'Done', n: 1 }),
    item('c', { status: null }),
    item('d', { list: [] }),
  ];
  // An unknown operator such as 'gt' lets all blocks pass. 'toString' is looked up among a block's
  // own fields, so it is absent in all four and equals the absent filter value.
  it.each([
    [{ key: 'status', op: 'eq', value: 'done' }, 'a'],
    [{ key: 'status', op: 'ne', value: 'done' }, 'bcd'],
    [{ key: 'n', op: 'eq', value: 1 }, 'b'],
    [{ key: 'status', op: 'eq', value: null }, 'c'],
    [{ key: 'status', op: 'eq' }, 'd'],
    [{ key: 'status', op: 'contains', value: 'on' }, 'ab'],
    [{ key: 'n', op: 'contains', value: '1' }, 'a'],
    [{ key: 'n', op: 'gt', value: 5 }, 'abcd'],
    [{ key: 'toString', op: 'eq' }, 'abcd'],
  ])('%j', (filter, ids) => expect(listed(blocks, { filters: [filter] })).toBe(ids));
});

describe('order', () => {
  const blocks = [
    item('a', { title: 'apple', priority: 1 }),
    item('b', { title: 'Zebra', priority: 10 }),
    item('c', { priority: 9 }),
    item('d', { title: 'apple', priority: 10 }),
    item('e', { title: 5 }),
    item('f', { title: ['x'] }),
  ];
  // A missing title sorts as an empty text, 'Z' comes before 'a', and numbers and lists follow the
  // texts. `a` and `d` tie on the title and keep their given order in both directions.
  it.each([
    ['texts by code units, absent ones first', [{ key: 'title' }], 'cbadef'],
    ['the other way round', [{ key: 'title', direction: 'desc' }], 'feadbc'],
    ['by several keys', [{ key: 'priority', direction: 'desc' }, { key: 'title' }], 'bdcaef'],
  ])('%s', (_what, sort, ids) => expect(listed(blocks, { sort })).toBe(ids));
});

describe('summaries', () => {
  // The text '3' isn't added up: the sum is 2 + 4.5 and the average divides by 2. 'count' still
  // counts all four blocks.
  const values = [2, '3', 4.5, undefined].map((n) => item('', n === undefined ? {} : { n }));
  // Distinct values are 'a', 1 and '1'; null and missing ones are left out.
  const mixed = ['a', 'a', null, undefined, 1, '1'].map((n) => item('', n === undefined ? {} : { n }));
  it.each([
    ['sum', values, 6.5],
    ['avg', values, 3.25],
    ['min', values, 2],
    ['max', values, 4.5],
    ['count', values, 4],
    ['count_distinct', mixed, 3],
    ['sum', [], 0],
    ['avg', [], Number.NaN],
    ['min', [], Number.NaN],
    ['median', values, Number.NaN],
  ])('%s', (aggregate, blocks, result) => {
    // `toBe` treats NaN as equal to NaN, which the empty and unknown aggregates rely on.
    expect(computeAggregate(blocks, { key: 'n', aggregate })).toBe(result);
  });

  // Halves go up, so -1.5 becomes -1. The separators come from the default locale, and these texts
  // assume one that groups with commas.
  it.each([
    [1234.5, 'int', '1,235'],
    [-1.5, 'int', '-1'],
    [0.256, 'percent', '25.6%'],
    [1234.5678, undefined, '1,234.57'],
    [2, undefined, '2'],
    [Number.NaN, 'int', '—'],
  ])('%d as %s', (value, format, text) => expect(formatValue(value, format)).toBe(text));

  it.each<[SummaryColumn, string]>([
    [{ key: 'amount', aggregate: 'sum' }, 'Sum amount'],
    [{ key: 'amount', aggregate: 'count_distinct' }, 'Distinct amount'],
    [{ aggregate: 'count' }, 'Count'],
    [{ key: 'x', aggregate: 'median' }, 'Median x'],
  ])('%j is captioned', (column, caption) => expect(deriveLabel(column)).toBe(caption));
});
