// A text that several people write: what this person's own began with, what the service holds, and what became of the last
// save. From that follows what has to be sent, so that nobody's words are lost.

export interface TextMerging {
  /** Joins what is written here and what others have saved since; without it the last one to save replaces the text. */
  merge?: (base: string, mine: string, theirs: string) => string;
  /**
   * Whether `theirs` has nothing of what `mine` added to `base`. Two people may save in the same moment, and then the
   * service holds only what came last: the other text is merged and saved once more. `atOnce` says that `theirs` came so
   * soon that nobody can have read `mine` before.
   */
  isOverwritten?: (base: string, mine: string, theirs: string, atOnce: boolean) => boolean;
  /** Whether `theirs` has all that `mine` added to `base`: others went on with it, though the answer to its save was lost. */
  hasArrived?: (base: string, mine: string, theirs: string) => boolean;
  /** Whether two texts say the same, however they are stored. */
  isSame?: (one: string, other: string) => boolean;
}

/** A save that has no answer, or failed. If the service holds what was sent, the own text goes on from `base`. */
export interface UnansweredSave {
  sent: string;
  base: string;
  /** What the service held before. Earlier versions kept none. */
  over?: string;
}

/** What is kept of an own text that the service didn't take. */
export interface BegunText {
  /** What it began with. */
  base: string;
  /** The newest first. */
  unanswered?: readonly UnansweredSave[] | undefined;
}

export interface TextSave {
  text: string;
  base: string;
  /** `text`, merged with what others had saved. */
  sent: string;
  /** What the service held before. */
  over: string;
}

/** Nobody takes longer between reading a text and saving over it. What is missing later was deleted. */
const OVERWRITTEN_WITHIN_MS = 10_000;
/** Nobody is faster at reading a text and deleting or mending it. */
const CHANGED_AFTER_MS = 2000;
/** So many may be on their way when a line breaks. */
const MOST_UNANSWERED = 3;
/** A paragraph is written with fewer pauses. */
const MOST_FORMER = 30;

export class TextVersions {
  readonly #merging: TextMerging;
  #begun: BegunText;
  /** What the service was last seen to hold. */
  #stored: string;
  /** Since when. */
  #seenAt = 0;
  /** What the screen was last drawn with, which may be older. */
  #drawn: string;
  #last: (TextSave & { drawn: string; at: number }) | undefined;
  /** What the service held before each of the last saves. */
  #former: readonly string[] = [];
  /** Saves that never had an answer, while a later one has: they may still reach the service, and overwrite that. */
  #late: readonly UnansweredSave[] = [];

  constructor(merging: TextMerging, stored: string) {
    this.#merging = merging;
    this.#stored = stored;
    this.#drawn = stored;
    this.#begun = { base: stored };
  }

  get begun(): BegunText {
    return this.#begun;
  }

  get stored(): string {
    return this.#stored;
  }

  /** Goes on with a text that another window, or an earlier one, could not save. */
  resume(begun: BegunText): void {
    this.#begun = begun;
  }

  /** Joins the own text with what another window could not save. Some of that may have reached the service all the same. */
  join(own: string, left: BegunText & { text: string }): string {
    const { merge } = this.#merging;
    if (!merge) return own;
    const theirs = left.unanswered ?? [];
    const { base, unanswered = [] } = this.#begun;
    const mine = unanswered.map((save) => {
      const before = this.#arrivedIn(save.over, theirs);
      return before ? { ...save, base: merge(left.base, before.base, save.base) } : save;
    });
    const joined = theirs.map((save) => ({ ...save, base: merge(left.base, save.base, base) }));
    this.#begun = { base, unanswered: [...mine, ...joined].slice(0, MOST_UNANSWERED) };
    const arrived = this.#arrivedIn(this.#stored, theirs);
    return merge((arrived ?? left).base, left.text, own);
  }

  draw(stored: string): void {
    this.#see(stored);
    this.#drawn = stored;
  }

  #see(stored: string): void {
    if (stored === this.#stored) return;
    this.#stored = stored;
    this.#seenAt = Date.now();
  }

  /** For when nothing waits to be saved: the next text begins with what is drawn. Gives what has to be saved once more. */
  settle(): string | undefined {
    const stored = this.#drawn;
    if (this.#late.some(({ sent }) => sent === stored)) return this.#last?.text;
    // The screen may hear of the save a moment after it.
    const isNews = stored !== this.#last?.over && stored !== this.#last?.drawn;
    const lost = isNews ? this.#overwrittenBy(stored) : undefined;
    this.#begun = { ...this.#begun, base: lost?.base ?? stored };
    return lost?.text;
  }

  /** `newest` is what the service holds at this moment, if anybody knows. */
  beginSave(text: string, newest = this.#stored): TextSave {
    this.#see(newest);
    const { unanswered = [] } = this.#begun;
    const arrived = this.#late.find(({ sent }) => sent === newest) ?? this.#arrivedIn(newest, unanswered);
    const { base } = arrived ?? this.#overwrittenBy(newest) ?? this.#begun;
    const { merge } = this.#merging;
    const sent = merge && newest !== base ? merge(base, text, newest) : text;
    const save = { sent, base: text, over: newest };
    this.#begun = { base, unanswered: [save, ...unanswered].slice(0, MOST_UNANSWERED) };
    return { text, base, sent, over: newest };
  }

  /** The last of these saves that the service has got, to judge by what it holds. */
  #arrivedIn(held: string | undefined, saves: readonly UnansweredSave[]): UnansweredSave | undefined {
    if (held === undefined) return undefined;
    return (
      saves.find(({ sent }) => sent === held) ??
      saves.find(({ sent, over }) => over !== undefined && this.#merging.hasArrived?.(over, sent, held))
    );
  }

  endSave(save: TextSave): void {
    this.#last = { ...save, drawn: this.#drawn, at: Date.now() };
    this.#former = [save.over, ...this.#former].slice(0, MOST_FORMER);
    this.#stored = save.sent;
    const seen = [save.sent, save.over, this.#drawn];
    const late = [...(this.#begun.unanswered ?? []), ...this.#late].filter(
      ({ sent }) => !seen.includes(sent),
    );
    this.#late = late.slice(0, MOST_UNANSWERED);
    this.#begun = { base: save.text };
  }

  /** What was saved last, if the service holds a text whose writer had not seen it. */
  #overwrittenBy(theirs: string): TextSave | undefined {
    const last = this.#last;
    if (!last || last.sent === theirs) return undefined;
    const age = Date.now() - last.at;
    const isAtOnce = this.#seenAt - last.at < CHANGED_AFTER_MS;
    if (age > OVERWRITTEN_WITHIN_MS || !this.#merging.isOverwritten?.(last.over, last.sent, theirs, isAtOnce))
      return undefined;
    return age > CHANGED_AFTER_MS && this.#isFormer(theirs) ? undefined : last;
  }

  /** Whoever has not seen the last save has written something else. Only a deletion brings a former text back. */
  #isFormer(theirs: string): boolean {
    const { isSame = Object.is } = this.#merging;
    return this.#former.some((former) => isSame(former, theirs));
  }
}
