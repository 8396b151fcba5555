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
/** Keys that follow each other within this time belong to the same text. */
const SAME_TEXT_MS = 1000;

interface Waiting {
  readonly inputs: TerminalInput[];
  /** By the clock that goes on while the machine sleeps. */
  typedAt: number;
}

const byPod = new Map<string, Waiting>();
/** When the last key of a text was pressed whose beginning is lost. */
const lostAt = new Map<string, number>();

useAuthStore.subscribe(() => {
  if (!readCurrentUser()) byPod.clear();
});

/** `typedAt` is when its last key was pressed. */
export function keepInput(podKey: string, input: TerminalInput, typedAt = Date.now()): void {
  dropOld(podKey, typedAt);
  if (typedAt - (lostAt.get(podKey) ?? 0) < SAME_TEXT_MS) {
    lostAt.set(podKey, typedAt);
    return;
  }
  const waiting = byPod.get(podKey);
  if (!waiting) {
    byPod.set(podKey, { inputs: [input], typedAt });
    return;
  }
  waiting.typedAt = typedAt;
  if (waiting.inputs.length < MOST_WAITING) waiting.inputs.push(input);
}

export const hasWaitingPaste = (podKey: string) =>
  byPod.get(podKey)?.inputs.some((input) => typeof input === 'object' && 'pasted' in input) ?? false;

/** In the order in which it was typed. It no longer waits then. */
export function takeInput(podKey: string): readonly TerminalInput[] {
  dropOld(podKey, Date.now());
  const inputs = byPod.get(podKey)?.inputs ?? [];
  byPod.delete(podKey);
  return inputs;
}

/** The user is told only now: what follows without a pause may be the rest of it. */
function dropOld(podKey: string, now: number): void {
  const waiting = byPod.get(podKey);
  if (!waiting || now - waiting.typedAt <= LONGEST_WAIT_MS) return;
  byPod.delete(podKey);
  lostAt.set(podKey, now);
  showInputLost();
}

/** For a terminal that the user closes: a command would run unseen. What waits in the core is dropped with the connection. */
export function dropInput(podKey: string): void {
  byPod.delete(podKey);
  relayPool.disconnect(podKey);
}
