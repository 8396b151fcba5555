// This window's session with a pod: its subscribers, and the terminal size that is sent once all of them are ready.

/** An attempt to subscribe, known by its identity: it is valid while the session holds this very object. */
export interface SubscriptionAttempt {
  readonly subscriptionId: string;
  /** The relay manager knows of it. */
  managerStarted: boolean;
  ready: boolean;
}

export interface ResizeRequest {
  readonly cols: number;
  readonly rows: number;
  /** Sent even when the terminal has that size already. */
  readonly force: boolean;
}

export class RelayPodSession {
  readonly #podKey: string;
  readonly #attempts = new Map<string, SubscriptionAttempt>();
  readonly #dispatch: (podKey: string, request: ResizeRequest) => void;
  #dataReady = false;
  /** Only while there are attempts. */
  #pendingResize: ResizeRequest | undefined;

  constructor(podKey: string, dispatch: (podKey: string, request: ResizeRequest) => void) {
    this.#podKey = podKey;
    this.#dispatch = dispatch;
  }

  get hasAttempts(): boolean {
    return this.#attempts.size > 0;
  }

  get hasStartedAttempts(): boolean {
    return [...this.#attempts.values()].some((attempt) => attempt.managerStarted);
  }

  begin(subscriptionId: string): SubscriptionAttempt {
    if (this.#attempts.has(subscriptionId)) {
      const name = `${this.#podKey}/${subscriptionId}`;
      throw new DOMException(`Relay subscription already exists: ${name}`, 'InvalidStateError');
    }
    const attempt = { subscriptionId, managerStarted: false, ready: false };
    this.#attempts.set(subscriptionId, attempt);
    return attempt;
  }

  /** False once the attempt was cancelled, or something newer took its place. */
  isCurrent(attempt: SubscriptionAttempt): boolean {
    return this.#attempts.get(attempt.subscriptionId) === attempt;
  }

  markReady(attempt: SubscriptionAttempt): void {
    attempt.ready = true;
    this.#flush();
  }

  remove(subscriptionId: string): void {
    if (!this.#attempts.delete(subscriptionId)) return;
    if (!this.hasAttempts) this.#pendingResize = undefined;
    this.#flush();
  }

  setDataReady(ready: boolean): void {
    this.#dataReady = ready;
    this.#flush();
  }

  /** Sends the size once all subscribers are ready. Until then a newer size replaces it, and a forced one stays forced. */
  resize(request: ResizeRequest): void {
    if (!this.hasAttempts) return;
    this.#pendingResize = { ...request, force: request.force || this.#pendingResize?.force === true };
    this.#flush();
  }

  /** Cancels the attempts that are still under way for this pod. */
  clear(): void {
    this.#attempts.clear();
    this.#pendingResize = undefined;
    this.#dataReady = false;
  }

  #flush(): void {
    const pending = this.#pendingResize;
    if (!pending || !this.#dataReady || ![...this.#attempts.values()].every(({ ready }) => ready)) return;
    this.#pendingResize = undefined;
    this.#dispatch(this.#podKey, pending);
  }
}
