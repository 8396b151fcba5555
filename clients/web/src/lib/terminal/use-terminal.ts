// A pod's live terminal in a pane: built once the pod runs, gone with the pane.
import { type RefObject, useCallback, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { relayPool } from '@/lib/relay/relay-pool.ts';
import type { RelayStatus } from '@/lib/relay/relay-types.ts';
import { mayTakeFocus } from '@/lib/workspace/may-take-focus.ts';
import type { PodTerminal } from './setup-terminal.ts';
import { useTerminalResize } from './use-terminal-resize.ts';

export interface LiveTerminal {
  /** For the element that the terminal fills. It has to be there when the pod is ready. */
  terminalRef: RefObject<HTMLDivElement | null>;
  /** Nothing until it is built. */
  terminal: PodTerminal | undefined;
  connectionStatus: RelayStatus;
  isRunnerDisconnected: boolean;
  /** Gives the pod's terminal the size of this one. */
  syncSize: () => void;
  /** For a connection that has failed. What was typed since arrives with the new one. */
  reconnect: () => void;
}

export function useTerminal(
  podKey: string,
  fontSize: number,
  isPodReady: boolean,
  isActive: boolean,
  /** A new object each time the user chooses this terminal to type into; undefined while another pane has the focus. */
  focusRequest: object | undefined,
): LiveTerminal {
  const terminalRef = useRef<HTMLDivElement>(null);
  const [terminal, setTerminal] = useState<PodTerminal>();
  const [connectionStatus, setConnectionStatus] = useState<RelayStatus>('connecting');
  const [isRunnerDisconnected, setRunnerDisconnected] = useState(false);
  /** For setting up the terminal alone: another font size doesn't set it up again. */
  const latestFontSize = useRef(fontSize);
  latestFontSize.current = fontSize;

  useEffect(() => {
    // It loads while the pod's state is still on its way.
    const loading = import('./setup-terminal.ts');
    loading.catch(() => {});
    if (!isPodReady) return;
    const container = terminalRef.current;
    if (!container) return;
    let isOver = false;
    let built: PodTerminal | undefined;
    const build = async () => {
      const { setupTerminal } = await loading;
      if (isOver) return;
      const onError = () => setConnectionStatus('error');
      built = setupTerminal(container, podKey, latestFontSize.current, onError);
      // At once: no key may come between the field that has taken them until now and the terminal.
      flushSync(() => setTerminal(built));
    };
    void build();
    return () => {
      isOver = true;
      built?.dispose();
      setTerminal(undefined);
    };
  }, [podKey, isPodReady]);

  useEffect(() => {
    if (!isPodReady) return;
    return relayPool.onStatusChange(podKey, ({ status, runnerDisconnected }) => {
      // "None" says nothing new: a terminal that was never connected stays connecting.
      if (status !== 'none') setConnectionStatus(status);
      setRunnerDisconnected(runnerDisconnected);
    });
  }, [podKey, isPodReady]);

  const wasActive = useRef(isActive);
  useEffect(() => {
    const isLeft = !isActive && wasActive.current;
    wasActive.current = isActive;
    if (!terminal) return;
    terminal.scheduler.isFocused = isActive;
    // The next pane's terminal may not be ready yet; what is typed for it must not end up here.
    if (isLeft) terminal.emulator.blur();
  }, [terminal, isActive]);

  useLayoutEffect(() => {
    if (terminal && focusRequest && mayTakeFocus(terminalRef.current)) terminal.emulator.focus();
  }, [terminal, focusRequest]);

  const syncSize = useTerminalResize(terminal, terminalRef, isActive, fontSize);
  const reconnect = useCallback(() => {
    if (!terminal) return;
    setConnectionStatus('connecting');
    terminal.reconnect();
    terminal.emulator.focus();
  }, [terminal]);
  return { terminalRef, terminal, connectionStatus, isRunnerDisconnected, syncSize, reconnect };
}
