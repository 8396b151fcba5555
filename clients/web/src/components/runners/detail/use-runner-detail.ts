// The runner of a detail view, and its actions.
import { dataOf, isEventOf, type RealtimeEvent } from '@corvantile/state/events/realtime-event.ts';
import type { CachedRunner } from '@corvantile/state/runner/runner-records.ts';
import { useState } from 'react';
import { toast } from 'sonner';
import { useDeleteRecord } from '@/components/infra/use-delete-record.ts';
import { useShownRecord } from '@/components/infra/use-shown-record.ts';
import { getLocalizedErrorMessage } from '@/lib/errors/api-error.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { useParams } from '@/lib/navigation/navigation.ts';
import {
  type CachedRelayConnection,
  getRunner,
  type UpdateRunnerInput,
} from '@/lib/runners/runner-client.ts';
import { useRunnerStore, useRunners } from '@/lib/runners/runner-store.ts';

/**
 * Gives a detail view its runner together with the actions to refresh, change, enable or disable,
 * and delete it. useShownRecord holds the state and loads it through fetchRecord. Changes go
 * through the runner store, and the runner that comes back is handed to renew, so the view needn't
 * wait for another fetch.
 */
export interface LoadedRunner {
  runner: CachedRunner;
  relayConnections: CachedRelayConnection[];
  latestRunnerVersion: string;
}

/** The pod has a relay connection from then on. */
const isPodRunning = (event: RealtimeEvent) =>
  isEventOf(event, 'pod') && event.type === 'pod:status_changed' && dataOf(event).status === 'running';

/**
 * A reply without a runner gives undefined and not an error.
 */
async function fetchRecord(orgSlug: string, id: number): Promise<LoadedRunner | undefined> {
  const { runner, relay_connections, latest_runner_version } = await getRunner(orgSlug, id);
  if (!runner) return undefined;
  return { runner, relayConnections: relay_connections, latestRunnerVersion: latest_runner_version };
}

export function useRunnerDetail(t: Translator, runnerId: number) {
  const { org = '' } = useParams();
  const [refreshing, setRefreshing] = useState(false);
  const [toggling, setToggling] = useState(false);
  // Events update the list of runners.
  const listed = useRunners().find(({ id }) => id === runnerId);
  // The news text joins fields of the listed runner, so equal values give an equal string even
  // when the list holds new objects. It is undefined while the runner isn't in the list.
  const {
    state,
    reload: loadRunner,
    renew,
  } = useShownRecord({
    name: 'runner',
    id: runnerId,
    orgSlug: org,
    t,
    fetchRecord,
    onGone: () => void useRunnerStore.getState().refetchShown(),
    news:
      listed &&
      [
        listed.status,
        listed.is_enabled,
        listed.current_pods,
        listed.runner_version,
        listed.updated_at,
      ].join(),
    onEvent: isPodRunning,
  });
  const { handleDelete, deleting, deleteDialog } = useDeleteRecord({
    t,
    texts: 'runners.detail.deleteDialog',
    tab: 'runners',
    deleteRecord: () => useRunnerStore.getState().deleteRunner(runnerId),
  });

  const handleRefresh = async () => {
    setRefreshing(true);
    // Resolves to the reason when loading fails, which is why the result is checked here and
    // nothing is caught.
    const reason = await loadRunner();
    setRefreshing(false);
    if (reason) toast.error(reason);
  };

  // A failed update rejects before renew is called, so the shown runner stays as it was and the
  // caller has to handle the error. Relay connections and the latest version aren't part of what
  // is renewed.
  const saveChange = async (change: UpdateRunnerInput) => {
    renew({ runner: await useRunnerStore.getState().updateRunner(runnerId, change) });
  };

  const handleToggleEnabled = async () => {
    // The new value is the opposite of the loaded one, so there is nothing to toggle before the
    // runner is loaded.
    if (state.kind !== 'loaded') return;
    setToggling(true);
    try {
      await saveChange({ is_enabled: !state.runner.is_enabled });
    } catch (error) {
      toast.error(getLocalizedErrorMessage(error, t, t('common.error')));
    }
    // Reached after a failure too, since the error is caught above; otherwise the action would go
    // on looking busy.
    setToggling(false);
  };

  return {
    state,
    refreshing,
    loadRunner,
    handleRefresh,
    saveChange,
    toggling,
    handleToggleEnabled,
    deleting,
    handleDelete,
    deleteDialog,
  };
}
