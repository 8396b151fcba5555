// Saves a text a moment after the last change, and keeps what the service has not accepted.

export interface DebouncedSaveOptions {
  /** How long the user has to pause before the text is saved. */
  delayMs: number;
  save: (text: string) => Promise<unknown>;
  /** The user has paused, perhaps while an earlier text is still being saved. */
  onPause?: () => void;
  /** The text was saved, or could not be, or another attempt begins. */
  onOutcome?: () => void;
}

/** One save runs at a time. Of the changes made meanwhile only the last text is saved after it. */
export class DebouncedSave {
  readonly #options: DebouncedSaveOptions;
  #unsaved: string | undefined;
  #timer: ReturnType<typeof setTimeout> | undefined;
  /** The text of the running save. */
  #sent: string | undefined;
  /** Whether to save again when the running save has ended. */
  #isWaiting = false;
  #failure: unknown;

  constructor(options: DebouncedSaveOptions) {
    this.#options = options;
  }

  /** The last text until the service has accepted it. */
  get unsaved(): string | undefined {
    return this.#unsaved;
  }

  /** Why the text could not be saved. The next change or `flush` retries. */
  get failure(): unknown {
    return this.#failure;
  }

  write(text: string): void {
    this.#unsaved = text;
    clearTimeout(this.#timer);
    this.#timer = setTimeout(() => this.flush(), this.#options.delayMs);
  }

  /** Saves the text without waiting for the pause. */
  flush(): void {
    clearTimeout(this.#timer);
    this.#timer = undefined;
    if (this.#unsaved === undefined) return;
    this.#options.onPause?.();
    if (this.#sent === undefined) void this.#send(this.#unsaved);
    else this.#isWaiting = true;
  }

  /** For a closing window, which can't wait until the running save has ended. */
  flushLast(): void {
    if (this.#unsaved !== undefined && this.#unsaved !== this.#sent) void this.#send(this.#unsaved);
  }

  /** Drops the text, for example after its record was deleted. */
  discard(): void {
    clearTimeout(this.#timer);
    this.#timer = undefined;
    this.#unsaved = undefined;
    this.#failure = undefined;
  }

  async #send(text: string): Promise<void> {
    this.#sent = text;
    this.#isWaiting = false;
    if (this.#failure !== undefined) this.#settle(undefined);
    try {
      await this.#options.save(text);
      if (this.#unsaved === text) this.#unsaved = undefined;
      this.#sent = undefined;
      this.#settle(undefined);
    } catch (error) {
      this.#sent = undefined;
      this.#settle(this.#unsaved === undefined ? undefined : (error ?? new Error('not saved')));
    }
    if (this.#isWaiting) this.flush();
  }

  #settle(failure: unknown): void {
    this.#failure = failure;
    this.#options.onOutcome?.();
  }
}
