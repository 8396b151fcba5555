// Loads what a page shows. Once a page is here it follows the operation log, so it is loaded once.

import { getBlockstoreService } from '@corvantile/desktop-adapter/service-registry.ts';
import type { BlockCache } from '@corvantile/state/blocks/block-cache.ts';
import { useAsyncData } from '@/components/ui/use-async-data.ts';
import { useBlockstoreStore } from '@/lib/blocks/blockstore-store.ts';
import { isSubtreeLoaded, markSubtreeLoaded } from '@/lib/blocks/loaded-subtrees.ts';
import { readBlock, shownBlocks } from '@/lib/blocks/read-blocks.ts';
import { useFromBlocks } from '@/lib/blocks/use-blocks.ts';
import { useRetryUntilLoaded } from '@/lib/blocks/use-retry-until-loaded.ts';
import { errorMessageOr, isAlreadyGone } from '@/lib/errors/api-error.ts';

const currentCache = () => getBlockstoreService().cache;

/** The block, or one above it, was loaded whole. */
function isWhole(id: string): boolean {
  const cache = currentCache();
  // The service hasn't heard of it yet: a new page of one's own.
  if (!cache.block(id) && readBlock(id)) markSubtreeLoaded(cache, id);
  const met = new Set<string>();
  for (
    let next: string | undefined = id;
    next && !met.has(next);
    next = shownBlocks().nestRefOf(next)?.from_id
  ) {
    if (isSubtreeLoaded(cache, next)) return readBlock(id) !== undefined;
    met.add(next);
  }
  return false;
}

/** By the cache that they fill: what was asked for a former one ends up nowhere. */
const loading = new WeakMap<BlockCache, Map<string, Promise<void>>>();

/** One request however many ask. */
function load(workspaceId: string, rootId: string): Promise<void> {
  const cache = currentCache();
  const requests = loading.get(cache) ?? new Map<string, Promise<void>>();
  loading.set(cache, requests);
  let running = requests.get(rootId);
  if (!running) {
    running = useBlockstoreStore
      .getState()
      .actions.loadSubtree(workspaceId, rootId)
      .finally(() => requests.delete(rootId));
    requests.set(rootId, running);
  }
  return running;
}

export interface LoadedPage {
  isLoaded: boolean;
  /** Why it isn't. */
  error: string | null;
  /** There is no such page, or none for this person. */
  isMissing: boolean;
  retry: () => unknown;
}

export function useLoadedPage(workspaceId: string, rootId: string): LoadedPage {
  const isLoaded = useFromBlocks(() => isWhole(rootId));
  // The outcome names its page: right after a change of page, the one before must not count for the new page.
  const { data, refetch, renew } = useAsyncData(
    async () => {
      const failure = await load(workspaceId, rootId).then(
        () => undefined,
        (reason: unknown) => reason,
      );
      return { rootId, failure };
    },
    [workspaceId, rootId],
    { enabled: !isLoaded },
  );
  const failure = !isLoaded && data?.rootId === rootId ? data.failure : undefined;
  const hasFailed = failure !== undefined;
  useRetryUntilLoaded(hasFailed, renew);
  return {
    isLoaded,
    error: hasFailed ? errorMessageOr(failure, 'This page could not be loaded.') : null,
    isMissing: hasFailed && isAlreadyGone(failure),
    retry: refetch,
  };
}
