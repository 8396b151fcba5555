// The environment bundles for a loop's agent: credentials first, then runtime bundles.
import { type EnvBundleEntry, listBundleEntries } from '@/components/pod-creation/use-env-bundles.ts';
import { useAsyncData } from '@/components/ui/use-async-data.ts';

export interface LoopEnvBundles {
  envBundles: readonly EnvBundleEntry[];
  loadingBundles: boolean;
  /** The lists could not be loaded: the loop keeps its bundles. */
  failed: boolean;
  reload: () => Promise<unknown>;
}

const NONE: readonly EnvBundleEntry[] = [];

export function useLoopEnvBundles(agentSlug: string | null): LoopEnvBundles {
  const load = async () => {
    const lists = await Promise.all([
      listBundleEntries('credential', agentSlug!),
      listBundleEntries('runtime', agentSlug!),
    ]);
    return { agentSlug, bundles: lists.flat() };
  };
  const { data, error, refetch } = useAsyncData(load, [agentSlug], { enabled: agentSlug !== null });
  const bundles = data?.agentSlug === agentSlug ? data.bundles : undefined;
  const failed = error !== undefined;
  return {
    envBundles: bundles ?? NONE,
    loadingBundles: agentSlug !== null && !bundles && !failed,
    failed,
    reload: refetch,
  };
}
