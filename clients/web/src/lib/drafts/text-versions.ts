// The versions of a text that several people edit: what the user's edit is based on, what the service has, and what became of
// the last saves. They tell what to save next, so that no text of any user is lost.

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

export interface TextSave {
  text: string;
  base: string;
  /** `text`, merged with what others had saved. */
  sent: string;
  /** What the service had before. */
  over: string;
}

/** A colleague may save over a text that they haven't seen for as long as this. What is missing later was deleted. */
const OVERWRITTEN_WITHIN_MS = 10_000;
/** Reading a new text and correcting it takes at least as long as this. */
const CORRECTED_AFTER_MS = 2000;
/** So many saves may be running when a connection breaks. */
const MAX_UNANSWERED = 3;
/** More saves than a user makes while writing one paragraph. */
const MAX_PREVIOUS = 30;

export class TextVersions {
  readonly #merging: TextMerging;
  #editBase: EditBase;
  /** The newest text of the service that is known. */
  #stored: string;
  /** When it became known. */
  #storedAt = 0;
  /** The text of the service that the screen shows, which may be older. */
  #shown: string;
  #lastSave: (TextSave & { shown: string; at: number }) | undefined;
  /** What the service had before each of the last saves. */
  #previous: readonly string[] = [];
  /** Saves that never got a reply, while a later one did. They may still reach the service, and overwrite the later one. */
  #lateSaves: readonly UnansweredSave[] = [];

  constructor(merging: TextMerging, stored: string) {
    this.#merging = merging;
    this.#stored = stored;
    this.#shown = stored;
    this.#editBase = { base: stored };
  }

  get editBase(): EditBase {
    return this.#editBase;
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
    if (this.#lateSaves.some(({ sent }) => sent === stored)) return this.#lastSave?.text;
    // Right after a save the screen still shows an older text.
    const isNew = stored !== this.#lastSave?.over && stored !== this.#lastSave?.shown;
    const overwritten = isNew ? this.#overwrittenBy(stored) : undefined;
    this.#editBase = { ...this.#editBase, base: overwritten?.base ?? stored };
    return overwritten?.text;
  }

  /** `newest` is what the service has now, if it could be asked. */
  beginSave(text: string, newest = this.#stored): TextSave {
    this.#update(newest);
    const { unanswered = [] } = this.#editBase;
    const arrived =
      this.#lateSaves.find(({ sent }) => sent === newest) ?? this.#findArrived(newest, unanswered);
    const { base } = arrived ?? this.#overwrittenBy(newest) ?? this.#editBase;
    const { merge } = this.#merging;
    const sent = merge && newest !== base ? merge(base, text, newest) : text;
    const save = { sent, base: text, over: newest };
    this.#editBase = { base, unanswered: [save, ...unanswered].slice(0, MAX_UNANSWERED) };
    return { text, base, sent, over: newest };
  }

  /** The newest of these saves that has reached the service, judging by what the service has. */
  #findArrived(stored: string | undefined, saves: readonly UnansweredSave[]): UnansweredSave | undefined {
    if (stored === undefined) return undefined;
    return (
      saves.find(({ sent }) => sent === stored) ??
      saves.find(({ sent, over }) => over !== undefined && this.#merging.hasArrived?.(over, sent, stored))
    );
  }

  /** The save has succeeded. */
  endSave(save: TextSave): void {
    this.#lastSave = { ...save, shown: this.#shown, at: Date.now() };
    this.#previous = [save.over, ...this.#previous].slice(0, MAX_PREVIOUS);
    this.#stored = save.sent;
    const known = [save.sent, save.over, this.#shown];
    const late = [...(this.#editBase.unanswered ?? []), ...this.#lateSaves].filter(
      ({ sent }) => !known.includes(sent),
    );
    this.#lateSaves = late.slice(0, MAX_UNANSWERED);
    this.#editBase = { base: save.text };
  }

  /** The last save, if the author of `theirs` had not seen it. */
  #overwrittenBy(theirs: string): TextSave | undefined {
    const last = this.#lastSave;
    if (!last || last.sent === theirs) return undefined;
    const age = Date.now() - last.at;
    const isAtOnce = this.#storedAt - last.at < CORRECTED_AFTER_MS;
    if (age > OVERWRITTEN_WITHIN_MS || !this.#merging.isOverwritten?.(last.over, last.sent, theirs, isAtOnce))
      return undefined;
    return age > CORRECTED_AFTER_MS && this.#isPrevious(theirs) ? undefined : last;
  }

  /**
   * Whether the text is one that the service had before. Then a colleague has deleted the user's text: one who had not seen
   * the last save would have added a text of their own.
   */
  #isPrevious(theirs: string): boolean {
    const { isSame = Object.is } = this.#merging;
    return this.#previous.some((previous) => isSame(previous, theirs));
  }
}
