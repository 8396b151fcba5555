// Lets the cursor blink by a timer. By itself the emulator leaves it to an animation, for which the browser draws sixty
// times a second, all day long.

import './cursor-blink.css';
import type { ITerminalAddon, Terminal } from '@xterm/xterm';

const HALF_MS = 500;

export class CursorBlinkAddon implements ITerminalAddon {
  readonly #ends = new DisposableStack();

  activate(emulator: Terminal): void {
    const { element, textarea } = emulator;
    if (!element || !textarea) return;
    let timer: ReturnType<typeof setInterval> | undefined;
    let hasMoved = false;
    const blink = () => {
      // A cursor that moves is always seen.
      element.toggleAttribute('data-cursor-off', !hasMoved && !element.hasAttribute('data-cursor-off'));
      hasMoved = false;
    };
    const stop = () => {
      clearInterval(timer);
      element.removeAttribute('data-cursor-off');
    };
    const start = () => {
      stop();
      timer = setInterval(blink, HALF_MS);
    };
    const listening = new AbortController();
    textarea.addEventListener('focus', start, listening);
    textarea.addEventListener('blur', stop, listening);
    if (document.activeElement === textarea) start();
    const moves = emulator.onCursorMove(() => {
      if (!hasMoved) element.removeAttribute('data-cursor-off');
      hasMoved = true;
    });
    this.#ends.defer(stop);
    this.#ends.defer(() => listening.abort());
    this.#ends.defer(() => moves.dispose());
  }

  dispose(): void {
    this.#ends.dispose();
  }
}
