// Loads what a page shows. Once a page is here it follows the operation log, so it is loaded once.

import { getBlockstoreService } from '@corvantile/desktop-adapter/service-registry.ts';
import type { BlockCache } from '@corvantile/state/blocks/block-cache.ts';
import { useCallback, useEffect, useState } from 'react';
import { errorMessageOr, isAlreadyGone } from '@/lib/errors/api-error.ts';
import { useLatestOnly } from '@/lib/session/latest-only.ts';
import { useBlockstoreStore } from './blockstore-store.ts';
import { readBlock, shownBlocks } from './read-blocks.ts';
import { useFromBlocks } from './use-blocks.ts';
import { useRetryUntilLoaded } from './use-retry-until-loaded.ts';
import { noteWhole, wasReadWhole } from './whole-blocks.ts';

const currentCache = () => getBlockstoreService().cache;

/** The block, or one above it, was loaded whole. */
function isWhole(id: string): boolean {
  const cache = currentCache();
  // The service hasn't heard of it yet: a new page of one's own.
  if (!cache.block(id) && readBlock(id)) noteWhole(cache, id);
  const met = new Set<string>();
  for (
    let next: string | undefined = id;
    next && !met.has(next);
    next = shownBlocks().nestRefOf(next)?.from_id
  ) {
    if (wasReadWhole(cache, next)) return readBlock(id) !== undefined;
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
  retry: () => void;
}

export function useLoadedPage(workspaceId: string, rootId: string): LoadedPage {
  const isLoaded = useFromBlocks(() => isWhole(rootId));
  const [error, setError] = useState<string | null>(null);
  const [missing, setMissing] = useState<string>();
  const latest = useLatestOnly();
  const open = useCallback(async () => {
    const { wanted } = latest.start();
    try {
      await load(workspaceId, rootId);
    } catch (failure) {
      if (!wanted()) return;
      setError(errorMessageOr(failure, 'This page could not be loaded.'));
      if (isAlreadyGone(failure)) setMissing(rootId);
    }
  }, [workspaceId, rootId, latest]);
  const retry = useCallback(() => {
    setError(null);
    void open();
  }, [open]);
  useEffect(() => {
    if (!isLoaded) retry();
  }, [isLoaded, retry]);
  const shown = isLoaded ? null : error;
  useRetryUntilLoaded(shown !== null, open);
  return { isLoaded, error: shown, isMissing: shown !== null && missing === rootId, retry };
}
