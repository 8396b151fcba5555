// A terminal's subscription to its pod: output in, keys out. After a failure it connects again only when the user asks.

import { logger } from '@corvantile/desktop-adapter/window-logger.ts';
import { isPodNotConnectable } from '@corvantile/state/service-error/service-error.ts';
import { isAlreadyGone } from '@/lib/errors/api-error.ts';
import { refetchPod } from '@/lib/pods/pod-store.ts';
import { relayPool } from '@/lib/relay/relay-pool.ts';
import type { OutputListener, RelaySubscriptionHandle } from '@/lib/relay/relay-types.ts';
import { useWorkspaceStore } from '@/lib/workspace/workspace-store.ts';
import { hasWaitingPaste, keepInput, type TerminalInput, takeInput } from './waiting-input.ts';

/** A shell marks pastes once it shows its prompt; some programs never do. */
const LONGEST_START_MS = 2000;

/** Makes the name of every subscription of this window its own. */
let terminalSubscriptionAttempt = 0;

/** The terminal that is to be connected. */
export interface ConnectedTerminal {
  readonly onOutput: OutputListener;
  /** Settles when the terminal has read all output that it was given until now. */
  hasRead(): Promise<void>;
  /** Sends the text as a paste. */
  paste(text: string): void;
  /** Whether the program wants pastes to be marked, so that it can tell them from keys. */
  marksPastes(): boolean;
  /** The connection has failed although the pod has not ended. */
  onError(): void;
}

export interface TerminalConnection {
  readonly isConnected: boolean;
  /**
   * What comes before the connection, or after it has failed, waits for the next one. It also waits until the terminal has
   * read what the pod shows: only then it knows whether the program wants pastes to be marked.
   */
  send(input: TerminalInput): void;
  /** Leaves a connection that has failed for a new one. */
  reconnect(): void;
}

export function setupConnection(
  podKey: string,
  terminal: ConnectedTerminal,
  ends: DisposableStack,
): TerminalConnection {
  let giveUp = new AbortController();
  let handle: RelaySubscriptionHandle | undefined;
  let isUpToDate = false;
  let connectedAt = 0;
  let retry: ReturnType<typeof setTimeout> | undefined;
  /** A shell that is still starting would run pasted lines at once. */
  const mayStillStart = () => !terminal.marksPastes() && performance.now() - connectedAt < LONGEST_START_MS;
  const sendWaiting = () => {
    clearTimeout(retry);
    if (!handle || !isUpToDate || relayPool.getStatus(podKey) === 'error') return;
    if (hasWaitingPaste(podKey) && mayStillStart()) {
      retry = setTimeout(sendWaiting, 50);
      return;
    }
    for (const input of takeInput(podKey)) {
      if (typeof input === 'string' || input instanceof Uint8Array) handle.send(input);
      else terminal.paste(input.pasted);
    }
  };

  const leave = () => {
    giveUp.abort();
    clearTimeout(retry);
    handle?.unsubscribe();
    handle = undefined;
    isUpToDate = false;
  };
  const connect = async () => {
    giveUp = new AbortController();
    const { signal } = giveUp;
    const subscriptionId = `terminal-${podKey}-${++terminalSubscriptionAttempt}`;
    try {
      const subscribed = await relayPool.subscribe(podKey, subscriptionId, terminal.onOutput, signal);
      if (signal.aborted) {
        subscribed.unsubscribe();
        return;
      }
      handle = subscribed;
      await terminal.hasRead();
      if (signal.aborted) return;
      isUpToDate = true;
      connectedAt = performance.now();
      sendWaiting();
    } catch (failure) {
      if (signal.aborted) return;
      if (isPodNotConnectable(failure)) {
        takeInput(podKey);
        // The pod has ended and this window has missed the event: its record says why.
        refetchPod(podKey);
        return;
      }
      if (isAlreadyGone(failure)) {
        takeInput(podKey);
        useWorkspaceStore.getState().removePaneByPodKey(podKey);
        return;
      }
      logger.error('terminal', `Failed to connect terminal: ${String(failure)}`);
      terminal.onError();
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
    send(input) {
      keepInput(podKey, input);
      sendWaiting();
    },
    reconnect() {
      leave();
      void connect();
    },
  };
}
