// Which terminal shows which pod in this window, for controls that stand outside of the terminal's own pane.

import type { Terminal } from '@xterm/xterm';

const terminals = new Map<string, Terminal>();

export const terminalRegistry = {
  /** Replaces an earlier terminal of the pod. */
  register(podKey: string, terminal: Terminal): void {
    terminals.set(podKey, terminal);
  },
  unregister(podKey: string): void {
    terminals.delete(podKey);
  },
  get(podKey: string): Terminal | undefined {
    return terminals.get(podKey);
  },
  scrollToBottom(podKey: string): void {
    terminals.get(podKey)?.scrollToBottom();
  },
};
