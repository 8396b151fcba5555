// Lets the cursor blink by a timer. The emulator's own animation makes the browser draw sixty times a second, all day long.
// Each blink draws the window again, so the cursor blinks more slowly once the terminal is idle, and not at all while the
// window is hidden.

import './cursor-blink.css';
import type { ITerminalAddon, Terminal } from '@xterm/xterm';

const HALF_MS = 500;
/** How long the cursor blinks at the usual rate after it has moved or got the focus. */
const LIVELY_MS = 10_000;
/** Afterwards it stays visible for longer between two blinks, and the more so the longer the terminal is idle. */
const CALM_MS = 5500;
const CALMEST_MS = 30_000;
const calmFor = (stillMs: number) => Math.min(Math.max(CALM_MS, stillMs / 4), CALMEST_MS);

/** Without a display, as in tests. */
const isOffScreen = () => navigator.userAgent.includes('Headless');

export class CursorBlinkAddon implements ITerminalAddon {
  readonly #ends = new DisposableStack();

  activate(emulator: Terminal): void {
    const { element, textarea } = emulator;
    if (!element || !textarea || isOffScreen()) return;
    let timer: ReturnType<typeof setTimeout> | undefined;
    let movedAt = 0;
    let isCalm = false;

    const show = (isShown: boolean) => element.toggleAttribute('data-cursor-off', !isShown);
    const stop = () => {
      clearTimeout(timer);
      show(true);
    };
    const blinkOn = () => {
      show(true);
      const stillMs = performance.now() - movedAt;
      isCalm = stillMs > LIVELY_MS;
      timer = setTimeout(blinkOff, isCalm ? calmFor(stillMs) : HALF_MS);
    };
    const blinkOff = () => {
      // A cursor that moves is always seen.
      if (performance.now() - movedAt < HALF_MS) return blinkOn();
      show(false);
      timer = setTimeout(blinkOn, HALF_MS);
    };
    const start = () => {
      stop();
      if (document.hidden || !document.hasFocus() || document.activeElement !== textarea) return;
      movedAt = performance.now();
      blinkOn();
    };

    const listening = new AbortController();
    textarea.addEventListener('focus', start, listening);
    textarea.addEventListener('blur', stop, listening);
    document.addEventListener('visibilitychange', start, listening);
    start();
    const moves = emulator.onCursorMove(() => {
      if (isCalm || element.hasAttribute('data-cursor-off')) start();
      else movedAt = performance.now();
    });
    this.#ends.defer(stop);
    this.#ends.defer(() => listening.abort());
    this.#ends.defer(() => moves.dispose());
  }

  dispose(): void {
    this.#ends.dispose();
  }
}
