// The saves that the service has accepted from this window. When two users save at the same time, the service keeps only the later
// text: these saves tell what its author had not seen, and with which version both had begun.

import type { TextMerging } from './text-versions.ts';

export interface TextSave {
  /** What the user had written. */
  text: string;
  /** `text`, merged with what others had saved. */
  sent: string;
  /** What the service had before. */
  over: string;
  /** What the screen showed. */
  shown: string;
  begunAt: number;
}

// On a slow line both times are longer.
/** A colleague may save over a text that they haven't seen for as long as this. What is missing later was deleted. */
const OVERWRITTEN_WITHIN_MS = 10_000;
/** What others save while the service is out of reach becomes known later. So much of that time doesn't count. */
const MOST_AWAY_MS = 60_000;
/** Reading a new text and correcting it takes at least as long as this. */
const CORRECTED_AFTER_MS = 2000;
/** So many of the last saves tell how slow the line is. */
const TIMED_SAVES = 5;
/** More saves than a user makes while writing one paragraph. */
const MAX_SAVES = 30;

interface AcceptedSave extends TextSave {
  number: number;
  at: number;
  hasAdditions: boolean;
}

/** A text that the service had, and that is part of what the user has saved since. */
interface Version {
  text: string;
  /** The number of the last save that it includes. */
  lastSave: number;
}

export class AcceptedSaves {
  readonly #merging: TextMerging;
  /** The newest first. */
  #saves: readonly AcceptedSave[] = [];
  #versions: readonly Version[] = [];
  /** Since when the service is out of reach. */
  #awaySince: number | undefined;

  constructor(merging: TextMerging) {
    this.#merging = merging;
  }

  get last(): TextSave | undefined {
    return this.#saves[0];
  }

  /** Whether a user who hasn't seen the last save may still overwrite it. */
  get mayBeOverwritten(): boolean {
    return this.last !== undefined && this.#isRecent(this.#saves[0]!);
  }

  #isRecent({ at }: AcceptedSave): boolean {
    const now = Date.now();
    const reached = Math.max(this.#awaySince ?? now, now - MOST_AWAY_MS);
    return reached - at < OVERWRITTEN_WITHIN_MS + 4 * this.#slowest;
  }

  /** The service could not be reached. */
  missService(): void {
    this.#awaySince ??= Date.now();
  }

  add(save: TextSave): void {
    this.#awaySince = undefined;
    const number = (this.#saves[0]?.number ?? 0) + 1;
    const before = { text: save.over, lastSave: this.#lastSaveIn(save.over) };
    this.#versions = [{ text: save.sent, lastSave: number }, before, ...this.#versions].slice(
      0,
      2 * MAX_SAVES,
    );
    const hasAdditions = this.#merging.isOverwritten?.(save.over, save.sent, save.over, true) ?? false;
    this.#saves = [{ ...save, number, at: Date.now(), hasAdditions }, ...this.#saves].slice(0, MAX_SAVES);
  }

  /**
   * The newest version on which both the user's text and `theirs` are based, if the author of `theirs` had not seen the last
   * save. `knownAt` is the time when `theirs` became known.
   */
  commonVersion(theirs: string, knownAt: number): string | undefined {
    const last = this.#saves[0];
    const included = this.#lastSaveIn(theirs, knownAt);
    if (!last || included === last.number) return undefined;
    if (Date.now() - last.at > CORRECTED_AFTER_MS + 2 * this.#slowest && this.#isPrevious(theirs))
      return undefined;
    return this.#versions.find(({ lastSave }) => lastSave <= included)?.text;
  }

  /** The number of the last save that a text includes. */
  #lastSaveIn(text: string, knownAt = Date.now()): number {
    const { isOverwritten } = this.#merging;
    const same = this.#saves.find(({ sent }) => sent === text);
    if (same || !isOverwritten) return (same ?? this.#saves[0])?.number ?? 0;
    const isMissing = (save: AcceptedSave) =>
      this.#isRecent(save) &&
      isOverwritten(save.over, save.sent, text, knownAt - save.at < CORRECTED_AFTER_MS + 2 * this.#slowest);
    // What was only deleted tells nothing.
    const telling = this.#saves.filter(({ hasAdditions }) => hasAdditions);
    const included = telling.findIndex((save) => !isMissing(save));
    return (included === 0 || telling.length === 0 ? this.#saves[0] : telling[included])?.number ?? 0;
  }

  /** How long the slowest of the last saves took. */
  get #slowest(): number {
    return Math.max(0, ...this.#saves.slice(0, TIMED_SAVES).map(({ at, begunAt }) => at - begunAt));
  }

  /**
   * Whether the service had this text before. Then a colleague has deleted the user's text: one who had not seen the last save
   * would have added a text of their own.
   */
  #isPrevious(theirs: string): boolean {
    const { isSame = Object.is } = this.#merging;
    return this.#versions.some(({ text }) => isSame(text, theirs));
  }
}
