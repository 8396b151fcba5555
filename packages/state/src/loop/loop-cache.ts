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
  #current: CachedLoop | null = null;

  /** The same array until something changes. */
  get loops(): readonly CachedLoop[] {
    return this.#loops.items;
  }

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

  applyFetchedLoops(reply: EncodedMessage): void {
    this.#loops.replaceAll(decodeMessage(ListLoopsResponseSchema, reply).items.map(loopToCache));
  }

  applyFetchedCurrentLoop(reply: EncodedMessage): void {
    this.#current = keepIfSame(this.#current, loopToCache(decodeMessage(LoopSchema, reply)));
  }

  applyFetchedRuns(reply: EncodedMessage): void {
    this.#runs.replaceAll(decodeMessage(ListRunsResponseSchema, reply).items.map(loopRunToCache));
  }

  /** Appends the page as it came: a run that moved onto it since the last page stands there twice. */
  applyAppendedRuns(reply: EncodedMessage): void {
    this.#runs.append(decodeMessage(ListRunsResponseSchema, reply).items.map(loopRunToCache));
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
    if (loop) this.#loops.update(slug, (old) => ({ ...old, ...loopToCache(loop) }));
  }

  insertLoopRun(request: EncodedMessage): void {
    const { run } = decodeMessage(InsertLoopRunRequestSchema, request);
    if (run) this.#runs.append([loopRunToCache(run)]);
  }

  patchLoopRunStatus(request: EncodedMessage): void {
    const { runId, status } = decodeMessage(PatchLoopRunStatusRequestSchema, request);
    this.#runs.update(Number(runId), (run) => ({ ...run, status }));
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
}
