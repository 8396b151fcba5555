// Which windows are open, of which kind, and which of them is the primary one: the window that gets deep links and
// update pushes and that the others leave the notifications to.

import { type WindowKind, windowTraits } from '@corvantile/host-contract/window-kinds.ts';
import type { AppWindow } from '@corvantile/shell/desktop-app.ts';

export class WindowRegistry {
  /** In the order in which the windows were registered. */
  readonly #entries = new Map<number, { window: AppWindow; kind: WindowKind }>();
  #primaryId: number | undefined;
  #onPrimaryChange: () => void = () => {};

  /** The one listener, called whenever another window, or none, has become primary. */
  setPrimaryChangeListener(listener: () => void): void {
    this.#onPrimaryChange = listener;
  }

  register(window: AppWindow, kind: WindowKind): void {
    this.#entries.set(window.id, { window, kind });
    this.#recomputePrimary();
  }

  unregister(windowId: number): void {
    this.#entries.delete(windowId);
    this.#recomputePrimary();
  }

  getPrimary(): AppWindow | undefined {
    return this.#primaryId === undefined ? undefined : this.#live(this.#primaryId);
  }

  isPrimary(windowId: number): boolean {
    return windowId === this.#primaryId;
  }

  has(windowId: number): boolean {
    return this.#live(windowId) !== undefined;
  }

  hasWindows(): boolean {
    return this.all().length > 0;
  }

  all(): AppWindow[] {
    return [...this.#entries.values()].filter(({ window }) => !window.isClosed).map(({ window }) => window);
  }

  /** A promise means that a window is far behind: senders that can wait should send no more until it has settled. */
  broadcast(channel: string, payload?: unknown): void | Promise<void> {
    const behind = this.all()
      .map((window) => window.send(channel, payload))
      .filter((caughtUp) => caughtUp !== undefined);
    if (behind.length > 0) return Promise.all(behind).then(() => {});
  }

  /** Does nothing when the window has closed. */
  sendTo(windowId: number, channel: string, payload?: unknown): void {
    this.#live(windowId)?.send(channel, payload);
  }

  /**
   * Makes the windows follow a saved server configuration. With another address the pop-outs close, since their pod
   * or channel belongs to the service that was left.
   */
  applyConfigChange(urlChanged: boolean): void {
    for (const { window, kind } of [...this.#entries.values()]) {
      if (window.isClosed) continue;
      const traits = windowTraits(kind);
      if (urlChanged && !traits.primaryEligible) window.close();
      else if (urlChanged || traits.reloadOnConfigEdit) window.reload();
    }
  }

  #live(windowId: number): AppWindow | undefined {
    const window = this.#entries.get(windowId)?.window;
    return window?.isClosed ? undefined : window;
  }

  /** A primary window stays primary for as long as it lives; then the oldest window that may be takes its place. */
  #recomputePrimary(): void {
    const eligible = [...this.#entries.values()].filter(
      ({ window, kind }) => !window.isClosed && windowTraits(kind).primaryEligible,
    );
    const elected = eligible.find(({ window }) => window.id === this.#primaryId) ?? eligible[0];
    if (elected?.window.id === this.#primaryId) return;
    this.#primaryId = elected?.window.id;
    this.#onPrimaryChange();
  }
}
