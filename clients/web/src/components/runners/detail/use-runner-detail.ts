// One runner as the detail view shows it, and what can be done with it. The view belongs to one runner for its whole life.
import type { CachedRunner } from '@corvantile/state/runner/runner-records.ts';
import { useCallback, useEffect, useRef, useState } from 'react';
import { toast } from 'sonner';
import { useConfirmDialog } from '@/components/ui/use-confirm-dialog.ts';
import { getLocalizedErrorMessage, isAlreadyGone } from '@/lib/errors/api-error.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { useParams, useRouter } from '@/lib/navigation/navigation.ts';
import { reconnectRegistry } from '@/lib/realtime/reconnect-registry.ts';
import {
  type CachedRelayConnection,
  getRunner,
  type UpdateRunnerInput,
} from '@/lib/runners/runner-client.ts';
import { useRunnerStore, useRunners } from '@/lib/runners/runner-store.ts';
import { useLatestOnly } from '@/lib/session/latest-only.ts';

export interface LoadedRunner {
  runner: CachedRunner;
  relayConnections: CachedRelayConnection[];
  latestRunnerVersion: string;
}

type RunnerLoad =
  | { kind: 'loading' }
  | { kind: 'missing' }
  | { kind: 'failed'; reason: string }
  | ({ kind: 'loaded' } & LoadedRunner);

export function useRunnerDetail(t: Translator, runnerId: number) {
  const { org = '' } = useParams();
  const router = useRouter();
  const loads = useLatestOnly();
  const { confirm, dialogProps } = useConfirmDialog();
  const [state, setState] = useState<RunnerLoad>({ kind: 'loading' });
  const [refreshing, setRefreshing] = useState(false);
  const isShown = useIsShown();

  /** Gives the reason when what is on show could not be renewed. */
  const loadRunner = useCallback(async (): Promise<string | undefined> => {
    if (!Number.isSafeInteger(runnerId)) {
      setState({ kind: 'missing' });
      return;
    }
    const turn = loads.start();
    try {
      const { runner, relay_connections, latest_runner_version } = await getRunner(org, runnerId);
      if (!turn.accept()) return;
      setState(
        runner
          ? {
              kind: 'loaded',
              runner,
              relayConnections: relay_connections,
              latestRunnerVersion: latest_runner_version,
            }
          : { kind: 'missing' },
      );
    } catch (error) {
      console.error('Failed to load runner:', error);
      if (!turn.wanted()) return;
      const reason = getLocalizedErrorMessage(error, t, t('common.error'));
      const isGone = isAlreadyGone(error);
      // Whoever deleted it did so elsewhere: it must not be chosen again from this window's list.
      if (isGone) void useRunnerStore.getState().refetchShown();
      const next: RunnerLoad = isGone ? { kind: 'missing' } : { kind: 'failed', reason };
      // What is on show stays there when it can't be renewed.
      setState((current) => (current.kind === 'loaded' && next.kind === 'failed' ? current : next));
      return isGone ? undefined : reason;
    }
  }, [org, runnerId, loads, t]);

  useEffect(() => {
    void loadRunner();
    const job = { name: 'runner:detail', priority: 'deferred', fn: () => void loadRunner() } as const;
    return reconnectRegistry.register(job);
  }, [loadRunner]);

  useReloadOnNews(runnerId, loadRunner);

  const runner = state.kind === 'loaded' ? state.runner : undefined;
  const report = (error: unknown) => toast.error(getLocalizedErrorMessage(error, t, t('common.error')));

  const handleRefresh = async () => {
    setRefreshing(true);
    const reason = await loadRunner();
    setRefreshing(false);
    if (reason) toast.error(reason);
  };

  const saveChange = async (change: UpdateRunnerInput) => {
    await useRunnerStore.getState().updateRunner(runnerId, change);
    void loadRunner();
  };

  const handleToggleEnabled = async () => {
    if (!runner) return;
    try {
      await saveChange({ is_enabled: !runner.is_enabled });
    } catch (error) {
      report(error);
    }
  };

  const handleDelete = async () => {
    if (!runner) return;
    const confirmed = await confirm({
      variant: 'destructive',
      title: t('runners.detail.deleteDialog.title'),
      description: t('runners.detail.deleteDialog.description'),
      confirmText: t('common.delete'),
    });
    if (!confirmed) return;
    try {
      await useRunnerStore.getState().deleteRunner(runner.id);
      // Whoever has gone on to something else meanwhile stays there.
      if (isShown.current) router.push(`/${org}/infra?tab=runners`);
    } catch (error) {
      report(error);
    }
  };

  return {
    state,
    refreshing,
    loadRunner,
    handleRefresh,
    saveChange,
    handleToggleEnabled,
    handleDelete,
    deleteDialog: dialogProps,
  };
}

function useIsShown() {
  const isShown = useRef(false);
  useEffect(() => {
    isShown.current = true;
    return () => {
      isShown.current = false;
    };
  }, []);
  return isShown;
}

/** Events reach the list of runners; what they change there is read again for the open one. */
function useReloadOnNews(runnerId: number, reload: () => unknown): void {
  const listed = useRunners().find(({ id }) => id === runnerId);
  const news =
    listed &&
    [listed.status, listed.is_enabled, listed.current_pods, listed.runner_version, listed.updated_at].join();
  const known = useRef(news);
  useEffect(() => {
    if (known.current !== undefined && news !== undefined && known.current !== news) reload();
    known.current = news;
  }, [news, reload]);
}
