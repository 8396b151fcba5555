// The organisation's runners, as this window last fetched them.

import { getRunnerState } from '@corvantile/desktop-adapter/service-registry.ts';
import {
  PatchCachedRunnerRequestSchema,
  RemoveCachedRunnerRequestSchema,
  SetCurrentRunnerRequestSchema,
} from '@corvantile/schema/runner_state';
import { encodeMessage } from '@corvantile/state/messages/encoded.ts';
import { type CachedRunner, runnerToProtoRunner } from '@corvantile/state/runner/runner-records.ts';
import { create } from 'zustand';
import { isAlreadyGone } from '@/lib/errors/api-error.ts';
import { serviceChange } from '@/lib/errors/service-change.ts';
import { reconnectRegistry } from '@/lib/realtime/reconnect-registry.ts';
import { latestOnly, whileOrgStays } from '@/lib/requests/latest-only.ts';
import { isReadOneByOne } from '@/lib/requests/list-call.ts';
import { repeatedRequest } from '@/lib/requests/repeated-request.ts';
import { type Id, id64 } from '@/lib/requests/service-call.ts';
import { type SharedFetchOptions, sharedReading } from '@/lib/requests/shared-reading.ts';
import { type FetchFailures, type FetchOptions, shownFetch } from '@/lib/requests/shown-fetch.ts';
import { currentOrgSlug } from '@/lib/session/auth-store.ts';
import { forgetWithOrganization } from '@/lib/workspace/organization-records.ts';
import {
  type CreateRunnerTokenInput,
  createRunnerToken,
  deleteRunner,
  getRunner,
  getRunnerRaw,
  listAvailableRunnersRaw,
  listRunnersRaw,
  type UpdateRunnerInput,
  updateRunner,
} from './runner-client.ts';

export interface RunnerState {
  /**
   * Raised after a change to the runner cache, which lies outside this store. Zustand runs its
   * selectors only on `set`, so without a new number the hooks below wouldn't look at the cache
   * again.
   */
  _tick: number;
  loading: boolean;
  /** A list was fetched at least once. */
  fetched: boolean;
  /** The runners available for new pods were fetched at least once. */
  availableFetched: boolean;
  /** The runner that a screen has opened last, loaded or not. */
  openId: number | null;
  /** What the list is filtered by. */
  listStatus: string | undefined;
  error: string | null;
  failures: FetchFailures<'list' | 'available' | 'runner'>;

  fetchRunners(status?: string, options?: FetchOptions): Promise<void>;
  /** For a screen that opens: leaves the list of all as it is when it has just been read, or is being read. */
  ensureRunners(options?: SharedFetchOptions): Promise<void>;
  fetchAvailableRunners(options?: FetchOptions): Promise<void>;
  /** Makes the runner the current one. */
  fetchRunner(id: Id, options?: FetchOptions): Promise<void>;
  /**
   * Fetches again, in the background, what was fetched before: the lists and the open runner. Of a long list only the
   * runners that have changed, if those are told.
   */
  refetchShown(changed?: ReadonlySet<number>): Promise<void>;
  updateRunner(id: Id, input: UpdateRunnerInput): Promise<CachedRunner>;
  /** A runner that a colleague has deleted before is off the list as well. */
  deleteRunner(id: Id): Promise<void>;
  /** Gives the registration token. */
  createToken(input?: CreateRunnerTokenInput, draftId?: string): Promise<string>;
  clearError(): void;

  // For callers outside this repository:
  setCurrentRunner(runner: CachedRunner | null): void;
}

/**
 * Holds only flags, errors and the open id; the runners themselves are in the cache of
 * `getRunnerState()`. Every action that changes them writes to the cache first and raises `_tick`
 * afterwards.
 */
export const useRunnerStore = create<RunnerState>()((set, get) => {
  // Shared by the detail fetch and `setCurrentRunner`, so that the latter can drop detail requests
  // that are under way.
  const details = latestOnly();
  const fetchList = shownFetch(set, { what: 'list', flag: 'loading', fallback: 'Failed to fetch runners' });
  const fetchAvailable = shownFetch(set, {
    what: 'available',
    fallback: 'Failed to fetch available runners',
  });
  const fetchDetail = shownFetch(set, {
    what: 'runner',
    fallback: 'Failed to fetch runner',
    requests: details,
  });
  const readings = sharedReading();
  const change = serviceChange(set);
  const tick = () => set((state) => ({ _tick: state._tick + 1 }));
  // The cache is written before the tick because `set` notifies its listeners at once; the other
  // way round they would read the old runner.
  const patch = (runner: CachedRunner) => {
    const fields = { runner: runnerToProtoRunner(runner) };
    getRunnerState().patch_cached_runner(encodeMessage(PatchCachedRunnerRequestSchema, fields));
    tick();
  };
  // Refreshes one runner of the list. A failure is only logged, so in `refetchShown` one
  // unreadable runner doesn't make the whole refresh fail.
  const listed = repeatedRequest(async (id: number) => {
    // Has to be taken before the request and asked after it; taken later, it couldn't notice a
    // change of organisation in between.
    const wanted = whileOrgStays();
    try {
      const { runner } = await getRunner(currentOrgSlug(), id);
      if (runner && wanted()) patch(runner);
    } catch (error) {
      console.warn('[RunnerStore] refetch failed:', id, error);
    }
  });

  return {
    _tick: 0,
    loading: false,
    fetched: false,
    availableFetched: false,
    openId: null,
    listStatus: undefined,
    error: null,
    failures: {},

    fetchRunners(status, options) {
      // Set before the request, so the filter is known even while the list loads or after it
      // fails. `ensureRunners` and `refetchShown` both depend on it.
      set({ listStatus: status });
      return readings.start(options, (taken) =>
        fetchList(
          options,
          () => listRunnersRaw(currentOrgSlug(), { status }),
          (reply) => {
            // The reading counts as taken only once its reply is in the cache. `fetched` and the
            // tick are set together, so no listener sees one without the other.
            getRunnerState().apply_fetched_runners(reply);
            taken();
            set((state) => ({ fetched: true, _tick: state._tick + 1 }));
          },
        ),
      );
    },

    async ensureRunners(options) {
      // A reading may be shared only if it is of the unfiltered list. With a filter of "online"
      // set, for example, the recent reading lacks the other runners, so a new fetch is made,
      // which also clears the filter.
      const isOfAll = get().listStatus === undefined;
      await ((isOfAll && readings.find(options)) || get().fetchRunners(undefined, options));
    },

    fetchAvailableRunners: (options) =>
      fetchAvailable(
        options,
        () => listAvailableRunnersRaw(currentOrgSlug()),
        (reply) => {
          getRunnerState().apply_fetched_available_runners(reply);
          set((state) => ({ availableFetched: true, _tick: state._tick + 1 }));
        },
      ),

    fetchRunner(id, options) {
      // A background refresh must not change which runner is open. The id is made a number because
      // `refetchShown` compares it with `===`. It is set before the reply arrives, so a runner
      // that failed to load is tried again by the next refresh.
      if (!options?.silent) set({ openId: Number(id) });
      return fetchDetail(
        options,
        () => getRunnerRaw(currentOrgSlug(), id),
        (reply) => {
          getRunnerState().apply_fetched_current_runner(reply);
          tick();
        },
      );
    },

    async refetchShown(changed = new Set()) {
      const { fetched, failures, availableFetched, openId, listStatus } = get();
      const silent = { silent: true };
      const { cache } = getRunnerState();
      const isLong = isReadOneByOne(changed.size, cache.runners.length);
      // Reading one by one can only renew runners that are listed already. With 1, 2 and 3 in the
      // cache and 2 and 9 changed, 9 is missing, so the lists are fetched whole.
      if (fetched && isLong && [...changed].every((id) => cache.runners.some((runner) => runner.id === id))) {
        // The open runner is read through `fetchRunner`, which renews its details as well; the
        // others need only their entry in the list.
        const refetch = (id: number) => (id === openId ? get().fetchRunner(id, silent) : listed.ask(id));
        await Promise.all([...changed].map(refetch));
        return;
      }
      // A part that isn't due yields a plain value such as false, which `Promise.all` accepts as
      // done. The list keeps its present filter.
      await Promise.all([
        // After a failure, a screen may still be waiting for the list.
        (fetched || failures.list) && get().fetchRunners(listStatus, silent),
        availableFetched && get().fetchAvailableRunners(silent),
        openId !== null && get().fetchRunner(openId, silent),
      ]);
    },

    updateRunner: (id, input) =>
      change('Failed to update runner', async () => {
        const wanted = whileOrgStays();
        const runner = await updateRunner(currentOrgSlug(), id, input);
        // After a change of organisation the cache belongs to another one, so only the write is
        // skipped; the caller still gets the updated runner.
        if (wanted()) patch(runner);
        return runner;
      }),

    deleteRunner: (id) =>
      change('Failed to delete runner', async () => {
        const wanted = whileOrgStays();
        try {
          await deleteRunner(currentOrgSlug(), id);
        } catch (error) {
          // Only the error for a runner that is already gone is swallowed, so that its entry is
          // removed below. Any other error is passed on and leaves the list as it was.
          if (!isAlreadyGone(error)) throw error;
        }
        if (!wanted()) return;
        const fields = { runnerId: id64(id) };
        getRunnerState().remove_cached_runner(encodeMessage(RemoveCachedRunnerRequestSchema, fields));
        tick();
      }),

    // The token goes to the caller alone and is never put into the store's state.
    createToken: (input, draftId) =>
      change(
        'Failed to create token',
        async () => (await createRunnerToken(currentOrgSlug(), input, draftId)).token,
      ),

    setCurrentRunner(runner) {
      const fields = { runner: runner ? runnerToProtoRunner(runner) : undefined };
      // Comes before the new runner is set, so that the late reply of an earlier `fetchRunner`
      // can't replace it. Null clears the current runner and `openId`.
      details.dropAll();
      getRunnerState().set_current_runner_proto(encodeMessage(SetCurrentRunnerRequestSchema, fields));
      set((state) => ({ openId: runner?.id ?? null, _tick: state._tick + 1 }));
    },

    clearError: () => set({ error: null }),
  };
});

// The cache isn't part of the store's state, so resetting the store's fields alone would leave the
// former organisation's runners in it.
forgetWithOrganization(useRunnerStore, () => getRunnerState().cache.clear());

reconnectRegistry.register({
  name: 'runner:shown',
  priority: 'immediate',
  fn: () => void useRunnerStore.getState().refetchShown(),
});

/**
 * The selector ignores the store's state and reads the cache on each update. Zustand compares
 * results by identity, so a component renders again only when the cache holds a new array, not
 * when the old one is altered in place.
 */
export function useRunners(): readonly CachedRunner[] {
  return useRunnerStore(() => getRunnerState().cache.runners);
}

/** The newest release of the runner program; empty while it isn't known. */
export function useLatestRunnerVersion(): string {
  return useRunnerStore(() => getRunnerState().cache.latestVersion);
}
