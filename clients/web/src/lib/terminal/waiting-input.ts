// What the user has typed for pods that can't take it yet. It waits for the pod and not for its pane: users look at something
// else and come back, and the rest of a command whose beginning is lost would run as another command.

import { showInputLost } from '@/lib/relay/not-connected.ts';
import { relayPool } from '@/lib/relay/relay-pool.ts';
import { readCurrentUser, useAuthStore } from '@/lib/session/auth-store.ts';

/** What the emulator gives for keys; or text from the clipboard, which it marks when the program wants that. */
export type TerminalInput = string | Uint8Array | { readonly pasted: string };

/** How many keys and pastes wait for a pod at most. */
const MOST_WAITING = 1000;
/** A minute after its last key nobody expects a command to run any more. */
const LONGEST_WAIT_MS = 60_000;

interface Waiting {
  readonly inputs: TerminalInput[];
  /** By the clock that goes on while the machine sleeps. */
  typedAt: number;
}

const byPod = new Map<string, Waiting>();

useAuthStore.subscribe(() => {
  if (!readCurrentUser()) byPod.clear();
});

/** `typedAt` is the time of its last key, for text that has been collected elsewhere. */
export function keepInput(podKey: string, input: TerminalInput, typedAt = Date.now()): void {
  const waiting = byPod.get(podKey);
  if (!waiting || typedAt - waiting.typedAt > LONGEST_WAIT_MS) {
    if (waiting) showInputLost();
    byPod.set(podKey, { inputs: [input], typedAt });
    return;
  }
  waiting.typedAt = typedAt;
  if (waiting.inputs.length < MOST_WAITING) waiting.inputs.push(input);
}

/** For a terminal that the user closes: a command would run unseen. What waits in the core is dropped with the connection. */
export function dropInput(podKey: string): void {
  byPod.delete(podKey);
  relayPool.disconnect(podKey);
}

/** In the order in which it was typed. It no longer waits then. */
export function takeInput(podKey: string): readonly TerminalInput[] {
  const waiting = byPod.get(podKey);
  byPod.delete(podKey);
  if (!waiting) return [];
  if (Date.now() - waiting.typedAt <= LONGEST_WAIT_MS) return waiting.inputs;
  showInputLost();
  return [];
}
