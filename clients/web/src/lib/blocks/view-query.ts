// Finds the blocks of a database view: filters and sorts them, and computes its summaries.

import type { Block } from '@corvantile/state/blocks/block-records.ts';
import type { JsonObject } from '@corvantile/state/messages/json-text.ts';

export interface ViewFilter {
  key: string;
  op?: string;
  value?: unknown;
}

export interface ViewSort {
  key: string;
  direction?: string;
}

export interface SummaryColumn {
  key?: string;
  aggregate?: string;
  label?: string;
  format?: string;
}

/** The valid fields of a view block's data. */
export interface ViewBlockData {
  /** Empty if the view is invalid, like `layout`. */
  sourceType: string;
  sourceTypes: readonly string[];
  layout: string;
  title?: string | undefined;
  filters: readonly ViewFilter[];
  sort: readonly ViewSort[];
  summaryColumns: readonly SummaryColumn[];
  groupBy?: string | undefined;
  columnOrder?: readonly unknown[] | undefined;
  columns?: readonly { key: string; label?: string }[] | undefined;
}

const text = (value: unknown) => (typeof value === 'string' ? value : undefined);

/** The objects in a list. Anything but a list counts as empty. */
function records<Entry>(value: unknown): readonly Entry[] {
  const list = Array.isArray(value) ? value : [];
  return list.filter((entry) => typeof entry === 'object' && entry !== null);
}

const withKey = <Entry extends { key?: unknown }>(entries: readonly Entry[]) =>
  entries.filter(({ key }) => typeof key === 'string');

export function readViewData(data: JsonObject): ViewBlockData {
  const { source_types, column_order, columns } = data;
  return {
    sourceType: text(data.source_type) ?? '',
    sourceTypes: Array.isArray(source_types) ? source_types.filter((type) => typeof type === 'string') : [],
    layout: text(data.layout) ?? '',
    title: text(data.title),
    filters: withKey(records<ViewFilter>(data.filters)),
    sort: withKey(records<ViewSort>(data.sort)),
    summaryColumns: records<SummaryColumn>(data.summary_columns),
    groupBy: text(data.group_by),
    columnOrder: Array.isArray(column_order) ? column_order : undefined,
    columns: Array.isArray(columns) ? withKey(records<{ key: string; label?: string }>(columns)) : undefined,
  };
}

type Item = Pick<Block, 'data'>;

function fieldOf({ data }: Item, key: string): unknown {
  return data && Object.hasOwn(data, key) ? data[key] : undefined;
}

/** Objects and lists are never equal, not even to themselves. */
function isSame(one: unknown, other: unknown): boolean {
  return one === other && (typeof one !== 'object' || one === null);
}

export function matchFilter(block: Item, { key, op, value }: ViewFilter): boolean {
  const actual = fieldOf(block, key);
  switch (op) {
    case 'eq':
      return isSame(actual, value);
    case 'ne':
      return !isSame(actual, value);
    case 'contains':
      return typeof actual === 'string' && typeof value === 'string' && actual.includes(value);
    default:
      return true;
  }
}

/** Values of different types are sorted by type, in this order. A missing value counts as an empty text. */
const KINDS = ['string', 'number', 'boolean', 'object'];

function compareValues(one: unknown, other: unknown): number {
  const [a, b] = [one ?? '', other ?? ''];
  if (typeof a !== typeof b) return KINDS.indexOf(typeof a) - KINDS.indexOf(typeof b);
  // Objects and lists all compare as equal, which keeps the order consistent.
  if (typeof a === 'object' || a === b) return 0;
  return (a as string) < (b as string) ? -1 : 1;
}

/** Negative when `a` comes first, 0 when the sort keys are equal. */
export function compareBlocks(a: Item, b: Item, sort: readonly ViewSort[]): number {
  for (const { key, direction } of sort) {
    const order = compareValues(fieldOf(a, key), fieldOf(b, key));
    if (order !== 0) return direction === 'desc' ? -order : order;
  }
  return 0;
}

export type ViewQuery = Pick<ViewBlockData, 'sourceType' | 'sourceTypes' | 'filters' | 'sort'>;

export function typesOfView({ sourceType, sourceTypes }: ViewQuery): ReadonlySet<string> {
  return new Set(sourceType ? [...sourceTypes, sourceType] : sourceTypes);
}

/** The block `editedId` is listed even if it doesn't match the filters. */
export function queryBlocks(
  blocks: Iterable<Block>,
  view: ViewQuery,
  workspaceId: string,
  editedId?: string,
): Block[] {
  const types = typesOfView(view);
  const isListed = (block: Block) =>
    types.has(block.type) && block.workspace_id === workspaceId && !block.deleted_at;
  const passes = (block: Block) =>
    block.id === editedId || view.filters.every((filter) => matchFilter(block, filter));
  const found: Block[] = [];
  for (const block of blocks) if (isListed(block) && passes(block)) found.push(block);
  return view.sort.length > 0 ? found.sort((a, b) => compareBlocks(a, b, view.sort)) : found;
}

/** NaN when there is nothing to aggregate. */
export function computeAggregate(blocks: readonly Item[], { key = '', aggregate }: SummaryColumn): number {
  if (aggregate === 'count') return blocks.length;
  const values = blocks
    .map((block) => fieldOf(block, key))
    .filter((value) => value !== undefined && value !== null);
  if (aggregate === 'count_distinct') return new Set(values.map((value) => JSON.stringify(value))).size;
  const numbers = values.filter((value) => typeof value === 'number' && Number.isFinite(value)) as number[];
  const sum = numbers.reduce((total, value) => total + value, 0);
  switch (aggregate) {
    case 'sum':
      return sum;
    case 'avg':
      return sum / numbers.length;
    case 'min':
      return numbers.reduce((least, value) => Math.min(least, value), numbers[0] ?? Number.NaN);
    case 'max':
      return numbers.reduce((most, value) => Math.max(most, value), numbers[0] ?? Number.NaN);
    default:
      return Number.NaN;
  }
}

/** Rounds halves up, also for negative numbers. */
const roundUp = (value: number) => Math.floor(value + 0.5);

export function formatValue(value: number, format?: string): string {
  if (!Number.isFinite(value)) return '—';
  switch (format) {
    case 'int':
      return roundUp(value).toLocaleString();
    case 'percent':
      return `${(roundUp(value * 1000) / 10).toFixed(1)}%`;
    case 'date':
      return new Date(value).toLocaleDateString();
    default:
      return value.toLocaleString(undefined, { maximumFractionDigits: 2 });
  }
}

export function deriveLabel({ key = '', aggregate }: SummaryColumn): string {
  if (aggregate === 'count' || typeof aggregate !== 'string' || aggregate === '') return 'Count';
  if (aggregate === 'count_distinct') return `Distinct ${key}`;
  return `${aggregate[0]!.toUpperCase()}${aggregate.slice(1)} ${key}`;
}
