// The versions of a text that several people edit: what the user's edit is based on, what the service has, and what became of
// the last saves. They tell what to save next, so that no text of any user is lost.

import { AcceptedSaves, type TextSave } from './accepted-saves.ts';

export interface TextMerging {
  /** Merges the user's text with what others have saved since. Without it the last save wins. */
  merge?: (base: string, mine: string, theirs: string) => string;
  /**
   * Whether `theirs` has nothing of what `mine` added to `base`. When two users save at the same time, the service keeps only
   * the later text, and the earlier one is merged and saved again. `atOnce` says that `theirs` was saved so soon after `mine`
   * that its author can't have read it.
   */
  isOverwritten?: (base: string, mine: string, theirs: string, atOnce: boolean) => boolean;
  /** Whether `theirs` has everything that `mine` added to `base`: the save succeeded, although its reply was lost. */
  hasArrived?: (base: string, mine: string, theirs: string) => boolean;
  /** Whether two texts have the same content, however they are stored. */
  isSame?: (one: string, other: string) => boolean;
}

/** A save that failed or has no reply yet. If the service has `sent`, the user's edit is based on `base`. */
export interface UnansweredSave {
  sent: string;
  base: string;
  /** What the service had before. Earlier versions didn't store it. */
  over?: string;
}

/** What an unsaved text is based on. It is stored with the text. */
export interface EditBase {
  /** The text that the user began to edit. */
  base: string;
  /** The newest first. */
  unanswered?: readonly UnansweredSave[] | undefined;
}

/** So many saves may be running when a connection breaks. */
const MAX_UNANSWERED = 3;

export class TextVersions {
  readonly #merging: TextMerging;
  #editBase: EditBase;
  /** The newest text of the service that is known. */
  #stored: string;
  /** When it became known. */
  #storedAt = 0;
  /** The text of the service that the screen shows, which may be older. */
  #shown: string;
  /** Whether the screen has shown the last save since it was accepted. */
  #hasShownLast = false;
  readonly #accepted: AcceptedSaves;
  /** Saves that never got a reply, while a later one did. They may still reach the service, and overwrite the later one. */
  #lateSaves: readonly UnansweredSave[] = [];

  constructor(merging: TextMerging, stored: string) {
    this.#merging = merging;
    this.#accepted = new AcceptedSaves(merging);
    this.#stored = stored;
    this.#shown = stored;
    this.#editBase = { base: stored };
  }

  get editBase(): EditBase {
    return this.#editBase;
  }

  /** Whether a user who hasn't seen the last save may still overwrite it. */
  get mayBeOverwritten(): boolean {
    return this.#accepted.mayBeOverwritten;
  }

  /** Continues an edit that another window could not save. */
  resume(editBase: EditBase): void {
    this.#editBase = editBase;
  }

  /** Merges the user's text with one that another window could not save. Parts of that may have reached the service. */
  mergeAbandoned(own: string, abandoned: EditBase & { text: string }): string {
    const { merge } = this.#merging;
    if (!merge) return own;
    const theirs = abandoned.unanswered ?? [];
    const { base, unanswered = [] } = this.#editBase;
    const mine = unanswered.map((save) => {
      const before = this.#findArrived(save.over, theirs);
      return before ? { ...save, base: merge(abandoned.base, before.base, save.base) } : save;
    });
    const rebased = theirs.map((save) => ({ ...save, base: merge(abandoned.base, save.base, base) }));
    this.#editBase = { base, unanswered: [...mine, ...rebased].slice(0, MAX_UNANSWERED) };
    const arrived = this.#findArrived(this.#stored, theirs);
    return merge((arrived ?? abandoned).base, abandoned.text, own);
  }

  /** To be called with each text of the service that the screen shows. */
  show(stored: string): void {
    this.#update(stored);
    this.#shown = stored;
    this.#hasShownLast ||= stored === this.#accepted.last?.sent;
  }

  #update(stored: string): void {
    if (stored === this.#stored) return;
    this.#stored = stored;
    this.#storedAt = Date.now();
  }

  /**
   * When the user has no unsaved text, the next edit is based on the text that is shown. If the user's last save was
   * overwritten, by a colleague or by an earlier save that arrived late, this returns the text that has to be saved again.
   */
  rebase(): string | undefined {
    const stored = this.#shown;
    const { last } = this.#accepted;
    if (this.#lateSaves.some(({ sent }) => sent === stored)) return last?.text;
    // Right after a save the screen still shows an older text. Once it has shown the save, the same text was saved again.
    const isNew = this.#hasShownLast || (stored !== last?.over && stored !== last?.shown);
    const common = isNew ? this.#accepted.commonVersion(stored, this.#storedAt) : undefined;
    this.#editBase = { ...this.#editBase, base: common ?? stored };
    return common === undefined ? undefined : last?.sent;
  }

  /** `newest` is what the service has now, if it could be asked. */
  beginSave(text: string, newest = this.#stored): TextSave {
    this.#update(newest);
    const { unanswered = [] } = this.#editBase;
    const arrived =
      this.#lateSaves.find(({ sent }) => sent === newest) ?? this.#findArrived(newest, unanswered);
    const { base } = arrived ?? this.#editBase;
    const sent = arrived ? this.#merge(base, text, newest) : this.#mergeWithNewest(text, newest);
    const save = { sent, base: text, over: newest };
    this.#editBase = { base, unanswered: [save, ...unanswered].slice(0, MAX_UNANSWERED) };
    return { text, sent, over: newest, shown: this.#shown, begunAt: Date.now() };
  }

  #mergeWithNewest(text: string, newest: string): string {
    const { base } = this.#editBase;
    const { last } = this.#accepted;
    const common = this.#accepted.commonVersion(newest, this.#storedAt);
    if (!last || common === undefined) return this.#merge(base, text, newest);
    // The common version includes what others had saved before the last save, and the user may not have seen.
    const whole = base === last.text ? this.#merge(base, text, last.sent) : text;
    return this.#merge(common, whole, newest);
  }

  #merge(base: string, mine: string, theirs: string): string {
    const { merge } = this.#merging;
    return merge && theirs !== base ? merge(base, mine, theirs) : mine;
  }

  /** The newest of these saves that has reached the service, judging by what the service has. */
  #findArrived(stored: string | undefined, saves: readonly UnansweredSave[]): UnansweredSave | undefined {
    if (stored === undefined) return undefined;
    return (
      saves.find(({ sent }) => sent === stored) ??
      saves.find(({ sent, over }) => over !== undefined && this.#merging.hasArrived?.(over, sent, stored))
    );
  }

  /** The service could not be reached. */
  missService(): void {
    this.#accepted.missService();
  }

  /** The save has succeeded. */
  endSave(save: TextSave): void {
    this.#accepted.add(save);
    this.#hasShownLast = false;
    this.#stored = save.sent;
    const known = [save.sent, save.over, this.#shown];
    const late = [...(this.#editBase.unanswered ?? []), ...this.#lateSaves].filter(
      ({ sent }) => !known.includes(sent),
    );
    this.#lateSaves = late.slice(0, MAX_UNANSWERED);
    this.#editBase = { base: save.text };
  }
}
