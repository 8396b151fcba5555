// Remembers which blocks have been loaded with all of their descendants. The log keeps them up to date from then on.

import type { BlockCache } from '@corvantile/state/blocks/block-cache.ts';

/** Every organisation has its own cache. */
const wholeIn = new WeakMap<BlockCache, Set<string>>();

export function markSubtreeLoaded(cache: BlockCache, id: string): void {
  wholeIn.set(cache, new Set(wholeIn.get(cache)).add(id));
}

/** Whether this very block was loaded that way. It is false for its descendants, although they are loaded too. */
export function isSubtreeLoaded(cache: BlockCache, id: string): boolean {
  return wholeIn.get(cache)?.has(id) ?? false;
}
