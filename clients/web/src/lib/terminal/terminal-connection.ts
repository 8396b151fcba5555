// A terminal's subscription to its pod: output in, keys out. After a failure it connects again only when the user asks.

import { logger } from '@corvantile/desktop-adapter/window-logger.ts';
import { isPodNotConnectable } from '@corvantile/state/service-error/service-error.ts';
import { isAlreadyGone } from '@/lib/errors/api-error.ts';
import { refetchPod } from '@/lib/pods/pod-store.ts';
import { relayPool } from '@/lib/relay/relay-pool.ts';
import type { OutputListener, RelaySubscriptionHandle } from '@/lib/relay/relay-types.ts';
import { useWorkspaceStore } from '@/lib/workspace/workspace-store.ts';

/** How many keys and pastes are queued before the pod is connected. */
const MOST_WAITING = 1000;

/** Makes the name of every subscription of this window its own. */
let terminalSubscriptionAttempt = 0;

export interface TerminalConnection {
  readonly isConnected: boolean;
  /** Keys that come before the connection, or after it has failed, wait for the next one. */
  send(data: string | Uint8Array): void;
  /** Leaves a connection that has failed for a new one. */
  reconnect(): void;
}

/** `onError` is called when the connection fails although the pod has not ended. */
export function setupConnection(
  podKey: string,
  onOutput: OutputListener,
  onError: () => void,
  ends: DisposableStack,
): TerminalConnection {
  let giveUp = new AbortController();
  let handle: RelaySubscriptionHandle | undefined;
  const waiting: (string | Uint8Array)[] = [];
  const sendWaiting = () => {
    if (!handle || relayPool.getStatus(podKey) === 'error') return;
    for (const data of waiting.splice(0)) handle.send(data);
  };

  const leave = () => {
    giveUp.abort();
    handle?.unsubscribe();
    handle = undefined;
  };
  const connect = async () => {
    giveUp = new AbortController();
    const { signal } = giveUp;
    const subscriptionId = `terminal-${podKey}-${++terminalSubscriptionAttempt}`;
    try {
      const subscribed = await relayPool.subscribe(podKey, subscriptionId, onOutput, signal);
      if (signal.aborted) {
        subscribed.unsubscribe();
        return;
      }
      handle = subscribed;
      sendWaiting();
    } catch (failure) {
      if (signal.aborted) return;
      if (isPodNotConnectable(failure)) {
        // The pod has ended and this window has missed the event: its record says why.
        refetchPod(podKey);
        return;
      }
      if (isAlreadyGone(failure)) {
        useWorkspaceStore.getState().removePaneByPodKey(podKey);
        return;
      }
      logger.error('terminal', `Failed to connect terminal: ${String(failure)}`);
      onError();
    }
  };
  ends.defer(leave);
  // Another window may have restored a failed connection.
  ends.defer(relayPool.onStatusChange(podKey, sendWaiting));
  void connect();

  return {
    get isConnected() {
      return handle !== undefined;
    },
    send(data) {
      if (waiting.length < MOST_WAITING) waiting.push(data);
      sendWaiting();
    },
    reconnect() {
      leave();
      void connect();
    },
  };
}
