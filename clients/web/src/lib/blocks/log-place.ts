// From where a window follows the operation log of a workspace. A page that is read doesn't say which operations it holds
// already. So the place is known before anything is read: what comes after it is applied, some of it once more.

import { logger } from '@corvantile/desktop-adapter/window-logger.ts';
import { type BlockCache, CATCH_UP_PAGE, type FetchOps } from '@corvantile/state/blocks/block-cache.ts';
import { findLogEnd } from '@corvantile/state/blocks/log-end.ts';
import { isJsonObject, parseJson } from '@corvantile/state/messages/json-text.ts';
import { readCurrentUser } from '@/lib/session/auth-store.ts';

/** What comes to a log in this time is read in a moment; after a longer one the end is looked for anew. */
const FRESH_MS = 24 * 60 * 60 * 1000;

export interface LogPlace {
  /** Settles when the workspace may be read. Never rejects. */
  known: Promise<void>;
  /** It comes from an earlier session, and the service hasn't confirmed yet that its log is as long as it was. */
  isRemembered: boolean;
  /** Blocks that the log has placed on a page, until they are known to be here. */
  readonly nested: Set<string>;
}

const places = new WeakMap<BlockCache, Map<string, LogPlace>>();

export function placeInLog(cache: BlockCache, workspaceId: string, fetchOps: FetchOps): LogPlace {
  const ofCache = places.get(cache) ?? new Map<string, LogPlace>();
  places.set(cache, ofCache);
  const place = ofCache.get(workspaceId) ?? findPlace(cache, workspaceId, fetchOps);
  ofCache.set(workspaceId, place);
  return place;
}

function findPlace(cache: BlockCache, workspaceId: string, fetchOps: FetchOps): LogPlace {
  const place: LogPlace = { known: Promise.resolve(), isRemembered: false, nested: new Set() };
  if (cache.lastOpIds[workspaceId] !== undefined) return place;
  const { opId: remembered, isFresh } = rememberedPlace(workspaceId);
  const begin = (opId: number) => {
    place.isRemembered = opId > 0 && opId === remembered;
    // What was last known has to come once more, or this is another log.
    cache.setLastOpId(workspaceId, place.isRemembered ? opId - 1 : opId);
  };
  if (isFresh) {
    begin(remembered);
    return place;
  }
  // Events of the workspace are taken in while the search goes on. If it fails, the log is read from its beginning.
  cache.setLastOpId(workspaceId, 0);
  const search = findLogEnd(fetchOps, remembered).then((opId) => {
    begin(opId);
    rememberPlace(workspaceId, opId);
  });
  return Object.assign(place, { known: search.catch(() => {}) });
}

const storageKey = (workspaceId: string) =>
  `blockstore:log-place:v1:${readCurrentUser()?.id ?? 0}:${workspaceId}`;

/** For the next start. A log of one page is read from its beginning. */
export function rememberPlace(workspaceId: string, lastOpId: number): void {
  const opId = lastOpId > CATCH_UP_PAGE ? lastOpId : 0;
  try {
    window.localStorage.setItem(storageKey(workspaceId), JSON.stringify({ opId, at: Date.now() }));
  } catch (failure) {
    logger.warn('blocks', `the next start has to look for the end of the log: ${String(failure)}`);
  }
}

function rememberedPlace(workspaceId: string): { opId: number; isFresh: boolean } {
  const stored = parseJson(window.localStorage.getItem(storageKey(workspaceId)));
  if (!isJsonObject(stored) || !Number.isSafeInteger(stored.opId)) return { opId: 0, isFresh: false };
  const age = Date.now() - Number(stored.at);
  return { opId: Math.max(0, Number(stored.opId)), isFresh: age >= 0 && age < FRESH_MS };
}
