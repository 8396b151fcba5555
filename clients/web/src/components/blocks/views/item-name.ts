// The name of a block in views that show little else of it.

import type { Block } from '@corvantile/state/blocks/block-records.ts';

/** The first of these fields that is set, even if it is empty; otherwise the beginning of the id. */
export function nameOfItem({ id, data }: Pick<Block, 'id' | 'data'>, keys: readonly string[]): string {
  const name = keys.map((key) => data[key]).find((value) => value !== undefined && value !== null);
  return name === undefined ? id.slice(0, 8) : String(name);
}
