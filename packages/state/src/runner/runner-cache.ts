// The organisation's runners, those available for new pods, and the one whose detail is open.
import { toBinary } from '@bufbuild/protobuf';
import { RunnerEventDataSchema } from '@corvantile/schema/events';
import {
  GetRunnerResponseSchema,
  ListAvailableRunnersResponseSchema,
  ListRunnersResponseSchema,
  type Runner,
  RunnerSchema,
} from '@corvantile/schema/runner_api';
import {
  PatchCachedRunnerRequestSchema,
  RemoveCachedRunnerRequestSchema,
  ReplaceAvailableRunnersRequestSchema,
  ReplaceCachedRunnersRequestSchema,
  SetCurrentRunnerRequestSchema,
} from '@corvantile/schema/runner_state';
import { decodeEventData, type RealtimeEvent } from '../events/realtime-event.ts';
import { decodeMessage, type EncodedMessage, encodeMessage, NO_BYTES } from '../messages/encoded.ts';
import type { CacheHolder } from '../records/cache-holder.ts';
import { RecordList } from '../records/record-list.ts';
import { keepIfSame } from '../records/same-record.ts';
import { type CachedRunner, runnerToCache, runnerToProtoRunner } from './runner-records.ts';

/** The events that runners follow, and the status that each tells by its name alone. */
const EVENTS: ReadonlyMap<string, string | undefined> = new Map([
  ['runner:online', 'online'],
  ['runner:offline', 'offline'],
  ['runner:updated', undefined],
]);

/** Whether new pods can go there. */
function isAvailable(runner: CachedRunner): boolean {
  return runner.status === 'online' && runner.is_enabled && runner.current_pods < runner.max_concurrent_pods;
}

export class RunnerCache {
  readonly #holder: CacheHolder;
  readonly #runners = new RecordList<CachedRunner, number>((runner) => runner.id);
  readonly #available = new RecordList<CachedRunner, number>((runner) => runner.id);
  #current: CachedRunner | null = null;

  constructor(holder: CacheHolder) {
    this.#holder = holder;
  }

  /** The same array until something changes. */
  get runners(): readonly CachedRunner[] {
    return this.#runners.items;
  }

  get availableRunners(): readonly CachedRunner[] {
    return this.#available.items;
  }

  get currentRunner(): CachedRunner | null {
    return this.#current;
  }

  runnersJson(): string {
    return JSON.stringify(this.runners);
  }

  availableRunnersJson(): string {
    return JSON.stringify(this.availableRunners);
  }

  currentRunnerJson(): string | null {
    return this.#current && JSON.stringify(this.#current);
  }

  runnersBytes(): Uint8Array {
    return encodeMessage(ReplaceCachedRunnersRequestSchema, {
      runners: this.runners.map(runnerToProtoRunner),
    });
  }

  availableRunnersBytes(): Uint8Array {
    return encodeMessage(ReplaceAvailableRunnersRequestSchema, {
      runners: this.availableRunners.map(runnerToProtoRunner),
    });
  }

  /** One `Runner`, as windows read it. */
  currentRunnerBytes(): Uint8Array {
    return this.#current ? toBinary(RunnerSchema, runnerToProtoRunner(this.#current)) : NO_BYTES;
  }

  /** A `SetCurrentRunnerRequest`, as the snapshot after a runner event carries it. */
  currentRunnerSnapshot(): Uint8Array {
    return encodeMessage(SetCurrentRunnerRequestSchema, {
      runner: this.#current ? runnerToProtoRunner(this.#current) : undefined,
    });
  }

  /** The core keeps the runners beyond a partial page; a complete list replaces everywhere. */
  applyFetched(reply: EncodedMessage): void {
    const { items, total } = decodeMessage(ListRunnersResponseSchema, reply);
    if (this.#holder === 'core' && Number(total) > items.length) {
      for (const runner of items) this.#runners.upsert(runnerToCache(runner), 'last');
    } else {
      this.#runners.replaceAll(items.map(runnerToCache));
    }
  }

  applyFetchedAvailable(reply: EncodedMessage): void {
    this.#available.replaceAll(
      decodeMessage(ListAvailableRunnersResponseSchema, reply).items.map(runnerToCache),
    );
  }

  applyFetchedCurrent(reply: EncodedMessage): void {
    this.#setCurrent(decodeMessage(GetRunnerResponseSchema, reply).runner);
  }

  setCurrent(request: EncodedMessage): void {
    this.#setCurrent(decodeMessage(SetCurrentRunnerRequestSchema, request).runner);
  }

  patch(request: EncodedMessage): void {
    const { runner } = decodeMessage(PatchCachedRunnerRequestSchema, request);
    if (runner) this.#runners.upsert(runnerToCache(runner), 'last');
  }

  remove(request: EncodedMessage): void {
    this.#runners.remove(Number(decodeMessage(RemoveCachedRunnerRequestSchema, request).runnerId));
  }

  /** Takes in a realtime event, in the core: the lists follow it without a request. */
  applyEvent({ type, data }: RealtimeEvent): void {
    if (!EVENTS.has(type)) return;
    const { runnerId, status, runner } = decodeEventData(RunnerEventDataSchema, data);
    const known = this.#runners.find(Number(runnerId));
    const told = status || EVENTS.get(type);
    const record = runner ? runnerToCache(runner) : known && { ...known, ...(told && { status: told }) };
    if (!record) return;
    this.#runners.upsert(record, 'last');
    if (isAvailable(record)) this.#available.upsert(record, 'last');
    else this.#available.remove(record.id);
    if (this.#current?.id === record.id) this.#current = record;
  }

  /** The core's three lists. Bytes that don't decode throw, and what came before them is kept. */
  applySnapshot(runners: EncodedMessage, available: EncodedMessage, current: EncodedMessage): void {
    this.#runners.replaceAll(
      decodeMessage(ReplaceCachedRunnersRequestSchema, runners).runners.map(runnerToCache),
    );
    this.#available.replaceAll(
      decodeMessage(ReplaceAvailableRunnersRequestSchema, available).runners.map(runnerToCache),
    );
    this.setCurrent(current);
  }

  clear(): void {
    this.#runners.clear();
    this.#available.clear();
    this.#current = null;
  }

  #setCurrent(runner: Runner | undefined): void {
    this.#current = keepIfSame(this.#current, runner ? runnerToCache(runner) : null);
  }
}
