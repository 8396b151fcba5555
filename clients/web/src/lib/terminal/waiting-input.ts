// What the user has typed for pods that can't take it yet. It waits for the pod and not for its pane: users look at something
// else and come back, and the rest of a command whose beginning is lost would run as another command.

import { readCurrentUser, useAuthStore } from '@/lib/session/auth-store.ts';

/** What the emulator gives for keys; or text from the clipboard, which it marks when the program wants that. */
export type TerminalInput = string | Uint8Array | { readonly pasted: string };

/** How many keys and pastes wait for a pod at most. */
const MOST_WAITING = 1000;

const byPod = new Map<string, TerminalInput[]>();

useAuthStore.subscribe(() => {
  if (!readCurrentUser()) byPod.clear();
});

export function keepInput(podKey: string, input: TerminalInput): void {
  const waiting = byPod.get(podKey);
  if (!waiting) byPod.set(podKey, [input]);
  else if (waiting.length < MOST_WAITING) waiting.push(input);
}

export const hasWaitingPaste = (podKey: string) =>
  byPod.get(podKey)?.some((input) => typeof input === 'object' && 'pasted' in input) ?? false;

/** In the order in which it was typed. It no longer waits then. */
export function takeInput(podKey: string): readonly TerminalInput[] {
  const waiting = byPod.get(podKey) ?? [];
  byPod.delete(podKey);
  return waiting;
}
