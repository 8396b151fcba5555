// The blocks of a view that have two dates, and the positions of their bars.

import type { Block } from '@corvantile/state/blocks/block-records.ts';

export const DAY_MS = 24 * 60 * 60 * 1000;

export interface DatedBlock {
  block: Block;
  start: number;
  end: number;
}

const ISO_DATE = /^\d{4}-\d{2}-\d{2}(T\d{2}:\d{2}(:\d{2}(\.\d+)?)?(Z|[+-]\d{2}:\d{2})?)?$/;

/** NaN for everything but ISO 8601 dates, with or without a time. */
function instantOf(value: unknown): number {
  return typeof value === 'string' && ISO_DATE.test(value) ? Date.parse(value) : Number.NaN;
}

/** Cached, since usually only one of thousands of blocks has changed. */
const read = new WeakMap<Block, DatedBlock>();

function withDates(block: Block): DatedBlock {
  let dated = read.get(block);
  if (!dated) {
    const { start_date, end_date } = block.data;
    dated = { block, start: instantOf(start_date), end: instantOf(end_date) };
    read.set(block, dated);
  }
  return dated;
}

/** Keeps the order. Blocks without two valid dates are left out. */
export function datedBlocks(blocks: readonly Block[]): DatedBlock[] {
  return blocks.map(withDates).filter(({ start, end }) => start <= end);
}

export interface Timeline {
  /** The first and the last day as text. */
  range: string;
  /** The position of a block's bar, in percent of the timeline. */
  placeOf: (dated: DatedBlock) => { left: number; width: number };
}

const day = (instant: number) => new Date(instant).toISOString().slice(0, 10);

/** Undefined without blocks. */
export function timelineOf(dated: readonly DatedBlock[]): Timeline | undefined {
  if (dated.length === 0) return undefined;
  const first = dated.reduce((least, { start }) => Math.min(least, start), Number.POSITIVE_INFINITY);
  const last = dated.reduce((most, { end }) => Math.max(most, end), Number.NEGATIVE_INFINITY);
  const span = last - first || 1;
  const days = Math.max(1, Math.round((last - first) / DAY_MS));
  return {
    range: `${day(first)} → ${day(last)} (${days} days)`,
    placeOf({ start, end }) {
      // Wide enough to be visible, even at the right edge.
      const width = Math.max(2, ((end - start) / span) * 100);
      return { left: Math.min(((start - first) / span) * 100, 100 - width), width };
    },
  };
}
