// The window's realtime events: a manager for each user and organisation, and the hooks to subscribe. The connection itself
// belongs to the core; all windows share it.

import type { DesktopEventsManager } from '@corvantile/desktop-adapter/events-manager.ts';
import { getApiClient } from '@corvantile/desktop-adapter/service-registry.ts';
import { logger } from '@corvantile/desktop-adapter/window-logger.ts';
import type { EventType } from '@corvantile/schema/event-types.ts';
import {
  decodeEventData,
  type KnownEvent,
  type RealtimeEvent,
} from '@corvantile/state/events/realtime-event.ts';
import { type DependencyList, useCallback, useEffect, useRef, useState } from 'react';
import { useCurrentOrg, useCurrentUser } from '@/lib/session/auth-store.ts';

export { decodeEventData, type RealtimeEvent };

export type ConnectionState = 'connected' | 'connecting' | 'reconnecting' | 'disconnected' | (string & {});
export type EventHandler = (event: RealtimeEvent) => void;
export type ConnectionStateListener = (state: ConnectionState) => void;
export type EndSubscription = () => void;

/** Calls all listeners. Errors are logged, and don't stop the others from being called. */
function callEach<Value>(listeners: Iterable<(value: Value) => void>, value: Value, failure: string): void {
  for (const listener of [...listeners]) {
    try {
      listener(value);
    } catch (error) {
      console.error(failure, error);
    }
  }
}

function addTo<Listener>(listeners: Set<Listener>, listener: Listener): EndSubscription {
  listeners.add(listener);
  return () => {
    listeners.delete(listener);
  };
}

export class EventSubscriptionManager {
  #core: DesktopEventsManager | undefined;
  #state: ConnectionState = 'disconnected';
  #subscriptions: Promise<number>[] | undefined;
  readonly #stateListeners = new Set<ConnectionStateListener>();
  readonly #handlers = new Map<string, Set<EventHandler>>();
  readonly #allHandlers = new Set<EventHandler>();

  constructor(stateListener?: ConnectionStateListener) {
    if (stateListener) this.#stateListeners.add(stateListener);
  }

  async connect(): Promise<void> {
    this.#core ??= getApiClient().create_events_manager();
    this.#subscriptions ??= [
      this.#core.subscribe_all((json) => this.#receive(json)),
      this.#core.on_connection_state_change((state) => this.setConnectionState(state)),
    ];
    await this.#core.connect();
  }

  /** Sends the request to the host before the first `await`, so that a successor can connect right after the call. */
  async disconnect(): Promise<void> {
    const core = this.#core;
    const subscriptions = this.#subscriptions;
    if (!core || !subscriptions) return;
    this.#subscriptions = undefined;
    await Promise.all([
      core.disconnect(),
      ...subscriptions.map(async (subscription) => core.unsubscribe(await subscription)),
    ]);
    this.setConnectionState('disconnected');
  }

  /** Reconnects at once instead of waiting for the next retry. */
  async nudge(): Promise<void> {
    await this.#core?.nudge();
  }

  subscribe(eventType: string, handler: EventHandler): EndSubscription {
    const handlers = this.#handlers.get(eventType) ?? new Set();
    this.#handlers.set(eventType, handlers);
    return addTo(handlers, handler);
  }

  subscribeAll(handler: EventHandler): EndSubscription {
    return addTo(this.#allHandlers, handler);
  }

  getConnectionState(): ConnectionState {
    return this.#state;
  }

  /** Calls the listener at once with the current state. */
  onConnectionStateChange(listener: ConnectionStateListener): EndSubscription {
    const end = addTo(this.#stateListeners, listener);
    callEach([listener], this.#state, '[EventSubscriptionManager] state listener error:');
    return end;
  }

  setConnectionState(state: ConnectionState): void {
    if (state === this.#state) return;
    this.#state = state;
    callEach(this.#stateListeners, state, '[EventSubscriptionManager] state listener error:');
  }

  /** Calls the handlers of this type first, then those of all events. */
  dispatch(event: RealtimeEvent): void {
    const handlers = this.#handlers.get(event.type) ?? [];
    callEach(handlers, event, `[EventSubscriptionManager] handler error for ${event.type}:`);
    callEach(this.#allHandlers, event, '[EventSubscriptionManager] global handler error:');
  }

  #receive(json: string): void {
    let event: RealtimeEvent;
    try {
      event = JSON.parse(json);
      if (typeof event?.type !== 'string') throw new Error('an event without a type');
    } catch (error) {
      console.error('[EventSubscriptionManager] parse event:', error);
      return;
    }
    this.dispatch(event);
  }
}

let manager: EventSubscriptionManager | undefined;
const resetListeners = new Set<(manager: EventSubscriptionManager) => void>();

/** Only logs failures, since the core retries. */
function inBackground(step: Promise<void>, what: string): void {
  step.catch((error: unknown) => logger.warn('EventSubscriptionManager', `${what} failed: ${error}`));
}

/** The window's current manager. */
export function getEventSubscriptionManager(): EventSubscriptionManager {
  manager ??= new EventSubscriptionManager((state) =>
    logger.info('EventSubscriptionManager', `Connection state: ${state}`),
  );
  return manager;
}

/** Creates a new manager, for another user or organisation. Handlers subscribed through the hooks move to it. */
export function resetEventSubscriptionManager(): EventSubscriptionManager {
  if (manager) inBackground(manager.disconnect(), 'disconnect');
  manager = undefined;
  const fresh = getEventSubscriptionManager();
  callEach(resetListeners, fresh, '[EventSubscriptionManager] Reset listener error:');
  return fresh;
}

export function onManagerReset(listener: (manager: EventSubscriptionManager) => void): EndSubscription {
  return addTo(resetListeners, listener);
}

/** When the provider is mounted again within this time, the connection is kept. */
const DISCONNECT_DELAY_MS = 100;

/**
 * The connection state, and its setter. Every state is rendered, even if several arrive at once, as in a busy window:
 * components that refetch after an interruption must not miss it.
 */
function useEachState(): [ConnectionState, ConnectionStateListener] {
  const [states, setStates] = useState<readonly ConnectionState[]>(['disconnected']);
  useEffect(() => {
    if (states.length > 1) setStates((told) => told.slice(1));
  }, [states]);
  const tell = useCallback((state: ConnectionState) => setStates((told) => [...told, state]), []);
  return [states[0]!, tell];
}

/** Connects while there are a current user and organisation. Only for the realtime provider, once in each window. */
export function useRealtimeConnection(): { connectionState: ConnectionState; reconnect: () => void } {
  const [connectionState, setConnectionState] = useEachState();
  const owned = useRef<EventSubscriptionManager | undefined>(undefined);
  const endStateListener = useRef<EndSubscription | undefined>(undefined);
  const orgId = useCurrentOrg()?.id;
  const userId = useCurrentUser()?.id;

  const reconnect = useCallback(() => {
    endStateListener.current?.();
    const fresh = resetEventSubscriptionManager();
    owned.current = fresh;
    inBackground(fresh.connect(), 'connect');
    endStateListener.current = fresh.onConnectionStateChange(setConnectionState);
  }, [setConnectionState]);

  useEffect(() => {
    owned.current ??= getEventSubscriptionManager();
    if (orgId === undefined || userId === undefined) {
      inBackground(owned.current.disconnect(), 'disconnect');
      setConnectionState('disconnected');
      return;
    }
    reconnect();
    return () => {
      endStateListener.current?.();
      endStateListener.current = undefined;
      const left = owned.current;
      setTimeout(() => {
        // A manager that was replaced meanwhile has been disconnected already.
        if (left && left === manager) inBackground(left.disconnect(), 'disconnect');
      }, DISCONNECT_DELAY_MS);
    };
  }, [orgId, userId, reconnect, setConnectionState]);

  useEffect(() => {
    const nudge = () => {
      if (document.visibilityState !== 'hidden' && owned.current)
        inBackground(owned.current.nudge(), 'nudge');
    };
    window.addEventListener('online', nudge);
    document.addEventListener('visibilitychange', nudge);
    return () => {
      window.removeEventListener('online', nudge);
      document.removeEventListener('visibilitychange', nudge);
    };
  }, []);

  return { connectionState, reconnect };
}

/** Subscribes to the window's current manager, and to the next one when it is replaced. */
function followManager(subscribe: (manager: EventSubscriptionManager) => EndSubscription): EndSubscription {
  let end = subscribe(getEventSubscriptionManager());
  const endReset = onManagerReset((fresh) => {
    end();
    end = subscribe(fresh);
  });
  return () => {
    endReset();
    end();
  };
}

function useLatestHandler(handler: EventHandler, deps: DependencyList): EventHandler {
  const latest = useRef(handler);
  useEffect(() => {
    latest.current = handler;
  }, [handler, ...deps]);
  return useCallback((event) => latest.current(event), []);
}

/** Calls the latest handler for every event of this type while the component is mounted. */
export function useEventSubscription<Type extends EventType>(
  eventType: Type,
  handler: (event: KnownEvent<Type>) => void,
  deps: DependencyList = [],
): void {
  const call = useLatestHandler(handler as EventHandler, deps);
  useEffect(() => followManager((current) => current.subscribe(eventType, call)), [eventType, call]);
}

export function useAllEventsSubscription(handler: EventHandler, deps: DependencyList = []): void {
  const call = useLatestHandler(handler, deps);
  useEffect(() => followManager((current) => current.subscribeAll(call)), [call]);
}
