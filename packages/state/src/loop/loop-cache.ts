// The organisation's loops, the loop whose detail is open, and that loop's runs.
import { ListLoopsResponseSchema, ListRunsResponseSchema, LoopSchema } from '@corvantile/schema/loop';
import {
  ClearCurrentLoopRequestSchema,
  ClearLoopRunsRequestSchema,
  InsertLoopRunRequestSchema,
  PatchLoopFromActionRequestSchema,
  PatchLoopRunStatusRequestSchema,
  ReplaceCachedLoopsRequestSchema,
  ReplaceCachedRunsRequestSchema,
  SetCurrentLoopRequestSchema,
} from '@corvantile/schema/loop_state';
import { decodeMessage, type EncodedMessage, encodeMessage, NO_BYTES } from '../messages/encoded.ts';
import { ChangeTimes } from '../records/change-times.ts';
import { RecordList } from '../records/record-list.ts';
import { keepIfSame } from '../records/same-record.ts';
import {
  type CachedLoop,
  type CachedLoopRun,
  cacheToProtoLoop,
  cacheToProtoLoopRun,
  loopRunToCache,
  loopToCache,
} from './loop-records.ts';

export class LoopCache {
  readonly #loops = new RecordList<CachedLoop, string>((loop) => loop.slug);
  readonly #runs = new RecordList<CachedLoopRun, number>((run) => run.id);
  readonly #heardLoops = new ChangeTimes<string>();
  readonly #heardRuns = new ChangeTimes<number>();
  #current: CachedLoop | null = null;

  /** The same array until something changes. */
  get loops(): readonly CachedLoop[] {
    return this.#loops.items;
  }

  /** Newest first, each once. */
  get runs(): readonly CachedLoopRun[] {
    return this.#runs.items;
  }

  get currentLoop(): CachedLoop | null {
    return this.#current;
  }

  loop(slug: string): CachedLoop | undefined {
    return this.#loops.find(slug);
  }

  loopsJson(): string {
    return JSON.stringify(this.loops);
  }

  runsJson(): string {
    return JSON.stringify(this.runs);
  }

  currentLoopJson(): string | null {
    return this.#current && JSON.stringify(this.#current);
  }

  getLoopBySlugJson(slug: string): string | null {
    const loop = this.loop(slug);
    return loop ? JSON.stringify(loop) : null;
  }

  loopsBytes(): Uint8Array {
    return encodeMessage(ReplaceCachedLoopsRequestSchema, { loops: this.loops.map(cacheToProtoLoop) });
  }

  runsBytes(): Uint8Array {
    return encodeMessage(ReplaceCachedRunsRequestSchema, { runs: this.runs.map(cacheToProtoLoopRun) });
  }

  currentLoopBytes(): Uint8Array {
    if (!this.#current) return NO_BYTES;
    return encodeMessage(SetCurrentLoopRequestSchema, { loop: cacheToProtoLoop(this.#current) });
  }

  // `askedAt`: when a reply was asked for. Changes to a loop or a run since then are newer.

  applyFetchedLoops(reply: EncodedMessage, askedAt?: number): void {
    const { items } = decodeMessage(ListLoopsResponseSchema, reply);
    this.#takeLoops(askedAt, () => this.#loops.replaceAll(items.map(loopToCache)));
  }

  /** The list shows the fetched loop as it is now, too. */
  applyFetchedCurrentLoop(reply: EncodedMessage, askedAt?: number): void {
    const loop = loopToCache(decodeMessage(LoopSchema, reply));
    this.#takeLoops(askedAt, () => {
      this.#current = keepIfSame(this.#current, loop);
      this.#loops.update(loop.slug, () => loop);
    });
  }

  applyFetchedRuns(reply: EncodedMessage, askedAt?: number): void {
    const { items } = decodeMessage(ListRunsResponseSchema, reply);
    this.#takeRuns(askedAt, () => this.#runs.replaceAll(items.map(loopRunToCache)));
  }

  /**
   * The newest runs once more. Older ones that are loaded stay, unless the page doesn't reach them: then those in
   * between are missing, and the older ones are dropped until further pages bring them.
   */
  applyRenewedRuns(reply: EncodedMessage, askedAt?: number): void {
    const { items, total } = decodeMessage(ListRunsResponseSchema, reply);
    const page = items.map(loopRunToCache);
    const ids = new Set(page.map(({ id }) => id));
    const reached = this.runs.findLastIndex(({ id }) => ids.has(id));
    const older = reached < 0 ? [] : this.runs.slice(reached + 1);
    const count = Math.max(Number(total), page.length);
    this.#takeRuns(askedAt, () => this.#runs.replaceAll([...page, ...older].slice(0, count)));
  }

  /** A further page. Runs that moved onto it since the last one stand where they are. */
  applyAppendedRuns(reply: EncodedMessage, askedAt?: number): void {
    const { items } = decodeMessage(ListRunsResponseSchema, reply);
    this.#takeRuns(askedAt, () => {
      for (const run of items) this.#runs.upsert(loopRunToCache(run), 'last');
    });
  }

  setCurrentLoop(request: EncodedMessage): void {
    const { loop } = decodeMessage(SetCurrentLoopRequestSchema, request);
    this.#current = keepIfSame(this.#current, loop ? loopToCache(loop) : null);
  }

  clearCurrentLoop(request: EncodedMessage): void {
    decodeMessage(ClearCurrentLoopRequestSchema, request);
    this.#current = null;
  }

  patchLoopFromAction(request: EncodedMessage): void {
    const { slug, loop } = decodeMessage(PatchLoopFromActionRequestSchema, request);
    if (!loop) return;
    this.#loops.update(slug, (old) => ({ ...old, ...loopToCache(loop) }));
    this.#heardLoops.note(slug);
  }

  removeLoop(slug: string): void {
    this.#loops.remove(slug);
    this.#heardLoops.noteRemoval(slug);
  }

  /** A new run, the newest. */
  insertLoopRun(request: EncodedMessage): void {
    const { run } = decodeMessage(InsertLoopRunRequestSchema, request);
    if (!run) return;
    this.#runs.upsert(loopRunToCache(run), 'first');
    this.#heardRuns.note(Number(run.id));
  }

  patchLoopRunStatus(request: EncodedMessage): void {
    const { runId, status } = decodeMessage(PatchLoopRunStatusRequestSchema, request);
    if (this.#runs.update(Number(runId), (run) => ({ ...run, status }))) this.#heardRuns.note(Number(runId));
  }

  clearLoopRuns(request: EncodedMessage): void {
    decodeMessage(ClearLoopRunsRequestSchema, request);
    this.#runs.clear();
  }

  clear(): void {
    this.#loops.clear();
    this.#runs.clear();
    this.#current = null;
  }

  #takeLoops(askedAt: number | undefined, take: () => void): void {
    this.#heardLoops.takeReply(askedAt, take, {
      find: (slug) => this.loop(slug),
      keep: (known, slug) => {
        this.#loops.upsert(known, 'last');
        if (this.#current?.slug === slug) this.#current = keepIfSame(this.#current, known);
      },
      remove: (slug) => this.#loops.remove(slug),
    });
  }

  #takeRuns(askedAt: number | undefined, take: () => void): void {
    this.#heardRuns.takeReply(askedAt, take, {
      find: (id) => this.#runs.find(id),
      keep: (known, id) => {
        // One that the reply doesn't hold was started after it, or belongs to an older page.
        const isNewest = id > (this.runs[0]?.id ?? 0);
        if (isNewest || this.#runs.has(id)) this.#runs.upsert(known, 'first');
      },
    });
  }
}
