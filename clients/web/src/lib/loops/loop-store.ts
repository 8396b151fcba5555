// The organisation's loops, the open one and its runs. The records are in the loop state.

import { getLoopState } from '@corvantile/desktop-adapter/service-registry.ts';
import { logger } from '@corvantile/desktop-adapter/window-logger.ts';
import { ListRunsResponseSchema } from '@corvantile/schema/loop';
import {
  ClearCurrentLoopRequestSchema,
  ClearLoopRunsRequestSchema,
  InsertLoopRunRequestSchema,
  PatchLoopFromActionRequestSchema,
  PatchLoopRunStatusRequestSchema,
  SetCurrentLoopRequestSchema,
} from '@corvantile/schema/loop_state';
import {
  type CachedLoop,
  type CachedLoopRun,
  cacheToProtoLoop,
  cacheToProtoLoopRun,
} from '@corvantile/state/loop/loop-records.ts';
import { decodeMessage, encodeMessage } from '@corvantile/state/messages/encoded.ts';
import { create } from 'zustand';
import { errorMessageOr, isAlreadyGone } from '@/lib/errors/api-error.ts';
import { reconnectRegistry } from '@/lib/realtime/reconnect-registry.ts';
import { latestOnly, whileOrgStays } from '@/lib/requests/latest-only.ts';
import { id64 } from '@/lib/requests/service-call.ts';
import { type FetchFailures, type FetchOptions, shownFetch } from '@/lib/requests/shown-fetch.ts';
import { currentOrgSlug } from '@/lib/session/auth-store.ts';
import { forgetWithOrganization } from '@/lib/workspace/organization-records.ts';
import {
  cancelLoopRun,
  createLoop,
  deleteLoop,
  disableLoop,
  enableLoop,
  getLoopRaw,
  type LoopInput,
  listLoopsRaw,
  listRunsRaw,
  type TriggerLoopResult,
  triggerLoop,
  updateLoop,
} from './loop-client.ts';

export interface RunFilters {
  status?: string;
  limit?: number;
  offset?: number;
}

export interface LoopFilters {
  status?: string;
  query?: string;
}

export type TriggerOutcome = TriggerLoopResult & { failure?: unknown };

export interface LoopState {
  _tick: number;
  /** A list was fetched at least once. */
  fetched: boolean;
  loading: boolean;
  loopLoading: boolean;
  runsLoading: boolean;
  /** Runs of the current loop were fetched at least once. */
  runsFetched: boolean;
  error: string | null;
  /** The number of all runs of the current loop, loaded or not. */
  runsTotalCount: number;
  /** The loop that a screen fetched last, loaded or not. Replies about other loops must not replace it. */
  openSlug: string | null;
  /** The loop that was "not found" when it was fetched last. */
  missingSlug: string | null;
  failures: FetchFailures<'list' | 'loop' | 'runs'>;
  listFilters: LoopFilters;
  /** The filter of the loaded runs. */
  runsStatus: string | undefined;

  /** Without filters, and in the background, it uses those of the last list. */
  fetchLoops(filters?: LoopFilters, options?: FetchOptions): Promise<void>;
  /** Makes the loop the current one. */
  fetchLoop(slug: string, options?: FetchOptions): Promise<void>;
  /**
   * Fetches the open loop again in the background, if there is one, with the runs that may have changed: the newest ones,
   * those under way, and those with the given ids.
   */
  refetchOpen(changedRuns?: ReadonlySet<number>): Promise<void>;
  createLoop(input: LoopInput, draftId?: string): Promise<{ loop: CachedLoop }>;
  /** Updates the loop in the current organisation, even if that changes before `input` resolves. */
  updateLoop(slug: string, input: LoopInput | Promise<LoopInput>): Promise<CachedLoop>;
  deleteLoop(slug: string): Promise<void>;
  enableLoop(slug: string): Promise<void>;
  disableLoop(slug: string): Promise<void>;
  /** Never rejects: the outcome contains the `failure`. */
  triggerLoop(slug: string): Promise<TriggerOutcome>;
  /** A first page updates the loaded runs, and keeps the later pages. */
  fetchRuns(slug: string, filters?: RunFilters, options?: FetchOptions): Promise<void>;
  loadMoreRuns(slug: string): Promise<void>;
  cancelRun(slug: string, runId: number): Promise<void>;
  setCurrentLoop(loop: CachedLoop | null): void;
  clearError(): void;

  // For callers outside this repository:
  getLoopBySlug(slug: string): CachedLoop | undefined;
}

/** Enough to fetch the whole list at once. */
const MAX_LOOPS = 500;
const FALLBACK = 'An error occurred';
const RUN_PAGE_SIZE = 20;
export const FIRST_RUNS: RunFilters = { limit: RUN_PAGE_SIZE, offset: 0 };
/** The largest page of runs. */
const MOST_RUNS = 500;

export function setCurrentLoop(loop: CachedLoop): void {
  getLoopState().set_current_loop(
    encodeMessage(SetCurrentLoopRequestSchema, { loop: cacheToProtoLoop(loop) }),
  );
}

export function clearCurrentLoop(): void {
  getLoopState().clear_current_loop(encodeMessage(ClearCurrentLoopRequestSchema, {}));
}

export function patchLoopFromAction(slug: string, loop: CachedLoop): void {
  const fields = { slug, loop: cacheToProtoLoop(loop) };
  getLoopState().patch_loop_from_action(encodeMessage(PatchLoopFromActionRequestSchema, fields));
}

export function insertLoopRun(run: CachedLoopRun): void {
  getLoopState().insert_loop_run(
    encodeMessage(InsertLoopRunRequestSchema, { run: cacheToProtoLoopRun(run) }),
  );
}

export function patchLoopRunStatus(runId: number, status: string): void {
  const fields = { runId: id64(runId), status };
  getLoopState().patch_loop_run_status(encodeMessage(PatchLoopRunStatusRequestSchema, fields));
}

export function clearLoopRuns(): void {
  getLoopState().clear_loop_runs(encodeMessage(ClearLoopRunsRequestSchema, {}));
}

/** Ended runs can't change any more. */
const isUnderWay = ({ status }: CachedLoopRun) => status === 'pending' || status === 'running';

/** How many runs to fetch again: all down to the last one that may have changed, and a page for new ones. */
function runsToRenew(runs: readonly CachedLoopRun[], changed: ReadonlySet<number>): number {
  const last = runs.findLastIndex((run) => changed.has(run.id) || isUnderWay(run));
  return Math.min(RUN_PAGE_SIZE + last + 1, MOST_RUNS);
}

export const useLoopStore = create<LoopState>()((set, get) => {
  const details = latestOnly();
  const runPages = latestOnly();
  const tick = () => set((state) => ({ _tick: state._tick + 1 }));
  const fetchList = shownFetch(set, { what: 'list', flag: 'loading', fallback: FALLBACK });
  const fetchDetail = shownFetch(set, {
    what: 'loop',
    flag: 'loopLoading',
    fallback: FALLBACK,
    requests: details,
  });
  const fetchPage = shownFetch(set, {
    what: 'runs',
    flag: 'runsLoading',
    fallback: FALLBACK,
    requests: runPages,
  });
  const isOpen = (slug: string) => get().openSlug === slug;

  /** Applies the reply to an action, in the list and on the detail page. */
  const applyAction = (slug: string, loop: CachedLoop) => {
    patchLoopFromAction(slug, loop);
    if (getLoopState().cache.currentLoop?.slug === slug) setCurrentLoop(loop);
    tick();
  };

  return {
    _tick: 0,
    fetched: false,
    loading: false,
    loopLoading: false,
    runsLoading: false,
    runsFetched: false,
    error: null,
    runsTotalCount: 0,
    openSlug: null,
    missingSlug: null,
    failures: {},
    listFilters: {},
    runsStatus: undefined,

    fetchLoops(filters, options) {
      if (!options?.silent) set({ listFilters: filters ?? {} });
      const { status, query } = filters ?? get().listFilters;
      return fetchList(
        options,
        () => listLoopsRaw(currentOrgSlug(), { status, query, limit: MAX_LOOPS }),
        (reply) => {
          getLoopState().apply_fetched_loops(reply);
          set((state) => ({ fetched: true, _tick: state._tick + 1 }));
        },
      );
    },

    fetchLoop(slug, options) {
      if (!options?.silent) set({ openSlug: slug, missingSlug: null });
      if (getLoopState().cache.currentLoop?.slug !== slug && !options?.silent) {
        // Runs of another loop must not be shown while this one is loading.
        runPages.dropAll();
        clearLoopRuns();
        const none = { runsTotalCount: 0, runsLoading: false, runsFetched: false };
        set((state) => ({ ...none, _tick: state._tick + 1 }));
      }
      return fetchDetail(
        options,
        () =>
          getLoopRaw(currentOrgSlug(), slug).catch((error: unknown) => {
            if (isAlreadyGone(error) && isOpen(slug)) {
              getLoopState().remove_loop(slug);
              set((state) => ({ missingSlug: slug, _tick: state._tick + 1 }));
            }
            throw error;
          }),
        (reply) => {
          getLoopState().apply_fetched_current_loop(reply);
          set((state) => ({ missingSlug: null, _tick: state._tick + 1 }));
        },
      );
    },

    async refetchOpen(changedRuns = new Set()) {
      const { openSlug, runsStatus, fetchLoop, fetchRuns } = get();
      if (openSlug === null) return;
      const limit = runsToRenew(getLoopState().cache.runs, changedRuns);
      await Promise.all([
        fetchLoop(openSlug, { silent: true }),
        fetchRuns(openSlug, { limit, offset: 0, status: runsStatus }, { silent: true }),
      ]);
    },

    async createLoop(input, draftId) {
      const loop = await createLoop(currentOrgSlug(), input, draftId);
      void get().fetchLoops(undefined, { silent: true });
      return { loop };
    },

    async updateLoop(slug, input) {
      const wanted = whileOrgStays();
      const org = currentOrgSlug();
      const loop = await updateLoop(org, slug, await input);
      if (wanted()) {
        applyAction(slug, loop);
        void get().fetchLoops(undefined, { silent: true });
      }
      return loop;
    },

    async deleteLoop(slug) {
      const wanted = whileOrgStays();
      await deleteLoop(currentOrgSlug(), slug);
      if (!wanted()) return;
      getLoopState().remove_loop(slug);
      if (isOpen(slug)) get().setCurrentLoop(null);
      else tick();
      void get().fetchLoops(undefined, { silent: true });
    },

    async enableLoop(slug) {
      const wanted = whileOrgStays();
      const loop = await enableLoop(currentOrgSlug(), slug);
      if (wanted()) applyAction(slug, loop);
    },
    async disableLoop(slug) {
      const wanted = whileOrgStays();
      const loop = await disableLoop(currentOrgSlug(), slug);
      if (wanted()) applyAction(slug, loop);
    },

    async triggerLoop(slug) {
      const wanted = whileOrgStays();
      let result: TriggerLoopResult;
      try {
        result = await triggerLoop(currentOrgSlug(), slug);
      } catch (failure) {
        logger.warn('loops', `triggering ${slug} failed: ${errorMessageOr(failure, 'unknown')}`);
        return { failure };
      }
      if (wanted() && isOpen(slug)) {
        if (result.run) insertLoopRun(result.run);
        tick();
        void get().refetchOpen();
      }
      return result;
    },

    fetchRuns(slug, { status, limit, offset = 0 } = {}, options) {
      if (status !== get().runsStatus) {
        clearLoopRuns();
        set((state) => ({ runsStatus: status, _tick: state._tick + 1 }));
      }
      return fetchPage(
        options,
        () => listRunsRaw(currentOrgSlug(), slug, { status, limit, offset }),
        (reply) => {
          if (offset > 0) getLoopState().apply_appended_runs(reply);
          else getLoopState().apply_renewed_runs(reply);
          const { total } = decodeMessage(ListRunsResponseSchema, reply);
          set((state) => ({ runsTotalCount: Number(total), runsFetched: true, _tick: state._tick + 1 }));
        },
      );
    },

    async loadMoreRuns(slug) {
      const { runsLoading, runsStatus, fetchRuns } = get();
      if (runsLoading) return;
      const offset = getLoopState().cache.runs.length;
      await fetchRuns(slug, { limit: RUN_PAGE_SIZE, offset, status: runsStatus });
    },

    async cancelRun(slug, runId) {
      const wanted = whileOrgStays();
      await cancelLoopRun(currentOrgSlug(), slug, runId);
      if (!wanted() || !isOpen(slug)) return;
      patchLoopRunStatus(runId, 'cancelled');
      tick();
      void get().refetchOpen();
    },

    setCurrentLoop(loop) {
      details.dropAll();
      if (loop) setCurrentLoop(loop);
      else clearCurrentLoop();
      set((state) => ({ openSlug: loop?.slug ?? null, loopLoading: false, _tick: state._tick + 1 }));
    },

    getLoopBySlug: (slug) => getLoopState().cache.loop(slug),
    clearError: () => set({ error: null }),
  };
});

/** In the order of the service's list. */
export function useLoops(): readonly CachedLoop[] {
  return useLoopStore(() => getLoopState().cache.loops);
}

export function useLoopRuns(): readonly CachedLoopRun[] {
  return useLoopStore(() => getLoopState().cache.runs);
}

export function useCurrentLoop(): CachedLoop | null {
  return useLoopStore(() => getLoopState().cache.currentLoop);
}

forgetWithOrganization(useLoopStore, () => getLoopState().cache.clear());

reconnectRegistry.register({
  name: 'loop:list',
  priority: 'low',
  fn: () => {
    const { fetchLoops, refetchOpen } = useLoopStore.getState();
    void fetchLoops(undefined, { silent: true });
    void refetchOpen(new Set(getLoopState().cache.runs.map(({ id }) => id)));
  },
});
