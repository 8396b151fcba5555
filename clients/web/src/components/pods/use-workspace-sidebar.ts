// What the pods side panel shows and does.
import type { CachedPod } from '@corvantile/state/pod/pod-records.ts';
import { useCallback, useEffect, useMemo, useState } from 'react';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { type SidebarFilter, usePodStore, usePods } from '@/lib/pods/pod-store.ts';
import { useRunnerStore, useRunners } from '@/lib/runners/runner-store.ts';
import { useCurrentOrg, useCurrentUser } from '@/lib/session/auth-store.ts';
import { useWorkspaceStore } from '@/lib/workspace/workspace-store.ts';
import { listedPods } from './sidebar-pods.ts';
import { usePodActions } from './use-pod-actions.ts';

/**
 * Gathers pods, runners and open panes from their stores, adds the panel's own filter, search and
 * dialog state, and returns one object for the view to draw. An effect loads both lists once an
 * organisation is known; a change of the filter or a refresh asks the pod store again. What the
 * store holds then passes through listedPods, which narrows and orders it. Renaming and
 * terminating come from usePodActions, whose report function also serves the failures caught here.
 */
const ADMIN_ROLES = ['owner', 'admin'];

export function useWorkspaceSidebar(t: Translator, onTerminatePod?: () => void) {
  const currentOrg = useCurrentOrg();
  const currentUserId = useCurrentUser()?.id;
  const pods = usePods();
  const runners = useRunners();
  const panes = useWorkspaceStore((state) => state.panes);
  const activePane = useWorkspaceStore((state) => state.activePane);
  const podsLoading = usePodStore((state) => state.loading);
  const podsError = usePodStore((state) => state.failures.list);
  const podHasMore = usePodStore((state) => state.podHasMore);
  const loadingMore = usePodStore((state) => state.loadingMore);
  const runnersLoading = useRunnerStore((state) => state.loading);
  const runnersKnown = useRunnerStore((state) => state.fetched);
  const runnersError = useRunnerStore((state) => state.failures.list);

  const [filter, setFilter] = useState<SidebarFilter>('mine');
  const [search, setSearch] = useState('');
  const [runnersExpanded, setRunnersExpanded] = useState(true);
  const [sharePodKey, setSharePodKey] = useState<string | null>(null);
  /** Until the first reply, an empty list doesn't mean that there are no pods. */
  const [answered, setAnswered] = useState(false);
  // report is split off because the handlers below need it and the view doesn't; the rest is
  // handed out one by one in the returned object.
  const { report, ...podActions } = usePodActions<CachedPod>({
    t,
    question: {
      title: t('workspace.terminateDialog.title'),
      description: t('workspace.terminateDialog.description'),
      confirmText: t('workspace.terminateDialog.confirm'),
      cancelText: t('workspace.terminateDialog.cancel'),
    },
    onTerminated: onTerminatePod,
  });

  const orgSlug = currentOrg?.slug;
  // biome-ignore lint/correctness/useExhaustiveDependencies: a change of the filter loads by itself
  useEffect(() => {
    if (!orgSlug) return;
    // The cleanup clears this when the organisation changes or the panel unmounts, so a late reply
    // to an old request can't set answered.
    let wanted = true;
    void usePodStore
      .getState()
      .fetchSidebarPods(filter)
      .then(() => wanted && setAnswered(true));
    void useRunnerStore.getState().ensureRunners();
    return () => {
      wanted = false;
    };
  }, [orgSlug]);

  // Search works only on the pods already in the store: typing runs this again but sends no
  // request.
  const sortedPods = useMemo(
    () => listedPods(pods, { filter, search, currentUserId }),
    [pods, filter, search, currentUserId],
  );

  // The new value is passed on directly, since filter keeps its old value until the next render.
  const handleFilterChange = (next: SidebarFilter) => {
    setFilter(next);
    void usePodStore.getState().fetchSidebarPods(next);
  };

  // With allSettled, a rejected pod request doesn't cut short the wait for the runners, or the
  // other way round.
  const handleRefresh = () =>
    Promise.allSettled([
      usePodStore.getState().fetchSidebarPods(filter, { silent: true }),
      useRunnerStore.getState().fetchRunners(),
    ]);

  // A failure arrives here as the resolved value, not as a rejection, so it is wrapped in an Error
  // for report.
  const loadMorePods = async () => {
    const failure = await usePodStore.getState().loadMorePods();
    if (failure) report(new Error(failure));
  };

  const handleTogglePerpetual = async (podKey: string, perpetual: boolean) => {
    try {
      await usePodStore.getState().updatePodPerpetual(podKey, perpetual);
    } catch (error) {
      console.error('Failed to toggle perpetual:', error);
      report(error);
    }
  };

  return {
    currentOrg,
    isAdmin: ADMIN_ROLES.includes(currentOrg?.role ?? ''),
    sortedPods,
    /** A list that is there stays while it is fetched again. */
    loading: sortedPods.length === 0 && (podsLoading || !answered),
    podsError,
    // Differs from handleRefresh in two ways: it fetches without the silent option, and it leaves
    // the runners alone.
    reloadPods: () => void usePodStore.getState().fetchSidebarPods(filter),
    podHasMore,
    loadingMore,
    loadMorePods,
    runners,
    runnersLoading,
    runnersKnown,
    runnersError,
    runnersExpanded,
    setRunnersExpanded,
    filter,
    handleFilterChange,
    search,
    setSearch,
    handleRefresh,
    isPodOpen: useCallback((podKey: string) => panes.some((pane) => pane.podKey === podKey), [panes]),
    // Both conditions have to hold for the same pane. With pod a in pane 1, pod b in pane 2 and
    // pane 2 active, a is open but only b is active.
    isPodActive: (podKey: string) => panes.some(({ id, podKey: key }) => key === podKey && id === activePane),
    handleOpenTerminal: (pod: CachedPod) => void useWorkspaceStore.getState().addPane(pod.pod_key),
    handleTerminateClick: podActions.terminate,
    renamePod: podActions.renaming,
    setRenamePod: podActions.setRenaming,
    handleRenameConfirm: podActions.rename,
    handleTogglePerpetual,
    sharePodKey,
    setSharePodKey,
    confirmDialogProps: podActions.confirmDialog,
  };
}
