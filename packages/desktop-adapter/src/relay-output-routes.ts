// Hands a pod's terminal output to its subscribers, each byte once and in order. A subscriber may subscribe again
// before an earlier attempt was answered, and output may arrive before the answer to the attempt that asked for it.
import type { RelayOutputPayload } from '@corvantile/host-contract/relay-payloads.ts';

/** A promise means that the subscriber is behind; what it was given counts as taken when the promise has settled. */
export type OutputCallback = (data: Uint8Array) => void | Promise<void>;

/** Called with the number of bytes that an attempt's subscriber has taken since the last call. */
export type OutputTaken = (podKey: string, subId: string, attemptId: string, bytes: number) => void;

/** Smaller amounts are not reported: the host allows several times as much to be in flight. */
const TAKEN_PORTION_BYTES = 16 * 1024;
/** What is taken within this time is reported together. */
const TELL_AFTER_MS = 5;

/** One attempt to subscribe. It collects output until the host has made it the active one. */
export interface OutputCandidate {
  /** The host names it on every output frame of the attempt. */
  readonly attemptId: string;
  /** Later attempts have larger ones. */
  readonly generation: number;
  readonly callback: OutputCallback;
  readonly onTaken: (bytes: number) => void;
  /** Taken, but not reported yet. */
  takenBytes: number;
  buffered: Uint8Array[];
  /** Settles when the whole snapshot is here with which the output begins, or when the attempt is cancelled. */
  readonly outputReached: PromiseWithResolvers<void>;
  readonly cancellation: PromiseWithResolvers<void>;
  cancelled: boolean;
}

/** All attempts of one subscriber to one pod. */
export interface OutputRoute {
  active: OutputCandidate | undefined;
  readonly attempts: Map<string, OutputCandidate>;
}

export interface SubscriptionAttempt {
  readonly podKey: string;
  readonly subId: string;
  readonly attemptId: string;
  readonly route: OutputRoute;
  readonly candidate: OutputCandidate;
}

function outputCandidate(
  attemptId: string,
  generation: number,
  callback: OutputCallback,
  onTaken: (bytes: number) => void,
): OutputCandidate {
  return {
    attemptId,
    generation,
    callback,
    onTaken,
    takenBytes: 0,
    buffered: [],
    outputReached: Promise.withResolvers(),
    cancellation: Promise.withResolvers(),
    cancelled: false,
  };
}

function cancelCandidate(candidate: OutputCandidate): void {
  if (candidate.cancelled) return;
  candidate.cancelled = true;
  candidate.cancellation.resolve();
  candidate.outputReached.resolve();
}

function cancelRoute(route: OutputRoute): void {
  if (route.active) cancelCandidate(route.active);
  for (const candidate of route.attempts.values()) cancelCandidate(candidate);
  route.attempts.clear();
}

function deliver(candidate: OutputCandidate, data: Uint8Array): void {
  const taken = () => {
    const isTold = candidate.takenBytes >= TAKEN_PORTION_BYTES;
    candidate.takenBytes += data.length;
    if (isTold || candidate.takenBytes < TAKEN_PORTION_BYTES) return;
    setTimeout(() => {
      candidate.onTaken(candidate.takenBytes);
      candidate.takenBytes = 0;
    }, TELL_AFTER_MS);
  };
  const caughtUp = candidate.callback(data);
  if (caughtUp) caughtUp.then(taken, taken);
  else taken();
}

/** The first frame counts even when it is empty: it says that the terminal shows nothing yet. */
function recordFrame(
  candidate: OutputCandidate,
  { data, isBeginning }: RelayOutputPayload,
  active: boolean,
): void {
  if (!isBeginning) candidate.outputReached.resolve();
  if (data.length === 0) return;
  if (active) deliver(candidate, data);
  else candidate.buffered.push(data);
}

function promote(route: OutputRoute, candidate: OutputCandidate): void {
  route.attempts.delete(candidate.attemptId);
  for (const [attemptId, other] of [...route.attempts]) {
    if (other.generation > candidate.generation) continue;
    cancelCandidate(other);
    route.attempts.delete(attemptId);
  }
  const previous = route.active;
  route.active = candidate;
  if (previous && previous !== candidate) cancelCandidate(previous);
  const buffered = candidate.buffered;
  candidate.buffered = [];
  for (const data of buffered) deliver(candidate, data);
}

export class DesktopRelayOutputRoutes {
  /** By pod key, then by subscription id. A route is kept while it has an active candidate or an attempt. */
  readonly #byPod = new Map<string, Map<string, OutputRoute>>();
  readonly #onTaken: OutputTaken;
  #generation = 0;

  constructor(onTaken: OutputTaken) {
    this.#onTaken = onTaken;
  }

  begin(podKey: string, subId: string, callback: OutputCallback): SubscriptionAttempt {
    let routes = this.#byPod.get(podKey);
    if (!routes) {
      routes = new Map();
      this.#byPod.set(podKey, routes);
    }
    let route = routes.get(subId);
    if (!route) {
      route = { active: undefined, attempts: new Map() };
      routes.set(subId, route);
    }
    const generation = ++this.#generation;
    const attemptId = `renderer:${generation}`;
    const candidate = outputCandidate(attemptId, generation, callback, (bytes) =>
      this.#onTaken(podKey, subId, attemptId, bytes),
    );
    route.attempts.set(attemptId, candidate);
    return { podKey, subId, attemptId, route, candidate };
  }

  /**
   * Follows an attempt until its output flows. Settles as well when the host discarded it or it was cancelled; raises
   * the host's failure. `onPromote` runs when the attempt has become the active one.
   */
  async complete(
    attempt: SubscriptionAttempt,
    invocation: Promise<unknown>,
    onPromote: () => void,
  ): Promise<void> {
    const { podKey, subId, attemptId, route, candidate } = attempt;
    const discard = () => {
      // Another attempt can have this id only on another route.
      route.attempts.delete(attemptId);
      cancelCandidate(candidate);
      this.#prune(podKey, subId, route);
    };
    let answer: unknown;
    try {
      answer = await Promise.race([invocation, candidate.cancellation.promise.then(() => false)]);
    } catch (failure) {
      const overtaken = candidate.cancelled;
      discard();
      if (overtaken) return;
      throw failure;
    }
    const owned =
      this.#byPod.get(podKey)?.get(subId) === route && route.attempts.get(attemptId) === candidate;
    if (answer === false || !owned) {
      discard();
      return;
    }
    promote(route, candidate);
    onPromote();
    await candidate.outputReached.promise;
  }

  /** Output of attempts that are not known any more is dropped. */
  receive(payload: RelayOutputPayload): void {
    const { podKey, subId, attemptId } = payload;
    const route = this.#byPod.get(podKey)?.get(subId);
    if (!route) return;
    if (route.active?.attemptId === attemptId) {
      recordFrame(route.active, payload, true);
      return;
    }
    const candidate = route.attempts.get(attemptId);
    if (candidate) recordFrame(candidate, payload, false);
  }

  hasPod(podKey: string): boolean {
    return this.#byPod.has(podKey);
  }

  hasActivePod(podKey: string): boolean {
    return [...(this.#byPod.get(podKey)?.values() ?? [])].some((route) => route.active);
  }

  hasRoute(podKey: string, subId: string): boolean {
    return this.#byPod.get(podKey)?.has(subId) ?? false;
  }

  /** Ends the subscriber's route and gives the attempt whose output it was receiving, if any. */
  remove(podKey: string, subId: string): OutputCandidate | undefined {
    const routes = this.#byPod.get(podKey);
    const route = routes?.get(subId);
    if (!routes || !route) return undefined;
    routes.delete(subId);
    if (routes.size === 0) this.#byPod.delete(podKey);
    cancelRoute(route);
    return route.active;
  }

  dropPod(podKey: string): void {
    const routes = this.#byPod.get(podKey);
    this.#byPod.delete(podKey);
    for (const route of routes?.values() ?? []) cancelRoute(route);
  }

  dropAll(): void {
    for (const podKey of [...this.#byPod.keys()]) this.dropPod(podKey);
  }

  #prune(podKey: string, subId: string, route: OutputRoute): void {
    if (route.active || route.attempts.size > 0) return;
    const routes = this.#byPod.get(podKey);
    if (routes?.get(subId) !== route) return;
    routes.delete(subId);
    if (routes.size === 0) this.#byPod.delete(podKey);
  }
}
