// The size and state of a window on the screen.

import type { WindowOptions } from './desktop-app.ts';
import type { PageSession } from './page-session.ts';

interface Bounds {
  readonly width?: number;
  readonly height?: number;
  readonly windowState?: 'normal' | 'minimized' | 'fullscreen';
}

/** How long a window may still change its size before it is brought back to the smallest one that is allowed. */
const RESIZE_REST_MS = 200;

export class WindowFrame {
  readonly #session: PageSession;
  readonly #options: WindowOptions;
  readonly #onFailure: (failure: Error) => void;
  #sizeCheck: NodeJS.Timeout | undefined;

  /** Brings the window to the size that it is to open with. It never grows: the system has made it fit the screen. */
  constructor(session: PageSession, options: WindowOptions, onFailure: (failure: Error) => void) {
    this.#session = session;
    this.#options = options;
    this.#onFailure = onFailure;
    this.#change(({ windowState, width = 0, height = 0 }) => {
      if (windowState !== 'normal' || (width <= options.width && height <= options.height)) return;
      return { width: Math.min(width, options.width), height: Math.min(height, options.height) };
    });
  }

  minimize(): void {
    this.#change(() => ({ windowState: 'minimized' }));
  }

  restore(): void {
    this.#change(({ windowState }) => {
      if (windowState === 'minimized') return { windowState: 'normal' };
    });
  }

  toggleFullScreen(): void {
    this.#change(({ windowState }) => ({
      windowState: windowState === 'fullscreen' ? 'normal' : 'fullscreen',
    }));
  }

  /** The window was shown, hidden or resized: too small a one grows again. */
  onChanged(): void {
    clearTimeout(this.#sizeCheck);
    this.#sizeCheck = setTimeout(() => {
      this.#change(({ windowState, width = 0, height = 0 }) => {
        const { minWidth, minHeight } = this.#options;
        if (windowState !== 'normal' || (width >= minWidth && height >= minHeight)) return;
        return { width: Math.max(width, minWidth), height: Math.max(height, minHeight) };
      });
    }, RESIZE_REST_MS);
  }

  end(): void {
    clearTimeout(this.#sizeCheck);
  }

  /** Reads how the window stands and gives it the bounds that follow from that, if any. */
  #change(decide: (now: Bounds) => Bounds | undefined): void {
    const { pipe, targetId } = this.#session;
    pipe
      .call('Browser.getWindowForTarget', { targetId })
      .then(async ({ windowId, bounds }) => {
        const wanted = decide(bounds as Bounds);
        if (wanted) await pipe.call('Browser.setWindowBounds', { windowId, bounds: wanted });
      })
      .catch(this.#onFailure);
  }
}
