// What a new pod can be made of: the runners that are online, the agents that they offer, and the repositories.
import type { CachedRunner } from '@corvantile/state/runner/runner-records.ts';
import { useCallback, useEffect, useRef, useState } from 'react';
import type { AgentRecord } from '@/lib/agents/agent-client.ts';
import { listOfferedAgents } from '@/lib/agents/offered-agents.ts';
import { useRepositories, useRepositoryStore } from '@/lib/repositories/repository-store.ts';
import { listRunners } from '@/lib/runners/runner-client.ts';
import { useRunnerStore, useRunners } from '@/lib/runners/runner-store.ts';
import { currentOrgSlug } from '@/lib/session/auth-store.ts';
import { useLatestOnly } from '@/lib/session/latest-only.ts';

/** The agents of the runner; those of any runner while none is chosen, or when it doesn't say which it has. */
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

const isOnline = ({ status }: CachedRunner) => status === 'online';

/** `needsRepositories`: for a ticket's pod, which must not start without the ticket's code. */
export function usePodCreationData(enabled: boolean, needsRepositories = false) {
  const [runners, setRunners] = useState<readonly CachedRunner[]>([]);
  const [agents, setAgents] = useState<readonly AgentRecord[]>([]);
  const [loading, setLoading] = useState(true);
  /** Why a list could not be loaded. It keeps what it held before. */
  const [error, setError] = useState<unknown>();
  const [selectedRunnerId, setSelectedRunnerId] = useState<number | null>(null);
  const repositories = useRepositories();
  const loads = useLatestOnly();

  /** In the background the form stays as it is until something better is there. */
  const load = useCallback(
    async (where: 'in sight' | 'in the background') => {
      const isInSight = where === 'in sight';
      const turn = loads.start();
      const repositoriesRead = useRepositoryStore.getState().fetchRepositories();
      if (isInSight) {
        setLoading(true);
        setError(undefined);
      }
      const orgSlug = currentOrgSlug();
      const [runnerList, agentList] = await Promise.allSettled([
        listRunners(orgSlug),
        listOfferedAgents(orgSlug),
        needsRepositories && repositoriesRead,
      ]);
      if (!turn.wanted()) return;
      for (const list of [runnerList, agentList]) {
        if (list.status === 'fulfilled') continue;
        console.error('Failed to load pod creation data:', list.reason);
        if (isInSight) setError(list.reason);
      }
      const { fetched, error: repositoryError } = useRepositoryStore.getState();
      if (isInSight && needsRepositories && !fetched) setError(new Error(repositoryError ?? undefined));
      if (runnerList.status === 'fulfilled') {
        setRunners(runnerList.value.items.filter(isOnline));
      }
      if (agentList.status === 'fulfilled') setAgents(agentList.value);
      setLoading(false);
    },
    [loads, needsRepositories],
  );
  const reload = useCallback(() => load('in sight'), [load]);
  const refresh = useCallback(() => load('in the background'), [load]);

  useEffect(() => {
    if (enabled) void reload();
    else setSelectedRunnerId(null);
    return () => loads.dropAll();
  }, [enabled, reload, loads]);

  // Without a runner, the lists are read again as soon as an event tells of one, also if it came before the first reply.
  const heardOf = useRunners().filter(isOnline);
  const heardIds = heardOf.map(({ id }) => id).join();
  const loadedAfter = useRef(heardIds);
  const isWaiting = !loading && runners.length === 0;
  useEffect(() => {
    if (!isWaiting || !heardIds || heardIds === loadedAfter.current) return;
    loadedAfter.current = heardIds;
    void refresh();
  }, [isWaiting, heardIds, refresh]);
  const listIsKnown = useRunnerStore(({ fetched }) => fetched);

  const selectedRunner = runners.find((runner) => runner.id === selectedRunnerId) ?? null;
  const availableAgents = agentsOfRunners(agents, runners, selectedRunner);
  return {
    runners,
    /** No runner is online. While the list loads, as far as this window has heard. */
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
