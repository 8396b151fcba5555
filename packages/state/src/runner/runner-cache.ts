// The organisation's runners, those available for new pods, and the one whose detail is open.
import { toBinary } from '@bufbuild/protobuf';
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
import { dataOf, type EventOf, isEventOf, type RealtimeEvent } from '../events/realtime-event.ts';
import { decodeMessage, type EncodedMessage, encodeMessage, NO_BYTES } from '../messages/encoded.ts';
import type { CacheHolder } from '../records/cache-holder.ts';
import { ChangeTimes } from '../records/change-times.ts';
import { RecentReplies } from '../records/recent-replies.ts';
import { RecordList } from '../records/record-list.ts';
import { keepIfSame } from '../records/same-record.ts';
import { type CachedRunner, runnerToCache, runnerToProtoRunner } from './runner-records.ts';

/** The status that follows from an event's type. */
const STATUS_OF: Readonly<Record<EventOf<'runner'>['type'], string | undefined>> = {
  'runner:online': 'online',
  'runner:offline': 'offline',
  'runner:updated': undefined,
};

/** Whether new pods can go there. */
function isAvailable(runner: CachedRunner): boolean {
  return runner.status === 'online' && runner.is_enabled && runner.current_pods < runner.max_concurrent_pods;
}

export class RunnerCache {
  readonly #holder: CacheHolder;
  readonly #runners = new RecordList<CachedRunner, number>((runner) => runner.id);
  readonly #available = new RecordList<CachedRunner, number>((runner) => runner.id);
  readonly #changeTimes = new ChangeTimes<number>();
  readonly #replies = new RecentReplies<'lists'>();
  #current: CachedRunner | null = null;
  /** The newest release of the runner program, from the last list; empty before the first. */
  latestVersion = '';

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

  /** With an id that runner alone, where it is on the list; the same below. */
  runnersBytes(id?: number): Uint8Array {
    return encodeMessage(ReplaceCachedRunnersRequestSchema, {
      runners: this.#runners.pick(id).map(runnerToProtoRunner),
    });
  }

  availableRunnersBytes(id?: number): Uint8Array {
    return encodeMessage(ReplaceAvailableRunnersRequestSchema, {
      runners: this.#available.pick(id).map(runnerToProtoRunner),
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

  // `askedAt`: when a reply was asked for. Events since then are newer.

  /** The core keeps the runners beyond a partial page; a complete list replaces everywhere. */
  applyFetched(reply: EncodedMessage, askedAt?: number): void {
    this.#replies.note('lists');
    const { items, total, latestRunnerVersion } = decodeMessage(ListRunnersResponseSchema, reply);
    this.latestVersion = latestRunnerVersion;
    this.#takeReply(askedAt, () => {
      if (this.#holder === 'core' && Number(total) > items.length) {
        for (const runner of items) this.#runners.upsert(runnerToCache(runner), 'last');
      } else {
        this.#runners.replaceAll(items.map(runnerToCache));
      }
    });
  }

  applyFetchedAvailable(reply: EncodedMessage, askedAt?: number): void {
    this.#replies.note('lists');
    const { items } = decodeMessage(ListAvailableRunnersResponseSchema, reply);
    this.#takeReply(askedAt, () => this.#available.replaceAll(items.map(runnerToCache)));
  }

  /** The lists show the fetched runner as it is now, too; the core lists it, so that its events find it. */
  applyFetchedCurrent(reply: EncodedMessage, askedAt?: number): void {
    const { runner } = decodeMessage(GetRunnerResponseSchema, reply);
    this.#takeReply(askedAt, () => {
      this.#setCurrent(runner);
      if (!this.#current) return;
      if (this.#holder === 'core' || this.#runners.has(this.#current.id)) this.#learn(this.#current);
    });
    if (runner && askedAt) this.#changeTimes.note(Number(runner.id), askedAt);
  }

  setCurrent(request: EncodedMessage): void {
    this.#setCurrent(decodeMessage(SetCurrentRunnerRequestSchema, request).runner);
  }

  patch(request: EncodedMessage): void {
    const { runner } = decodeMessage(PatchCachedRunnerRequestSchema, request);
    if (!runner) return;
    this.#learn(runnerToCache(runner));
    this.#changeTimes.note(Number(runner.id));
  }

  remove(request: EncodedMessage): void {
    const id = Number(decodeMessage(RemoveCachedRunnerRequestSchema, request).runnerId);
    this.#forget(id);
    this.#changeTimes.noteRemoval(id);
  }

  /** Takes in a realtime event, in the core: the lists follow it without a request. */
  applyEvent(event: RealtimeEvent): void {
    if (!isEventOf(event, 'runner')) return;
    const { runnerId, status, runner } = dataOf(event);
    const known = this.#known(Number(runnerId));
    const told = status || STATUS_OF[event.type];
    const record = runner ? runnerToCache(runner) : known && { ...known, ...(told && { status: told }) };
    if (!record) return;
    this.#learn(record);
    this.#changeTimes.note(record.id);
  }

  /**
   * The core's two lists, or `isPart` of them, and the runner that some window opened last. This window's open runner
   * stays open, as the core knows it now. Bytes that don't decode throw, and what came before them is kept.
   */
  applySnapshot(
    runners: EncodedMessage,
    available: EncodedMessage,
    current: EncodedMessage,
    isPart = false,
  ): void {
    const before = new Set(this.runners);
    const isPartial = isPart || this.#replies.includes('lists');
    const all = decodeMessage(ReplaceCachedRunnersRequestSchema, runners).runners.map(runnerToCache);
    if (isPartial) for (const runner of all) this.#learn(runner);
    else this.#runners.replaceAll(all);
    for (const runner of this.runners) if (!before.has(runner)) this.#changeTimes.note(runner.id);
    const free = decodeMessage(ReplaceAvailableRunnersRequestSchema, available).runners.map(runnerToCache);
    if (isPartial) for (const runner of free) this.#available.upsert(runner, 'last');
    else this.#available.replaceAll(free);
    const { runner } = decodeMessage(SetCurrentRunnerRequestSchema, current);
    const open = this.#current;
    if (!open) return;
    const told = runner && Number(runner.id) === open.id ? runnerToCache(runner) : undefined;
    this.#current = keepIfSame(open, this.#runners.find(open.id) ?? told ?? open);
  }

  clear(): void {
    this.#runners.clear();
    this.#available.clear();
    this.#current = null;
  }

  #known(id: number): CachedRunner | undefined {
    return this.#runners.find(id) ?? (this.#current?.id === id ? this.#current : undefined);
  }

  /** Shows a runner's newest record wherever the runner is. */
  #learn(runner: CachedRunner): void {
    this.#runners.upsert(runner, 'last');
    if (isAvailable(runner)) this.#available.upsert(runner, 'last');
    else this.#available.remove(runner.id);
    if (this.#current?.id === runner.id) this.#current = keepIfSame(this.#current, runner);
  }

  #forget(id: number): void {
    this.#runners.remove(id);
    this.#available.remove(id);
  }

  #takeReply(askedAt: number | undefined, take: () => void): void {
    this.#changeTimes.takeReply(askedAt, take, {
      find: (id) => this.#known(id),
      keep: (known) => this.#learn(known),
      remove: (id) => this.#forget(id),
    });
  }

  #setCurrent(runner: Runner | undefined): void {
    this.#current = keepIfSame(this.#current, runner ? runnerToCache(runner) : null);
  }
}
