// Typing into the terminal of the active pane from controls outside of it.
import { useMemo } from 'react';
import { relayPool } from '@/lib/relay/relay-pool.ts';
import { useWorkspaceStore } from '@/lib/workspace/workspace-store.ts';
import { terminalRegistry } from './terminal-registry.ts';

export interface TerminalInput {
  /** Without one, the others do nothing. */
  activePodKey: string | undefined;
  send(data: string): void;
  scrollToBottom(): void;
  /** Makes the pod's terminal as large as this window's, whatever was sent before. */
  syncSize(): void;
}

export function useTerminalInput(): TerminalInput {
  const activePodKey = useWorkspaceStore(
    ({ panes, activePane }) => panes.find(({ id }) => id === activePane)?.podKey,
  );
  return useMemo(
    () => ({
      activePodKey,
      send(data) {
        if (activePodKey) relayPool.send(activePodKey, data);
      },
      scrollToBottom() {
        if (activePodKey) terminalRegistry.scrollToBottom(activePodKey);
      },
      syncSize() {
        const terminal = activePodKey ? terminalRegistry.get(activePodKey) : undefined;
        if (activePodKey && terminal) relayPool.forceResize(activePodKey, terminal.cols, terminal.rows);
      },
    }),
    [activePodKey],
  );
}
