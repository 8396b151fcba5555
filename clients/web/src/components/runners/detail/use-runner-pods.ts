// The pods that ran on a runner, a page at a time, and the state of their sandboxes.
import type { CachedPod } from '@corvantile/state/pod/pod-records.ts';
import type { CachedRunner } from '@corvantile/state/runner/runner-records.ts';
import { useState } from 'react';
import { toast } from 'sonner';
import { useAsyncData } from '@/components/ui/use-async-data.ts';
import { getLocalizedErrorMessage } from '@/lib/errors/api-error.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { runnerApi } from '@/lib/runners/runner-api.ts';
import type { CachedSandboxStatus } from '@/lib/runners/runner-client.ts';
import { isInactive, lastPageOffset, PAGE_SIZE } from './runner-pods.ts';

interface PodPage {
  pods: readonly CachedPod[];
  total: number;
  /** Of the first pod. */
  offset: number;
  /** What the user had chosen. */
  wanted: WantedPage;
}

interface WantedPage {
  /** Empty for all. */
  status: string;
  offset: number;
}

async function loadPage(runnerId: number, wanted: WantedPage, offset = wanted.offset): Promise<PodPage> {
  const { status } = wanted;
  const options = { ...(status && { status }), limit: PAGE_SIZE, offset };
  const { items, total } = await runnerApi.listPods(runnerId, options);
  // The list has become shorter: show its last page.
  const last = lastPageOffset(total);
  if (items.length === 0 && total > 0 && last < offset) return loadPage(runnerId, wanted, last);
  return { pods: items, total, offset, wanted };
}

const NO_SANDBOXES: ReadonlyMap<string, CachedSandboxStatus> = new Map();

export function useRunnerPods(t: Translator, runner: CachedRunner | undefined, isShown: boolean) {
  const [wanted, setWanted] = useState<WantedPage>({ status: '', offset: 0 });
  const runnerId = runner?.id ?? 0;
  const reasonOf = (error: Error) => getLocalizedErrorMessage(error, t, t('common.error'));
  const { data, loading, error, refetch } = useAsyncData(
    () => loadPage(runnerId, wanted),
    // Fetched again when a pod has started or ended.
    [runnerId, wanted, runner?.current_pods],
    {
      enabled: isShown && runner !== undefined,
      keepPreviousData: true,
      onError: (failure) => console.error('Failed to load pods:', failure),
    },
  );

  const loadPods = async () => {
    const failure = await refetch();
    // The old rows stay on show, so only a toast tells of the failure.
    if (failure && data?.wanted === wanted) toast.error(reasonOf(failure));
  };

  /** A new array for each request of the user. */
  const [queried, setQueried] = useState<readonly string[]>([]);
  const sandboxes = useAsyncData(
    async () => {
      const reply = await runnerApi.querySandboxes(runnerId, [...queried]);
      return new Map(reply.sandboxes.map((sandbox) => [sandbox.pod_key, sandbox]));
    },
    [queried],
    {
      enabled: queried.length > 0,
      keepPreviousData: true,
      onError(failure) {
        console.error('Failed to query sandbox status:', failure);
        toast.error(reasonOf(failure));
      },
    },
  );

  return {
    /** The former page stays while another one is loading, but not when that has failed: its pods have another status. */
    page: error && data?.wanted !== wanted ? undefined : data,
    failure: error && reasonOf(error),
    loading,
    loadPods,
    status: wanted.status,
    /** Another filter begins at its first page. */
    setStatus: (status: string) => setWanted({ status, offset: 0 }),
    setOffset: (offset: number) => setWanted((current) => ({ ...current, offset })),
    sandboxes: sandboxes.data ?? NO_SANDBOXES,
    loadingSandbox: sandboxes.loading,
    refreshSandboxes() {
      if (runner?.status !== 'online') return;
      setQueried((data?.pods ?? []).filter(isInactive).map((pod) => pod.pod_key));
    },
  };
}

export type RunnerPods = ReturnType<typeof useRunnerPods>;
