// Keeps the size of a pod's terminal equal to that of its pane.

import { relayPool } from '@/lib/relay/relay-pool.ts';
import type { TerminalSize } from './safe-fit.ts';

export const SIZE_SYNC_DEBOUNCE_MS = 100;

export class SizeSync {
  readonly #podKey: string;
  /** What the pod was told last. */
  #synced: TerminalSize | undefined;
  #timer: ReturnType<typeof setTimeout> | undefined;

  constructor(podKey: string) {
    this.#podKey = podKey;
  }

  /** For a size that may still be changing: sends the last one after a pause. */
  soon(size: TerminalSize): void {
    this.cancel();
    this.#timer = setTimeout(() => this.now(size), SIZE_SYNC_DEBOUNCE_MS);
  }

  now({ cols, rows }: TerminalSize): void {
    this.cancel();
    if (cols <= 0 || rows <= 0) return;
    if (cols === this.#synced?.cols && rows === this.#synced.rows) {
      // Reaches the pod only if another window has given it a size of its own since.
      relayPool.sendResize(this.#podKey, cols, rows);
      return;
    }
    this.#synced = { cols, rows };
    relayPool.forceResize(this.#podKey, cols, rows);
  }

  cancel(): void {
    clearTimeout(this.#timer);
  }
}
