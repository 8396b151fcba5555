// The organisation's loops, the one whose detail is open, and its runs. The records lie in the loop state.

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
import { errorMessageOr } from '@/lib/errors/api-error.ts';
import { reconnectRegistry } from '@/lib/realtime/reconnect-registry.ts';
import { currentOrgSlug } from '@/lib/session/auth-store.ts';
import { latestOnly } from '@/lib/session/latest-only.ts';
import { id64 } from '@/lib/session/service-call.ts';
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

export interface LoopState {
  _tick: number;
  loading: boolean;
  loopLoading: boolean;
  runsLoading: boolean;
  error: string | null;
  /** All runs of the current loop, loaded or not. */
  runsTotalCount: number;

  fetchLoops(filters?: { status?: string; query?: string }): Promise<void>;
  /** Makes the loop the current one. */
  fetchLoop(slug: string): Promise<void>;
  createLoop(input: LoopInput): Promise<{ loop: CachedLoop }>;
  updateLoop(slug: string, input: LoopInput): Promise<CachedLoop>;
  deleteLoop(slug: string): Promise<void>;
  enableLoop(slug: string): Promise<void>;
  disableLoop(slug: string): Promise<void>;
  /** Never rejects: a failed trigger reads as a skipped run. */
  triggerLoop(slug: string): Promise<TriggerLoopResult>;
  fetchRuns(slug: string, filters?: RunFilters): Promise<void>;
  loadMoreRuns(slug: string): Promise<void>;
  cancelRun(slug: string, runId: number): Promise<void>;
  setCurrentLoop(loop: CachedLoop | null): void;
  getLoopBySlug(slug: string): CachedLoop | undefined;
  clearError(): void;
}

/** The service is asked for the whole list at once. */
const MAX_LOOPS = 500;
export const RUN_PAGE_SIZE = 20;
const FIRST_RUNS: RunFilters = { limit: RUN_PAGE_SIZE, offset: 0 };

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

/** The user has moved on to another loop: its runs must not get mixed up with this one's. */
function isOtherLoopOpen(slug: string): boolean {
  const open = getLoopState().cache.currentLoop;
  return open !== null && open.slug !== slug;
}

export const useLoopStore = create<LoopState>()((set, get) => {
  const lists = latestOnly();
  const details = latestOnly();
  const runPages = latestOnly();
  const tick = () => set((state) => ({ _tick: state._tick + 1 }));
  const keepError = (error: unknown) => set({ error: errorMessageOr(error, 'An error occurred') });

  /** Brings the runs and the loop's counters up to date after a run was started or cancelled. */
  const refetchRuns = (slug: string) => {
    if (isOtherLoopOpen(slug)) return;
    void get().fetchRuns(slug, FIRST_RUNS);
    void get().fetchLoop(slug);
  };

  /** Shows a loop's new state at once, in the list and in the open detail. */
  const applyAction = (slug: string, loop: CachedLoop) => {
    patchLoopFromAction(slug, loop);
    if (getLoopState().cache.currentLoop?.slug === slug) setCurrentLoop(loop);
    tick();
  };

  return {
    _tick: 0,
    loading: false,
    loopLoading: false,
    runsLoading: false,
    error: null,
    runsTotalCount: 0,

    async fetchLoops(filters) {
      const turn = lists.start();
      set({ loading: true, error: null });
      try {
        const { status, query } = filters ?? {};
        const reply = await listLoopsRaw(currentOrgSlug(), { status, query, limit: MAX_LOOPS });
        if (!turn.wanted()) return;
        getLoopState().apply_fetched_loops(reply);
        tick();
      } catch (error) {
        if (turn.wanted()) keepError(error);
      } finally {
        if (turn.newest()) set({ loading: false });
      }
    },

    async fetchLoop(slug) {
      const turn = details.start();
      if (getLoopState().cache.currentLoop?.slug !== slug) {
        // Runs of another loop must not show while this one loads.
        runPages.dropAll();
        clearLoopRuns();
        set((state) => ({ runsTotalCount: 0, runsLoading: false, _tick: state._tick + 1 }));
      }
      set({ loopLoading: true, error: null });
      try {
        const reply = await getLoopRaw(currentOrgSlug(), slug);
        if (!turn.wanted()) return;
        getLoopState().apply_fetched_current_loop(reply);
        tick();
      } catch (error) {
        if (turn.wanted()) keepError(error);
      } finally {
        if (turn.newest()) set({ loopLoading: false });
      }
    },

    async createLoop(input) {
      const loop = await createLoop(currentOrgSlug(), input);
      void get().fetchLoops();
      return { loop };
    },

    async updateLoop(slug, input) {
      const loop = await updateLoop(currentOrgSlug(), slug, input);
      tick();
      void get().fetchLoops();
      return loop;
    },

    async deleteLoop(slug) {
      await deleteLoop(currentOrgSlug(), slug);
      details.dropAll();
      clearCurrentLoop();
      set((state) => ({ loopLoading: false, _tick: state._tick + 1 }));
      void get().fetchLoops();
    },

    async enableLoop(slug) {
      applyAction(slug, await enableLoop(currentOrgSlug(), slug));
    },
    async disableLoop(slug) {
      applyAction(slug, await disableLoop(currentOrgSlug(), slug));
    },

    async triggerLoop(slug) {
      try {
        const result = await triggerLoop(currentOrgSlug(), slug);
        if (result.run && !isOtherLoopOpen(slug)) insertLoopRun(result.run);
        tick();
        refetchRuns(slug);
        return result;
      } catch (error) {
        logger.warn('loops', `triggering ${slug} failed: ${errorMessageOr(error, 'unknown')}`);
        return { skipped: true, reason: 'trigger skipped or failed' };
      }
    },

    async fetchRuns(slug, filters = {}) {
      const turn = runPages.start();
      set({ runsLoading: true });
      try {
        const reply = await listRunsRaw(currentOrgSlug(), slug, filters);
        if (!turn.wanted()) return;
        const { total } = decodeMessage(ListRunsResponseSchema, reply);
        if ((filters.offset ?? 0) > 0) getLoopState().apply_appended_runs(reply);
        else getLoopState().apply_fetched_runs(reply);
        set((state) => ({ runsTotalCount: Number(total), _tick: state._tick + 1 }));
      } catch (error) {
        if (turn.wanted()) keepError(error);
      } finally {
        if (turn.newest()) set({ runsLoading: false });
      }
    },

    async loadMoreRuns(slug) {
      if (get().runsLoading) return;
      const offset = getLoopState().cache.runs.length;
      await get().fetchRuns(slug, { limit: RUN_PAGE_SIZE, offset });
    },

    async cancelRun(slug, runId) {
      await cancelLoopRun(currentOrgSlug(), slug, runId);
      patchLoopRunStatus(runId, 'cancelled');
      tick();
      refetchRuns(slug);
    },

    setCurrentLoop(loop) {
      details.dropAll();
      if (loop) setCurrentLoop(loop);
      else clearCurrentLoop();
      set((state) => ({ loopLoading: false, _tick: state._tick + 1 }));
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
  fn: () => void useLoopStore.getState().fetchLoops(),
});
