// A window takes a reply in at once, and the core hears of it a moment later. A snapshot that the core sends in between
// lacks what the reply told.
import { ChangeTimes } from './change-times.ts';

/** How long it may take until the core knows the reply. */
export const REPLY_REACHES_CORE_MS = 5000;

/** The lists of a window that came with a reply which the core may not know yet. */
export class ToldByReplies<List> {
  readonly #times = new ChangeTimes<List>();

  note(list: List): void {
    this.#times.note(list);
  }

  /** Then a snapshot of the list says nothing about what it lacks. */
  isNews(list: List): boolean {
    return this.#times.since(Date.now() - REPLY_REACHES_CORE_MS).includes(list);
  }
}
