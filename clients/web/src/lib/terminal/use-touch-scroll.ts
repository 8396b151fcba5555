// Scrolling a terminal's history with one finger.
import type { Terminal } from '@xterm/xterm';
import { type RefObject, useEffect } from 'react';

const PIXELS_PER_LINE = 10;

/** How many lines a finger's movement scrolls; up is positive, towards the newest output. */
function linesOfMovement(pixelsUp: number): number {
  return Math.round(pixelsUp / PIXELS_PER_LINE);
}

export function useTouchScroll(
  containerRef: RefObject<HTMLElement | null>,
  emulator: Terminal | undefined,
  enabled: boolean,
): void {
  useEffect(() => {
    const container = containerRef.current;
    if (!enabled || !container || !emulator) return;
    let lastY: number | undefined;
    const begin = ({ touches }: TouchEvent) => {
      lastY = touches.length === 1 ? touches[0]?.clientY : undefined;
    };
    const end = () => {
      lastY = undefined;
    };
    const move = (event: TouchEvent) => {
      const [touch] = event.touches;
      if (event.touches.length !== 1 || !touch || lastY === undefined) return;
      const lines = linesOfMovement(lastY - touch.clientY);
      lastY = touch.clientY;
      if (lines === 0) return;
      emulator.scrollLines(lines);
      // Without a history there is nothing to scroll here, and the page may.
      if (emulator.buffer.active.baseY > 0) event.preventDefault();
    };
    const listening = new AbortController();
    const { signal } = listening;
    container.addEventListener('touchstart', begin, { passive: true, signal });
    container.addEventListener('touchend', end, { passive: true, signal });
    container.addEventListener('touchmove', move, { passive: false, signal });
    return () => listening.abort();
  }, [containerRef, emulator, enabled]);
}
