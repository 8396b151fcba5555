// What the Quenby agent of a pod says about its console: background work, schedules, tasks and settings.

import { getQuenbyManager } from '@corvantile/desktop-adapter/service-registry.ts';
import { logger } from '@corvantile/desktop-adapter/window-logger.ts';
import { MsgType } from '@corvantile/schema/relay-message-types.ts';
import type { ConsoleSession } from '@corvantile/state/acp/console-session.ts';
import type { JsonObject } from '@corvantile/state/messages/json-text.ts';
import { create } from 'zustand';

/**
 * Screens read the console session in the form the manager gives it, with no conversion as for the
 * agent's session.
 */
export type QuenbyConsoleSnapshot = ConsoleSession;

export interface QuenbyConsoleState {
  /**
   * Grows by one with every refresh, whether or not the console changed.
   */
  _tick: number;
  /** By pod key. */
  cache: ReadonlyMap<string, QuenbyConsoleSnapshot>;
  /**
   * The event type is the full one, with its prefix, as in "quenby.model".
   */
  dispatchEvent(podKey: string, eventType: string, payload: JsonObject): void;
  dispatchSnapshot(podKey: string, snapshot: JsonObject): void;
  clearSession(podKey: string): void;
}

/**
 * Null stands for no console as well as for a failed read; either way the refresh takes the pod
 * out of the cache.
 */
function readConsole(podKey: string): QuenbyConsoleSnapshot | null {
  try {
    return getQuenbyManager().get_session_json(podKey);
  } catch (failure) {
    logger.error('acp', `Reading the console of ${podKey} failed: ${String(failure)}`);
    return null;
  }
}

export const useQuenbyConsoleStore = create<QuenbyConsoleState>()((set) => {
  const refreshQuenbyConsoleCache = (podKey: string) => {
    const snapshot = readConsole(podKey);
    set((state) => {
      // Copied, so that selectors see a new map while other pods keep their snapshot objects.
      const cache = new Map(state.cache);
      if (snapshot) cache.set(podKey, snapshot);
      else cache.delete(podKey);
      return { cache, _tick: state._tick + 1 };
    });
  };
  return {
    _tick: 0,
    cache: new Map(),
    dispatchEvent(podKey, eventType, payload) {
      // The manager takes the payload as JSON text. If it throws, the refresh is skipped, the
      // cache keeps the last console, and dispatchAcpRelayEvent logs the failure.
      getQuenbyManager().dispatch_event(podKey, eventType, JSON.stringify(payload));
      refreshQuenbyConsoleCache(podKey);
    },
    dispatchSnapshot(podKey, snapshot) {
      getQuenbyManager().dispatch_snapshot(podKey, JSON.stringify(snapshot));
      refreshQuenbyConsoleCache(podKey);
    },
    clearSession(podKey) {
      getQuenbyManager().clear_session(podKey);
      refreshQuenbyConsoleCache(podKey);
    },
  };
});

/** Takes the console's own events; gives whether this was one. */
export function dispatchQuenbyRelayEvent(podKey: string, messageType: number, payload: JsonObject): boolean {
  const { type } = payload;
  // Checks the message type as well as the prefix: an agent snapshot belongs to the agent's
  // session even if its type reads "quenby.snapshot". The typeof check lets payloads without a
  // type go on to the session.
  if (messageType !== MsgType.AcpEvent || typeof type !== 'string' || !type.startsWith('quenby.'))
    return false;
  const store = useQuenbyConsoleStore.getState();
  // A console snapshot arrives as an ordinary event and is told apart only by its type.
  if (type === 'quenby.snapshot') store.dispatchSnapshot(podKey, payload);
  else store.dispatchEvent(podKey, type, payload);
  // True for every event with the prefix, whatever follows it, so the session's dispatch never
  // reports one as unknown.
  return true;
}
