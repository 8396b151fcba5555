// The choices for a new pod: the runners that are online, the agents that they offer, and the repositories.
import type { CachedRunner } from '@corvantile/state/runner/runner-records.ts';
import { useEffect, useRef, useState } from 'react';
import { useAsyncData } from '@/components/ui/use-async-data.ts';
import type { AgentRecord } from '@/lib/agents/agent-client.ts';
import { listOfferedAgents } from '@/lib/agents/offered-agents.ts';
import { useRepositories, useRepositoryStore } from '@/lib/repositories/repository-store.ts';
import { listRunners } from '@/lib/runners/runner-client.ts';
import { useRunnerStore, useRunners } from '@/lib/runners/runner-store.ts';
import { useCurrentOrg } from '@/lib/session/auth-store.ts';

/** The agents of the chosen runner. Without one, or if it doesn't list its agents, those of all runners. */
export function agentsOfRunners(
  agents: readonly AgentRecord[],
  runners: readonly CachedRunner[],
  selectedRunner: CachedRunner | null,
): AgentRecord[] {
  const offered = selectedRunner?.available_agents?.length
    ? selectedRunner.available_agents
    : runners.flatMap((runner) => runner.available_agents ?? []);
  return agents.filter(({ slug }) => offered.includes(slug));
}

const NONE: readonly never[] = [];
const isOnline = ({ status }: CachedRunner) => status === 'online';

/** A list of the current organisation. It keeps what it held when it can't be loaded again. */
function useOrganizationList<Item>(enabled: boolean, load: (orgSlug: string) => Promise<readonly Item[]>) {
  const orgSlug = useCurrentOrg()?.slug ?? '';
  const { data, error, refetch, renew } = useAsyncData(
    async () => ({ orgSlug, items: await load(orgSlug) }),
    [orgSlug],
    {
      enabled,
      keepPreviousData: true,
      onError: (failure) => console.error('Failed to load pod creation data:', failure),
    },
  );
  const items = data?.orgSlug === orgSlug ? data.items : undefined;
  return { items, error: items ? undefined : error, refetch, renew };
}

async function listOnlineRunners(orgSlug: string): Promise<CachedRunner[]> {
  return (await listRunners(orgSlug)).items.filter(isOnline);
}

/** Fetches them into their store, from which the form reads them. */
async function loadRepositories(): Promise<never[]> {
  await useRepositoryStore.getState().fetchRepositories();
  const { fetched, failures } = useRepositoryStore.getState();
  if (!fetched) throw new Error(failures.list);
  return [];
}

/** `needsRepositories`: for a ticket's pod, which must not start without the ticket's code. */
export function usePodCreationData(enabled: boolean, needsRepositories = false) {
  const [selectedRunnerId, setSelectedRunnerId] = useState<number | null>(null);
  const repositories = useRepositories();
  const runnerList = useOrganizationList(enabled, listOnlineRunners);
  const agentList = useOrganizationList(enabled, listOfferedAgents);
  const repositoryList = useOrganizationList(enabled, loadRepositories);
  const { items: runners = NONE } = runnerList;
  const { items: agents = NONE } = agentList;
  const all = [runnerList, agentList, repositoryList];
  const needed = needsRepositories ? all : [runnerList, agentList];
  const loading = needed.some(({ items, error }) => !items && !error);
  const error = needed.find((list) => list.error)?.error;
  const reload = () => Promise.all(all.map((list) => list.refetch()));
  /** Fetches in the background. */
  const refresh = () => Promise.all(all.map((list) => list.renew()));
  const latestRefresh = useRef(refresh);
  latestRefresh.current = refresh;

  useEffect(() => {
    if (!enabled) setSelectedRunnerId(null);
  }, [enabled]);

  // While no runner is online, the lists are loaded again as soon as an event tells of one, even if that event came before
  // the first reply.
  const heardOf = useRunners().filter(isOnline);
  const heardIds = heardOf.map(({ id }) => id).join();
  const loadedAfter = useRef(heardIds);
  const isWaiting = !loading && runners.length === 0;
  useEffect(() => {
    if (!isWaiting || !heardIds || heardIds === loadedAfter.current) return;
    loadedAfter.current = heardIds;
    void latestRefresh.current();
  }, [isWaiting, heardIds]);
  const listIsKnown = useRunnerStore(({ fetched }) => fetched);

  const selectedRunner = runners.find((runner) => runner.id === selectedRunnerId) ?? null;
  const availableAgents = agentsOfRunners(agents, runners, selectedRunner);
  return {
    runners,
    /** No runner is online; while the list loads, according to the runner store. */
    lacksRunners: loading ? listIsKnown && heardOf.length === 0 : error === undefined && runners.length === 0,
    agents,
    repositories,
    loading,
    error,
    reload,
    refresh,
    selectedRunner,
    setSelectedRunnerId,
    availableAgents,
  };
}
