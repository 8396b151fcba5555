// Loads the blocks of a page. Each page is loaded once, and kept up to date from the operation log after that.

import { getBlockstoreService } from '@corvantile/desktop-adapter/service-registry.ts';
import type { BlockCache } from '@corvantile/state/blocks/block-cache.ts';
import { useAsyncData } from '@/components/ui/use-async-data.ts';
import { useBlockstoreStore } from '@/lib/blocks/blockstore-store.ts';
import { isSubtreeLoaded, markSubtreeLoaded } from '@/lib/blocks/loaded-subtrees.ts';
import { readBlock, readPathUp } from '@/lib/blocks/read-blocks.ts';
import { useFromBlocks } from '@/lib/blocks/use-blocks.ts';
import { useRetryUntilLoaded } from '@/lib/blocks/use-retry-until-loaded.ts';
import { errorMessageOr, isAlreadyGone } from '@/lib/errors/api-error.ts';

const currentCache = () => getBlockstoreService().cache;

/** Whether the block is loaded with all of its descendants, itself or as part of an ancestor. */
function isFullyLoaded(id: string): boolean {
  const cache = currentCache();
  // A page that this window has just created, and the service doesn't know yet.
  if (!cache.block(id) && readBlock(id)) markSubtreeLoaded(cache, id);
  return readPathUp(id).some((each) => isSubtreeLoaded(cache, each)) && readBlock(id) !== undefined;
}

/**
 * By the cache that receives the reply: after a change of organisation there is another cache, and the page has to be
 * requested again.
 */
const loading = new WeakMap<BlockCache, Map<string, Promise<void>>>();

/** Components that ask for the same page share one request. */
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
  /** Why the page could not be loaded. */
  error: string | null;
  /** The page doesn't exist, or the user has no access to it. */
  isMissing: boolean;
  retry: () => unknown;
}

export function useLoadedPage(workspaceId: string, rootId: string): LoadedPage {
  const isLoaded = useFromBlocks(() => isFullyLoaded(rootId));
  // The outcome names its page: right after a change of page, the previous outcome must not count for the new page.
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
