// Lets the cursor blink by a timer. The emulator's own animation makes the browser draw sixty times a second, all day long.
// Each blink draws the window again, so the cursor blinks more slowly once the terminal is idle, and not at all while the
// window is hidden.

import './cursor-blink.css';
import type { ITerminalAddon, Terminal } from '@xterm/xterm';

const HALF_MS = 500;
/** So long after it moved or came into focus the cursor blinks as usual. */
const LIVELY_MS = 10_000;
/** Afterwards it stands for so long between two times that it is gone: the longer nothing happens, the longer. */
const CALM_MS = 5500;
const CALMEST_MS = 30_000;
const calmFor = (stillMs: number) => Math.min(Math.max(CALM_MS, stillMs / 4), CALMEST_MS);

/** Drawn for no screen at all, as in tests. */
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
    const stand = () => {
      show(true);
      const stillMs = performance.now() - movedAt;
      isCalm = stillMs > LIVELY_MS;
      timer = setTimeout(vanish, isCalm ? calmFor(stillMs) : HALF_MS);
    };
    const vanish = () => {
      // A cursor that moves is always seen.
      if (performance.now() - movedAt < HALF_MS) return stand();
      show(false);
      timer = setTimeout(stand, HALF_MS);
    };
    const start = () => {
      stop();
      if (document.hidden || !document.hasFocus() || document.activeElement !== textarea) return;
      movedAt = performance.now();
      stand();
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
