// The columns of a board, which group the blocks of a view by one of their fields.

import type { Block } from '@corvantile/state/blocks/block-records.ts';
import type { BlockTypeSpec } from '@corvantile/state/blocks/record-types.ts';
import { optionsOf } from './record-fields.ts';

/** The column for blocks without a value. */
const UNSET = '—';
export const DEFAULT_STATUS_ORDER = ['todo', 'in_progress', 'done', UNSET] as const;

/** The column key of a value; objects are compared as JSON. */
function groupOf(value: unknown): string {
  if (!value) return UNSET;
  if (typeof value === 'object' && !Array.isArray(value)) return JSON.stringify(value);
  return String(value);
}

const isIndex = (key: string) => /^(0|[1-9]\d*)$/.test(key) && Number(key) < 2 ** 32 - 1;

/** In the order of their first occurrence, with whole numbers first. */
export function groupBlocks(
  blocks: readonly Block[],
  groupKey: string,
): ReadonlyMap<string, readonly Block[]> {
  const groups = new Map<string, Block[]>();
  for (const block of blocks) {
    const key = groupOf(Object.hasOwn(block.data, groupKey) ? block.data[groupKey] : undefined);
    const group = groups.get(key);
    if (group) group.push(block);
    else groups.set(key, [block]);
  }
  const rank = ([key]: [string, unknown]) => (isIndex(key) ? Number(key) : Number.POSITIVE_INFINITY);
  return new Map([...groups].sort((a, b) => (rank(a) < rank(b) ? -1 : rank(a) > rank(b) ? 1 : 0)));
}

export interface KanbanColumn {
  /** Identifies the group of the column. */
  key: string;
  /** The field's value for new blocks in this column. */
  value: unknown;
}

export interface ColumnRules {
  groupKey: string;
  /** Columns that the view itself defines. */
  columnOrder?: readonly unknown[] | undefined;
  spec?: BlockTypeSpec | undefined;
}

export function orderedColumns(
  groups: Iterable<string>,
  { groupKey, columnOrder, spec }: ColumnRules,
): KanbanColumn[] {
  if (columnOrder?.length) return uniqueColumns(columnOrder);
  const met = [...groups];
  const options = optionsOf(choiceColumn(spec, groupKey) ?? {}).map(({ value }) => value);
  if (options.length > 0) {
    const others = met.filter((key) => key !== UNSET && !options.includes(key));
    return uniqueColumns([...options, ...others, UNSET]);
  }
  const defaults = DEFAULT_STATUS_ORDER.filter((key) => key === 'todo' || met.includes(key));
  return uniqueColumns([...defaults, ...met]);
}

function choiceColumn(spec: BlockTypeSpec | undefined, groupKey: string) {
  return spec?.columns?.find(
    ({ key, type }) => key === groupKey && (type === 'select' || type === 'multi_select'),
  );
}

/** Each column once, at its first position. */
function uniqueColumns(values: readonly unknown[]): KanbanColumn[] {
  const columns = new Map<string, KanbanColumn>();
  for (const value of values) {
    const key = groupOf(value);
    if (!columns.has(key)) columns.set(key, { key, value: key === UNSET ? '' : value });
  }
  return [...columns.values()];
}

export function displayValue(key: string): string {
  return key === '' || key === UNSET ? 'unset' : key;
}
