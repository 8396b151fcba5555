// Which core subscription feeds which subscriber in which window, and the output on its way there.
//
// A subscriber may start a new attempt before an earlier one has been answered. Its route knows the subscription whose
// output it gets (active) and the one that may take its place (candidate); whatever is neither has been overtaken.

import { ByteQueue } from '@corvantile/host-contract/byte-queue.ts';
import type { RelayOutputPayload } from '@corvantile/host-contract/relay-payloads.ts';

interface Route {
  active?: string;
  candidate?: string;
}

/** One try of a subscriber to get a pod's output. */
export interface RelayAttempt {
  readonly podKey: string;
  readonly windowId: number;
  readonly subId: string;
  /** The window's own name for the attempt, given back with its output. */
  readonly attemptId: string;
  readonly coreSubId: string;
  /** The core subscription of an unanswered earlier attempt, which this one has overtaken. */
  readonly superseded?: string;
}

/** Output of one core subscription on its way to its window. */
interface Outflow {
  readonly attempt: RelayAttempt;
  /** Not sent yet. */
  readonly gathered: ByteQueue;
  /** Something was sent. The first push leaves even when it is empty: the subscriber waits for it. */
  hasBegun: boolean;
  /** Not sent yet of the first output, which is a snapshot of the terminal. */
  snapshotBytes: number;
  /** Sent, but not yet read by the terminal in the window. */
  untakenBytes: number;
  /** Most bytes in flight: as many as the terminal reads within `LONGEST_WAIT_MS`. */
  room: number;
  /** Since when output has been waiting for room in flight. */
  fullSince: number | undefined;
  /** Set while the core is asked to wait. */
  hold?: PromiseWithResolvers<void>;
}

/**
 * Output in flight to a window delays the echo of a key, also in another terminal. A terminal that reads fast gets more
 * at a time, the others little, and the rest waits here, where it delays no other terminal.
 */
const LONGEST_WAIT_MS = 30;
const LEAST_ROOM = 64 * 1024;
const MOST_ROOM = 2 * 1024 * 1024;
/** With this much waiting here as well, the pod has to wait. */
const MOST_GATHERED_BYTES = 512 * 1024;

/** One push. The browser takes several of this size in less time than one that is as large as all of them. */
const PUSH_BYTES = 64 * 1024;

type DeliverOutput = (windowId: number, payload: RelayOutputPayload) => void;

export class RelayOutputSubscriptions {
  readonly #deliver: DeliverOutput;
  /** Pod key, window id, subscription id. No inner map is ever empty. */
  readonly #byPod = new Map<string, Map<number, Map<string, Route>>>();
  /** By core subscription. Only active and candidate ones are here. */
  readonly #outflows = new Map<string, Outflow>();
  #counter = 0;
  #flush: NodeJS.Immediate | undefined;

  constructor(deliver: DeliverOutput) {
    this.#deliver = deliver;
  }

  begin(podKey: string, windowId: number, subId: string, attemptId: string): RelayAttempt {
    const windows = getOrCreate(this.#byPod, podKey, () => new Map<number, Map<string, Route>>());
    const routes = getOrCreate(windows, windowId, () => new Map<string, Route>());
    const route = getOrCreate(routes, subId, (): Route => ({}));
    const coreSubId = `desktop:${windowId}:${++this.#counter}:${subId}`;
    const superseded = route.candidate;
    this.#dropOutput(superseded);
    route.candidate = coreSubId;
    return { podKey, windowId, subId, attemptId, coreSubId, superseded };
  }

  /** Makes the attempt the subscriber's active subscription, unless it has been overtaken. */
  commit(attempt: RelayAttempt): { committed: boolean; replaced?: string } {
    const route = this.#route(attempt);
    if (route?.candidate !== attempt.coreSubId) return { committed: false };
    const replaced = route.active;
    this.#dropOutput(replaced);
    route.active = attempt.coreSubId;
    route.candidate = undefined;
    this.#scheduleFlush();
    return { committed: true, replaced };
  }

  /** Takes a failed attempt back. Gives whether it was still the subscriber's latest. */
  rollback(attempt: RelayAttempt): boolean {
    this.#dropOutput(attempt.coreSubId);
    const route = this.#route(attempt);
    if (route?.candidate !== attempt.coreSubId) return false;
    route.candidate = undefined;
    if (route.active === undefined) this.remove(attempt.podKey, attempt.windowId, attempt.subId);
    return true;
  }

  /** Ends one subscriber's route and gives its core subscriptions; nothing when there is no such route. */
  remove(podKey: string, windowId: number, subId: string): string[] | undefined {
    const windows = this.#byPod.get(podKey);
    const routes = windows?.get(windowId);
    const route = routes?.get(subId);
    if (!windows || !routes || !route) return undefined;
    routes.delete(subId);
    if (routes.size === 0) windows.delete(windowId);
    if (windows.size === 0) this.#byPod.delete(podKey);
    return this.#end([route]);
  }

  /** Ends all routes of a window for a pod; nothing when it has none. */
  removePod(podKey: string, windowId: number): string[] | undefined {
    const windows = this.#byPod.get(podKey);
    const routes = windows?.get(windowId);
    if (!windows || !routes) return undefined;
    windows.delete(windowId);
    if (windows.size === 0) this.#byPod.delete(podKey);
    return this.#end([...routes.values()]);
  }

  podsOf(windowId: number): string[] {
    return [...this.#byPod].filter(([, windows]) => windows.has(windowId)).map(([podKey]) => podKey);
  }

  windowsOf(podKey: string): number[] {
    return [...(this.#byPod.get(podKey)?.keys() ?? [])];
  }

  isFollowed(podKey: string): boolean {
    return this.#byPod.has(podKey);
  }

  /**
   * Takes in output. It leaves once per turn of the event loop, and not before its attempt is committed. A promise
   * means that the terminal is far behind: nothing more should come until it has settled.
   */
  receive(attempt: RelayAttempt, bytes: Uint8Array): Promise<void> | undefined {
    const route = this.#route(attempt);
    const isActive = route?.active === attempt.coreSubId;
    if (!isActive && route?.candidate !== attempt.coreSubId) return undefined;
    const outflow = getOrCreate(this.#outflows, attempt.coreSubId, () => ({
      attempt,
      gathered: new ByteQueue(),
      hasBegun: false,
      snapshotBytes: bytes.length,
      untakenBytes: 0,
      room: LEAST_ROOM,
      fullSince: undefined,
    }));
    outflow.gathered.add(bytes);
    this.#scheduleFlush();
    // A candidate is never held: its subscribing may need what comes next.
    if (!isActive || outflow.gathered.length < MOST_GATHERED_BYTES) return undefined;
    outflow.hold ??= Promise.withResolvers();
    return outflow.hold.promise;
  }

  /** The terminal in the window has read so many bytes of its output. */
  taken(podKey: string, windowId: number, subId: string, attemptId: string, bytes: number): void {
    const coreSubId = this.#byPod.get(podKey)?.get(windowId)?.get(subId)?.active;
    const outflow = coreSubId === undefined ? undefined : this.#outflows.get(coreSubId);
    if (outflow?.attempt.attemptId !== attemptId) return;
    outflow.untakenBytes = Math.max(0, outflow.untakenBytes - bytes);
    if (outflow.fullSince !== undefined) {
      const isFast = performance.now() - outflow.fullSince < LONGEST_WAIT_MS;
      outflow.room = Math.max(LEAST_ROOM, Math.min(MOST_ROOM, isFast ? outflow.room * 2 : outflow.room / 2));
      outflow.fullSince = undefined;
    }
    if (outflow.gathered.length > 0) this.#scheduleFlush();
  }

  dispose(): void {
    clearImmediate(this.#flush);
    this.#byPod.clear();
    for (const coreSubId of [...this.#outflows.keys()]) this.#dropOutput(coreSubId);
  }

  #route({ podKey, windowId, subId }: RelayAttempt): Route | undefined {
    return this.#byPod.get(podKey)?.get(windowId)?.get(subId);
  }

  #end(routes: Route[]): string[] {
    const ids = routes
      .flatMap(({ active, candidate }) => [active, candidate])
      .filter((id) => id !== undefined);
    for (const id of ids) this.#dropOutput(id);
    return ids;
  }

  #scheduleFlush(): void {
    // An immediate runs after the input and output callbacks that are waiting already: a burst becomes one push.
    this.#flush ??= setImmediate(() => {
      this.#flush = undefined;
      this.#sendGathered();
    });
  }

  #sendGathered(): void {
    for (const [coreSubId, outflow] of this.#outflows) {
      const { attempt, gathered } = outflow;
      if (this.#route(attempt)?.active !== coreSubId) continue;
      const { podKey, windowId, subId, attemptId } = attempt;
      while ((gathered.length > 0 && outflow.untakenBytes < outflow.room) || !outflow.hasBegun) {
        const data = gathered.take(PUSH_BYTES);
        outflow.snapshotBytes -= data.length;
        const payload = { podKey, subId, attemptId, data };
        this.#deliver(windowId, outflow.snapshotBytes > 0 ? { ...payload, isBeginning: true } : payload);
        outflow.hasBegun = true;
        outflow.untakenBytes += data.length;
      }
      if (gathered.length > 0) outflow.fullSince ??= performance.now();
      if (gathered.length < MOST_GATHERED_BYTES) release(outflow);
    }
  }

  #dropOutput(coreSubId: string | undefined): void {
    const outflow = coreSubId === undefined ? undefined : this.#outflows.get(coreSubId);
    if (!outflow) return;
    release(outflow);
    this.#outflows.delete(outflow.attempt.coreSubId);
  }
}

function release(outflow: Outflow): void {
  outflow.hold?.resolve();
  outflow.hold = undefined;
}

function getOrCreate<Key, Value>(map: Map<Key, Value>, key: Key, create: () => Value): Value {
  let value = map.get(key);
  if (value === undefined) {
    value = create();
    map.set(key, value);
  }
  return value;
}
