// Which blocks this window has read with everything below them. The log keeps them up to date from then on.

import type { BlockCache } from '@corvantile/state/blocks/block-cache.ts';

/** Another organisation begins with another cache. */
const wholeIn = new WeakMap<BlockCache, Set<string>>();

export function markSubtreeLoaded(cache: BlockCache, id: string): void {
  wholeIn.set(cache, new Set(wholeIn.get(cache)).add(id));
}

/** The very block; what stands below it is here as well. */
export function isSubtreeLoaded(cache: BlockCache, id: string): boolean {
  return wholeIn.get(cache)?.has(id) ?? false;
}
