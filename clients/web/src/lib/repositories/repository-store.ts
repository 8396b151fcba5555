// The organisation's repositories, as this window last fetched them.

import { getRepoState } from '@corvantile/desktop-adapter/service-registry.ts';
import type { CachedRepository } from '@corvantile/state/repository/repository-records.ts';
import { create } from 'zustand';
import { reconnectRegistry } from '@/lib/realtime/reconnect-registry.ts';
import { type FetchOptions, shownFetch } from '@/lib/session/shown-fetch.ts';
import { forgetWithOrganization } from '@/lib/workspace/organization-records.ts';
import { repositoryApi } from './repository-client.ts';

export interface RepositoryState {
  _tick: number;
  isLoading: boolean;
  /** A list was fetched at least once. */
  fetched: boolean;
  error: string | null;

  fetchRepositories(options?: FetchOptions): Promise<void>;
  /** Rejects when the service refused; the list is unchanged then. */
  deleteRepository(id: number): Promise<void>;
}

export const useRepositoryStore = create<RepositoryState>()((set) => {
  const fetchList = shownFetch(set, 'isLoading', 'Failed to fetch repositories');
  const tick = () => set((state) => ({ _tick: state._tick + 1 }));

  return {
    _tick: 0,
    isLoading: false,
    fetched: false,
    error: null,

    fetchRepositories: (options) =>
      fetchList(options, repositoryApi.listRaw, (reply) => {
        getRepoState().apply_fetched_repositories(reply);
        set((state) => ({ fetched: true, _tick: state._tick + 1 }));
      }),

    async deleteRepository(id) {
      await repositoryApi.delete(id);
      getRepoState().remove_repository(String(id));
      tick();
    },
  };
});

forgetWithOrganization(useRepositoryStore, () => getRepoState().cache.clear());

reconnectRegistry.register({
  name: 'repository:list',
  priority: 'low',
  fn: () => {
    const { fetched, fetchRepositories } = useRepositoryStore.getState();
    if (fetched) void fetchRepositories({ silent: true });
  },
});

export function useRepositories(): readonly CachedRepository[] {
  return useRepositoryStore(() => getRepoState().cache.repositories);
}
