// Saves what a person writes, a moment after the last change. What the service has not accepted stays here.

export interface TextSaverOptions {
  /** How long nothing must be typed before the text is sent. */
  delayMs: number;
  save: (text: string) => Promise<unknown>;
  /** Typing has paused, also while an earlier text is still on its way. */
  onPause?: () => void;
  /** The text has been saved, or could not be, or is tried again. */
  onOutcome?: () => void;
}

/** One save runs at a time; of what was written meanwhile only the last text follows. */
export class TextSaver {
  readonly #options: TextSaverOptions;
  #unsaved: string | undefined;
  #timer: ReturnType<typeof setTimeout> | undefined;
  /** On its way to the service. */
  #sent: string | undefined;
  #failure: unknown;

  constructor(options: TextSaverOptions) {
    this.#options = options;
  }

  /** The last text as long as the service has not accepted it. */
  get unsaved(): string | undefined {
    return this.#unsaved;
  }

  /** Why the text could not be saved. The next change or `flush` tries again. */
  get failure(): unknown {
    return this.#failure;
  }

  write(text: string): void {
    this.#unsaved = text;
    clearTimeout(this.#timer);
    this.#timer = setTimeout(() => this.flush(), this.#options.delayMs);
  }

  /** Sends at once what waits. */
  flush(): void {
    clearTimeout(this.#timer);
    this.#timer = undefined;
    if (this.#unsaved === undefined) return;
    this.#options.onPause?.();
    if (this.#sent === undefined) void this.#send(this.#unsaved);
  }

  /** For a page that goes away, and can't wait for what becomes of the text before the last one. */
  flushLast(): void {
    if (this.#unsaved !== undefined && this.#unsaved !== this.#sent) void this.#send(this.#unsaved);
  }

  /** The text is not wanted any more, as after its record was deleted. */
  discard(): void {
    clearTimeout(this.#timer);
    this.#timer = undefined;
    this.#unsaved = undefined;
    this.#failure = undefined;
  }

  async #send(text: string): Promise<void> {
    this.#sent = text;
    if (this.#failure !== undefined) this.#settle(undefined);
    try {
      await this.#options.save(text);
      if (this.#unsaved === text) this.#unsaved = undefined;
      this.#sent = undefined;
      this.#settle(undefined);
      if (this.#timer === undefined) this.flush();
    } catch (error) {
      this.#sent = undefined;
      this.#settle(this.#unsaved === undefined ? undefined : (error ?? new Error('not saved')));
    }
  }

  #settle(failure: unknown): void {
    this.#failure = failure;
    this.#options.onOutcome?.();
  }
}
