// A window applies a reply at once, and the core gets it a moment later. A snapshot that the core sends in between
// lacks the reply's records.
import { ChangeTimes } from './change-times.ts';

/** How long it may take until the core knows the reply. */
export const REPLY_REACHES_CORE_MS = 5000;

/** The lists of a window that came with a reply which may not have reached the core yet. */
export class RecentReplies<List> {
  readonly #times = new ChangeTimes<List>();

  note(list: List): void {
    this.#times.note(list);
  }

  /** If true, records that a snapshot of the list lacks are not removed. */
  includes(list: List): boolean {
    return this.#times.since(Date.now() - REPLY_REACHES_CORE_MS).includes(list);
  }
}
