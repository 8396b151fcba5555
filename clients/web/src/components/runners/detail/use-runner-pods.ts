// The pods that ran on a runner, a page at a time, and what is left of their folders there.
import type { CachedPod } from '@corvantile/state/pod/pod-records.ts';
import type { CachedRunner } from '@corvantile/state/runner/runner-records.ts';
import { useCallback, useEffect, useState } from 'react';
import { toast } from 'sonner';
import { getLocalizedErrorMessage } from '@/lib/errors/api-error.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { runnerApi } from '@/lib/runners/runner-api.ts';
import type { CachedSandboxStatus } from '@/lib/runners/runner-client.ts';
import { useLatestOnly } from '@/lib/session/latest-only.ts';
import { isInactive, lastPageOffset, PAGE_SIZE } from './runner-pods.ts';

interface PodPage {
  pods: readonly CachedPod[];
  total: number;
  /** Of the first pod; the page on show, while another one is loading. */
  offset: number;
}

interface WantedPage {
  /** Empty for all. */
  status: string;
  offset: number;
}

export function useRunnerPods(t: Translator, runner: CachedRunner | undefined, isShown: boolean) {
  const loads = useLatestOnly();
  const queries = useLatestOnly();
  const [wanted, setWanted] = useState<WantedPage>({ status: '', offset: 0 });
  const [page, setPage] = useState<PodPage>();
  const [failure, setFailure] = useState<string>();
  const [loading, setLoading] = useState(false);
  const [loadingSandbox, setLoadingSandbox] = useState(false);
  const [sandboxes, setSandboxes] = useState<ReadonlyMap<string, CachedSandboxStatus>>(new Map());
  const runnerId = runner?.id;

  const loadPods = useCallback(async () => {
    if (runnerId === undefined) return;
    const turn = loads.start();
    const { status, offset } = wanted;
    setLoading(true);
    try {
      const { items, total } = await runnerApi.listPods(runnerId, {
        ...(status && { status }),
        limit: PAGE_SIZE,
        offset,
      });
      if (!turn.accept()) return;
      setFailure(undefined);
      // The pods of this page have gone since: the last page that there is takes its place.
      if (items.length === 0 && total > 0 && offset > 0)
        return setWanted({ status, offset: lastPageOffset(total) });
      setPage({ pods: items, total, offset });
    } catch (error) {
      console.error('Failed to load pods:', error);
      if (turn.wanted()) setFailure(getLocalizedErrorMessage(error, t, t('common.error')));
    } finally {
      if (turn.newest()) setLoading(false);
    }
  }, [runnerId, wanted, loads, t]);

  // A pod that started or ended here shows at once.
  const livePods = runner?.current_pods;
  // biome-ignore lint/correctness/useExhaustiveDependencies: the number of running pods asks for the page again
  useEffect(() => {
    if (isShown) void loadPods();
  }, [isShown, loadPods, livePods]);

  const refreshSandboxes = async () => {
    const podKeys = (page?.pods ?? []).filter(isInactive).map((pod) => pod.pod_key);
    if (runner?.status !== 'online' || podKeys.length === 0) return;
    const turn = queries.start();
    setLoadingSandbox(true);
    try {
      const reply = await runnerApi.querySandboxes(runner.id, podKeys);
      if (turn.accept()) setSandboxes(new Map(reply.sandboxes.map((sandbox) => [sandbox.pod_key, sandbox])));
    } catch (error) {
      console.error('Failed to query sandbox status:', error);
      if (turn.wanted()) toast.error(getLocalizedErrorMessage(error, t, t('common.error')));
    } finally {
      if (turn.newest()) setLoadingSandbox(false);
    }
  };

  return {
    page,
    failure,
    loading,
    loadPods,
    status: wanted.status,
    /** Another filter begins at its first page. */
    setStatus: (status: string) => setWanted({ status, offset: 0 }),
    setOffset: (offset: number) => setWanted((current) => ({ ...current, offset })),
    sandboxes,
    loadingSandbox,
    refreshSandboxes,
  };
}

export type RunnerPods = ReturnType<typeof useRunnerPods>;
