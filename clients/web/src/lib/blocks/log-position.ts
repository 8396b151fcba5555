// The position from which a window follows a workspace's operation log. A loaded page doesn't tell which operations it
// includes. So the position is determined before anything is loaded, and the operations after it are applied, some of
// them a second time.

import { logger } from '@corvantile/desktop-adapter/window-logger.ts';
import { type BlockCache, CATCH_UP_PAGE, type FetchOps } from '@corvantile/state/blocks/block-cache.ts';
import { findLogEnd } from '@corvantile/state/blocks/log-end.ts';
import { isJsonObject, parseJson } from '@corvantile/state/messages/json-text.ts';
import { readCurrentUser } from '@/lib/session/auth-store.ts';

/**
 * A saved position that is not older than this is used as it is, since the operations after it are read quickly.
 * Otherwise the end of the log is searched.
 */
const FRESH_MS = 24 * 60 * 60 * 1000;

export interface LogPosition {
  /** Resolves when blocks of the workspace may be loaded. Never rejects. */
  ready: Promise<void>;
  /** The last applied operation. If it is from an earlier session, only its id is known. */
  last: { id: number; at?: string } | undefined;
  /** Blocks that the log has put on a page, until it is certain that they are loaded. */
  readonly nested: Set<string>;
}

/** The service has restored an older backup, so its log no longer matches what this window has applied. */
export class LogMismatchError extends Error {}

const positions = new WeakMap<BlockCache, Map<string, LogPosition>>();

function newPosition(cache: BlockCache, workspaceId: string): LogPosition {
  const ofCache = positions.get(cache) ?? new Map<string, LogPosition>();
  positions.set(cache, ofCache);
  const position: LogPosition = { ready: Promise.resolve(), last: undefined, nested: new Set() };
  ofCache.set(workspaceId, position);
  return position;
}

/** Sets the position after which the log of a workspace is read. */
export function setLogPosition(
  cache: BlockCache,
  workspaceId: string,
  opId: number,
  position = newPosition(cache, workspaceId),
): void {
  if (opId > 0) position.last = { id: opId };
  cache.setLastOpId(workspaceId, opId);
}

export function logPositionOf(cache: BlockCache, workspaceId: string, fetchOps: FetchOps): LogPosition {
  const existing = positions.get(cache)?.get(workspaceId);
  if (existing) return existing;
  const position = newPosition(cache, workspaceId);
  if (cache.lastOpIds[workspaceId] !== undefined) return position;
  const { opId: remembered, isFresh } = savedPosition(workspaceId);
  // Events of the workspace are applied during the search. If the search fails, the log is read from its beginning.
  setLogPosition(cache, workspaceId, isFresh ? remembered : 0, position);
  if (isFresh) return position;
  const search = findLogEnd(fetchOps, remembered).then((opId) => {
    setLogPosition(cache, workspaceId, opId, position);
    savePosition(workspaceId, opId);
  });
  return Object.assign(position, { ready: search.catch(() => {}) });
}

/**
 * Reads the log from a position on, together with the last known operation before it. If that operation is no longer
 * the same, reading fails with `LogMismatchError`, and nothing is applied.
 */
export const continueReading =
  (position: LogPosition, fetchOps: FetchOps): FetchOps =>
  async (after, limit) => {
    const last = position.last?.id === after ? position.last : undefined;
    const ops = await fetchOps(last ? after - 1 : after, limit);
    const isSame = !last || (ops[0]?.id === last.id && (last.at ?? ops[0].applied_at) === ops[0].applied_at);
    if (!isSame) throw new LogMismatchError();
    const latest = ops.at(-1);
    if (latest) position.last = { id: latest.id, at: latest.applied_at };
    for (const { op, forward } of last ? ops.slice(1) : ops) {
      if (op === 'addRef') position.nested.add(String(forward.to));
      else if (op === 'deleteBlock') position.nested.delete(String(forward.id));
    }
    return ops;
  };

const storageKey = (workspaceId: string) =>
  `blockstore:log-place:v1:${readCurrentUser()?.id ?? 0}:${workspaceId}`;

/** Saves the position for the next start. A log that fits into one page is read from its beginning. */
export function savePosition(workspaceId: string, lastOpId: number): void {
  const opId = lastOpId > CATCH_UP_PAGE ? lastOpId : 0;
  try {
    window.localStorage.setItem(storageKey(workspaceId), JSON.stringify({ opId, at: Date.now() }));
  } catch (failure) {
    logger.warn('blocks', `the next start has to look for the end of the log: ${String(failure)}`);
  }
}

function savedPosition(workspaceId: string): { opId: number; isFresh: boolean } {
  const stored = parseJson(window.localStorage.getItem(storageKey(workspaceId)));
  if (!isJsonObject(stored) || !Number.isSafeInteger(stored.opId)) return { opId: 0, isFresh: false };
  const age = Date.now() - Number(stored.at);
  return { opId: Math.max(0, Number(stored.opId)), isFresh: age >= 0 && age < FRESH_MS };
}
