// The window's pods: the pages of the side panel, single pods, and changes to them. The records are in the pod state, which
// realtime snapshots update as well; `_tick` tells components to read it again.

import { fromBinary } from '@bufbuild/protobuf';
import { ensurePlatformReady, getPodState } from '@corvantile/desktop-adapter/service-registry.ts';
import { ListPodsResponseSchema } from '@corvantile/schema/pod';
import {
  ApplyAgentStatusEventRequestSchema,
  ApplyPodAliasEventRequestSchema,
  ApplyPodStatusEventRequestSchema,
  ApplyPodTitleEventRequestSchema,
  InsertCreatedPodRequestSchema,
  MarkPodTerminatedRequestSchema,
  PatchPodPerpetualRequestSchema,
} from '@corvantile/schema/pod_state';
import { encodeMessage } from '@corvantile/state/messages/encoded.ts';
import { type CachedPod, podToProtoPod } from '@corvantile/state/pod/pod-records.ts';
import { create } from 'zustand';
import { errorMessageOr, isAlreadyGone, loadFailureText } from '@/lib/errors/api-error.ts';
import { reconnectRegistry } from '@/lib/realtime/reconnect-registry.ts';
import { latestOnly, whileOrgStays } from '@/lib/requests/latest-only.ts';
import { repeatedRequest } from '@/lib/requests/repeated-request.ts';
import { type FetchFailures, type FetchOptions, shownFetch } from '@/lib/requests/shown-fetch.ts';
import { currentOrgSlug, readCurrentUser } from '@/lib/session/auth-store.ts';
import { forgetWithOrganization } from '@/lib/workspace/organization-records.ts';
import { getPod, listPodsRaw, terminatePod, updatePodAlias, updatePodPerpetual } from './pod-client.ts';
import { organizationOfPod } from './pod-organization.ts';

export type SidebarFilter = 'mine' | 'org' | 'completed';

export interface PodInitProgress {
  phase: string;
  progress: number;
  message: string;
}

/**
 * The pods themselves aren't in here. Components find them in the pod state, and these fields
 * describe what has been loaded and what is under way.
 */
export interface PodState {
  _tick: number;
  loading: boolean;
  error: string | null;
  failures: FetchFailures<'list'>;
  /** The progress of starting pods, by pod key. */
  initProgress: Record<string, PodInitProgress>;
  podTotal: number;
  podHasMore: boolean;
  loadingMore: boolean;
  currentSidebarFilter: SidebarFilter;
  /** The number of pods received for the filter, including those that were listed before. */
  sidebarLoadedCount: number;

  fetchPods(filters?: { status?: string }): Promise<void>;
  fetchPod(podKey: string): Promise<void>;
  fetchSidebarPods(filter: SidebarFilter, options?: FetchOptions): Promise<void>;
  /** Never rejects: returns the reason of a failure. */
  loadMorePods(): Promise<string | undefined>;
  terminatePod(podKey: string): Promise<void>;
  upsertPod(pod: CachedPod): void;
  updatePodAlias(podKey: string, alias: string | null): Promise<void>;
  updatePodPerpetual(podKey: string, perpetual: boolean): Promise<void>;
  updatePodInitProgress(podKey: string, phase: string, progress: number, message: string): void;
  clearInitProgress(podKey: string): void;
  clearError(): void;

  // For callers outside this repository:
  updatePodStatus(
    podKey: string,
    status: string,
    agentStatus?: string | null,
    errorCode?: string | null,
    errorMessage?: string | null,
  ): void;
  updateAgentStatus(podKey: string, agentStatus: string): void;
  updatePodTitle(podKey: string, title: string): void;
  updatePodAliasFromEvent(podKey: string, alias: string | null): void;
  updatePodPerpetualFromEvent(podKey: string, perpetual: boolean): void;
}

/**
 * 'mine' and 'org' ask for the same statuses. They differ in the creator, which requestSidebarPage
 * adds for 'mine'.
 */
export const SIDEBAR_STATUS_MAP: Readonly<Record<SidebarFilter, string>> = {
  mine: 'running,initializing',
  org: 'running,initializing',
  completed: 'terminated,failed,paused,completed,error',
};

export const SIDEBAR_PAGE_SIZE = 20;

export function sidebarStatusParam(filter: string): string | undefined {
  // Looks at own keys only, so a string such as "constructor" gives undefined and not an inherited
  // member.
  return Object.hasOwn(SIDEBAR_STATUS_MAP, filter) ? SIDEBAR_STATUS_MAP[filter as SidebarFilter] : undefined;
}

export function applyPodStatusEvent(
  podKey: string,
  status: string,
  agentStatus?: string | null,
  errorCode?: string | null,
  errorMessage?: string | null,
): void {
  // The event may carry null for a detail it doesn't have. Null becomes undefined, so the field
  // stays unset in the message.
  getPodState().apply_pod_status_event(
    encodeMessage(ApplyPodStatusEventRequestSchema, {
      podKey,
      status,
      agentStatus: agentStatus ?? undefined,
      errorCode: errorCode ?? undefined,
      errorMessage: errorMessage ?? undefined,
    }),
  );
}

export function applyPodTitleEvent(podKey: string, title: string): void {
  getPodState().apply_pod_title_event(encodeMessage(ApplyPodTitleEventRequestSchema, { podKey, title }));
}

export function applyAgentStatusEvent(podKey: string, agentStatus: string): void {
  getPodState().apply_agent_status_event(
    encodeMessage(ApplyAgentStatusEventRequestSchema, { podKey, agentStatus }),
  );
}

export function applyPodAliasEvent(podKey: string, alias: string | null): void {
  // A removed alias is left unset here, whereas the request to the service in pod-client.ts uses
  // an empty string for it.
  const fields = { podKey, alias: alias ?? undefined };
  getPodState().apply_pod_alias_event(encodeMessage(ApplyPodAliasEventRequestSchema, fields));
}

function patchPodPerpetual(podKey: string, perpetual: boolean): void {
  getPodState().patch_pod_perpetual(encodeMessage(PatchPodPerpetualRequestSchema, { podKey, perpetual }));
}

/** `askedAt` is the time of the request. Events since then are newer than `pod`. */
function insertPod(pod: CachedPod, askedAt: number): void {
  // The time must be a whole number of milliseconds, because BigInt throws on a fraction.
  // Date.now() and 0 both qualify.
  const fields = { pod: podToProtoPod(pod), clientTimestampMs: BigInt(askedAt) };
  getPodState().insert_created_pod(encodeMessage(InsertCreatedPodRequestSchema, fields));
}

/** A page of the side panel's pods, encoded. */
function requestSidebarPage(
  filter: SidebarFilter,
  offset: number,
  limit = SIDEBAR_PAGE_SIZE,
): Promise<Uint8Array> {
  // The organisation and the user are read at the moment of the call, so callers wait for the
  // platform first.
  return listPodsRaw(currentOrgSlug(), {
    status: sidebarStatusParam(filter),
    created_by_id: filter === 'mine' ? readCurrentUser()?.id : undefined,
    limit,
    offset,
  });
}

function readPage(reply: Uint8Array): { total: number; count: number } {
  // Decodes the reply only to count. The total is a 64-bit integer and becomes a number, so that
  // it can be compared with the count of items.
  const { total, items } = fromBinary(ListPodsResponseSchema, reply);
  return { total: Number(total), count: items.length };
}

export const usePodStore = create<PodState>()((set, get) => {
  // Shared by fetchSidebar and loadMorePods, so that a further page can tell whether the list it
  // belongs to is still the current one.
  const sidebarPages = latestOnly();
  const fetchSidebar = shownFetch(set, {
    what: 'list',
    flag: 'loading',
    fallback: 'Failed to fetch pods',
    requests: sidebarPages,
  });
  const tick = () => set((state) => ({ _tick: state._tick + 1 }));

  const pods = repeatedRequest(async (podKey: string) => {
    try {
      await ensurePlatformReady();
      const wanted = whileOrgStays();
      // Taken before the request is sent. An event that arrives while the reply is on its way then
      // has a later time than the pod in that reply, which may already be outdated.
      const askedAt = Date.now();
      // Asks in the organisation remembered for the pod, which in a window with a single pod may
      // differ from the one chosen elsewhere.
      const pod = await getPod(organizationOfPod(podKey), podKey);
      // After a change of organisation the reply is dropped, yet the promise resolves as usual.
      if (!wanted()) return;
      insertPod(pod, askedAt);
      tick();
    } catch (error) {
      console.warn('[PodStore] fetchPod failed for', podKey, error);
      // Thrown again for callers who wait for the pod. refetchPod, which nobody waits for,
      // swallows it.
      throw error;
    }
  });

  return {
    _tick: 0,
    loading: false,
    error: null,
    failures: {},
    initProgress: {},
    podTotal: 0,
    podHasMore: false,
    loadingMore: false,
    currentSidebarFilter: 'mine',
    sidebarLoadedCount: 0,

    // Loads without a limit and outside the side panel's paging: the total, the loaded count and
    // the filter of the panel stay as they are.
    async fetchPods(filters) {
      await ensurePlatformReady();
      set({ error: null });
      // From here on, a change of organisation makes both the reply and the error irrelevant, so
      // both are checked against it.
      const wanted = whileOrgStays();
      try {
        const reply = await listPodsRaw(currentOrgSlug(), { status: filters?.status });
        if (!wanted()) return;
        getPodState().apply_fetched_pods(reply);
        tick();
      } catch (error) {
        if (wanted()) set({ error: errorMessageOr(error, 'Failed to fetch pods') });
      }
    },

    fetchPod: pods.ask,

    // Loads from offset 0 in every case. With 40 pods loaded, a silent call asks for 40 and a
    // visible one for 20; before anything is loaded, both ask for 20.
    fetchSidebarPods(filter, options) {
      // A background refetch covers all loaded pods.
      const limit = options?.silent
        ? Math.max(get().sidebarLoadedCount, SIDEBAR_PAGE_SIZE)
        : SIDEBAR_PAGE_SIZE;
      // Set before the request starts, so that a reply for the former filter no longer matches
      // when it arrives. A silent call must not change what the user has chosen.
      if (!options?.silent) set({ currentSidebarFilter: filter });
      return fetchSidebar(
        options,
        async () => {
          await ensurePlatformReady();
          return requestSidebarPage(filter, 0, limit);
        },
        (reply) => {
          // Stops, for example, a silent refetch of 'mine' that returns after the user has
          // switched to 'completed'.
          if (get().currentSidebarFilter !== filter) return;
          const { total, count } = readPage(reply);
          getPodState().apply_fetched_pods(reply);
          // The reply replaces the list, so the count starts anew and isn't added up. With 20 of
          // 45 pods, podHasMore is true.
          set((state) => ({
            podTotal: total,
            podHasMore: count < total,
            sidebarLoadedCount: count,
            _tick: state._tick + 1,
          }));
        },
      );
    },

    async loadMorePods() {
      // The number of loaded pods serves as the offset of the next page: after 20 pods, the
      // request starts at 20.
      const { podHasMore, loadingMore, currentSidebarFilter: filter, sidebarLoadedCount: offset } = get();
      if (!podHasMore || loadingMore) return undefined;
      const page = sidebarPages.join();
      // The count must still equal the offset as well. If a silent refetch has shrunk the list
      // from 40 to 38 meanwhile, appending the page from 40 would skip two pods.
      const wanted = () =>
        page.wanted() && get().currentSidebarFilter === filter && get().sidebarLoadedCount === offset;
      // Set before the first await, so a second call made right after this one is turned away by
      // the check above.
      set({ loadingMore: true });
      try {
        await ensurePlatformReady();
        const reply = await requestSidebarPage(filter, offset);
        if (!wanted()) return undefined;
        const { total, count } = readPage(reply);
        getPodState().apply_appended_pods(reply);
        // The last page of 45 pods has offset 40 and 5 items. 45 < 45 is false, which ends the
        // paging.
        set((state) => ({
          podTotal: total,
          podHasMore: offset + count < total,
          sidebarLoadedCount: offset + count,
          _tick: state._tick + 1,
        }));
        return undefined;
      } catch (error) {
        // The failure of a page that nobody wants any more is neither stored nor returned.
        if (!wanted()) return undefined;
        const text = loadFailureText(error, 'Failed to load more pods');
        set({ error: text });
        return text;
      } finally {
        // Runs after the early returns too. If the flag stayed set, no further page could be
        // loaded.
        set({ loadingMore: false });
      }
    },

    async terminatePod(podKey) {
      try {
        await terminatePod(currentOrgSlug(), podKey);
        getPodState().mark_pod_terminated(encodeMessage(MarkPodTerminatedRequestSchema, { podKey }));
      } catch (error) {
        // A pod that is already gone counts as terminated: no error is shown and the caller sees
        // success. Any other failure is stored and thrown again, which skips the tick.
        if (!isAlreadyGone(error)) {
          set({ error: errorMessageOr(error, 'Failed to terminate pod') });
          throw error;
        }
      }
      tick();
    },

    // Passes 0 as the time of the request, which is earlier than the time of any event.
    upsertPod(pod) {
      // Events about a new pod are newer than the reply to its creation.
      insertPod(pod, 0);
      tick();
    },

    async updatePodAlias(podKey, alias) {
      try {
        await ensurePlatformReady();
        await updatePodAlias(currentOrgSlug(), podKey, alias);
        // Applied only after the service has accepted the alias, so a failure leaves the stored
        // alias untouched.
        applyPodAliasEvent(podKey, alias);
      } catch (error) {
        console.warn('[PodStore] updatePodAlias failed, reverting', error);
        throw error;
      } finally {
        // Ticks after a failure as well, so that components read the stored alias again.
        tick();
      }
    },

    async updatePodPerpetual(podKey, perpetual) {
      try {
        await ensurePlatformReady();
        await updatePodPerpetual(currentOrgSlug(), podKey, perpetual);
      } catch (error) {
        set({ error: errorMessageOr(error, 'Failed to update perpetual') });
        throw error;
      }
      // Reached only if the service has accepted the change, as the catch block always throws.
      patchPodPerpetual(podKey, perpetual);
      tick();
    },

    // This method and the four after it change only the local records and send nothing to the
    // service.
    updatePodStatus(...event) {
      applyPodStatusEvent(...event);
      tick();
    },
    updateAgentStatus(podKey, agentStatus) {
      applyAgentStatusEvent(podKey, agentStatus);
      tick();
    },
    updatePodTitle(podKey, title) {
      applyPodTitleEvent(podKey, title);
      tick();
    },
    updatePodAliasFromEvent(podKey, alias) {
      applyPodAliasEvent(podKey, alias);
      tick();
    },
    updatePodPerpetualFromEvent(podKey, perpetual) {
      patchPodPerpetual(podKey, perpetual);
      tick();
    },

    updatePodInitProgress: (podKey, phase, progress, message) =>
      set((state) => ({ initProgress: { ...state.initProgress, [podKey]: { phase, progress, message } } })),
    clearInitProgress: (podKey) =>
      set((state) => {
        // Copies all entries but this one into a new object, because subscribers notice a change
        // by identity. An unknown key is harmless.
        const { [podKey]: _removed, ...initProgress } = state.initProgress;
        return { initProgress };
      }),
    clearError: () => set({ error: null }),
  };
});

forgetWithOrganization(usePodStore, () => getPodState().cache.clear(), ['currentSidebarFilter']);

// Runs when the realtime connection is established, to make up for events missed before. The
// filter is read at that moment, and the silent fetch renews all loaded pages.
reconnectRegistry.register({
  name: 'pod:sidebar',
  priority: 'immediate',
  fn: () => {
    const { fetchSidebarPods, currentSidebarFilter } = usePodStore.getState();
    void fetchSidebarPods(currentSidebarFilter, { silent: true });
  },
});

/** Fetches a pod again in the background. The store logs failures. */
export function refetchPod(podKey: string): void {
  usePodStore
    .getState()
    .fetchPod(podKey)
    .catch(() => undefined);
}

/** In the order of the last fetch. The array is stable until something changes. */
export function usePods(): readonly CachedPod[] {
  // The selector ignores the store's own state. Each change of the store, such as a tick, runs it
  // again, and the component renders only if it gets another array.
  return usePodStore(() => getPodState().cache.pods);
}

/** Includes pods that are not in the list, which may be filtered. */
export function useKnownPods(): readonly CachedPod[] {
  // The value isn't used, but the subscription makes the component render after each tick. As
  // known() is called outside the selector, it may return a new array each time.
  usePodStore((state) => state._tick);
  return getPodState().cache.known();
}

export function usePod(podKey: string | null | undefined): CachedPod | undefined {
  // Without a key there is no lookup and the result is undefined.
  return usePodStore(() => (podKey ? getPodState().cache.pod(podKey) : undefined));
}
