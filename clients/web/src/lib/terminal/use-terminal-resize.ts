// Fits a terminal to its pane whenever either changes, and sends the pod its new size.
import { type RefObject, useCallback, useEffect } from 'react';
import { safeFit } from './safe-fit.ts';
import type { PodTerminal } from './setup-terminal.ts';

/** Gives the pod the size of the terminal's pane. */
function syncNow({ fitAddon, sizeSync }: PodTerminal): void {
  const size = safeFit(fitAddon);
  if (size) sizeSync.now(size);
}

/** Returns `syncSize`, which sends the present size at once. */
export function useTerminalResize(
  terminal: PodTerminal | undefined,
  containerRef: RefObject<HTMLElement | null>,
  isActive: boolean,
  fontSize: number,
): () => void {
  useEffect(() => {
    const container = containerRef.current;
    if (!terminal || !container) return;
    const fitSoon = () => {
      const size = safeFit(terminal.fitAddon);
      if (size) terminal.sizeSync.soon(size);
    };
    const observer = new ResizeObserver(fitSoon);
    observer.observe(container);
    // The pod may be open in several windows: the one that the user works in decides its size.
    const takeSizeBack = () => syncNow(terminal);
    window.addEventListener('resize', fitSoon);
    window.addEventListener('focus', takeSizeBack);
    container.addEventListener('pointerdown', takeSizeBack);
    return () => {
      observer.disconnect();
      window.removeEventListener('resize', fitSoon);
      window.removeEventListener('focus', takeSizeBack);
      container.removeEventListener('pointerdown', takeSizeBack);
    };
  }, [terminal, containerRef]);

  useEffect(() => {
    if (!terminal || !isActive) return;
    let frame = 0;
    const onShown = () => {
      if (document.hidden) return;
      frame = requestAnimationFrame(() => {
        const size = safeFit(terminal.fitAddon);
        if (size) terminal.sizeSync.soon(size);
      });
    };
    document.addEventListener('visibilitychange', onShown);
    return () => {
      cancelAnimationFrame(frame);
      document.removeEventListener('visibilitychange', onShown);
    };
  }, [terminal, isActive]);

  useEffect(() => {
    if (!terminal || !isActive) return;
    const frame = requestAnimationFrame(() => syncNow(terminal));
    return () => cancelAnimationFrame(frame);
  }, [terminal, isActive]);

  useEffect(() => {
    if (!terminal) return;
    terminal.emulator.options.fontSize = fontSize;
    const size = safeFit(terminal.fitAddon);
    if (size) terminal.sizeSync.soon(size);
  }, [terminal, fontSize]);

  return useCallback(() => {
    if (terminal) terminal.sizeSync.now(terminal.emulator);
  }, [terminal]);
}
