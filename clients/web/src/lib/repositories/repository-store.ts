// The organisation's repositories, as this window last fetched them.

import { getRepoState } from '@corvantile/desktop-adapter/service-registry.ts';
import type { CachedRepository } from '@corvantile/state/repository/repository-records.ts';
import { create } from 'zustand';
import { errorMessageOr } from '@/lib/errors/api-error.ts';
import { latestOnly } from '@/lib/session/latest-only.ts';
import { forgetWithOrganization } from '@/lib/workspace/organization-records.ts';
import { repositoryApi } from './repository-client.ts';

export interface RepositoryState {
  _tick: number;
  isLoading: boolean;
  /** A list was fetched at least once. */
  fetched: boolean;
  error: string | null;

  fetchRepositories(): Promise<void>;
  /** Rejects when the service refused; the list is unchanged then. */
  deleteRepository(id: number): Promise<void>;
}

export const useRepositoryStore = create<RepositoryState>()((set) => {
  const lists = latestOnly();
  const tick = () => set((state) => ({ _tick: state._tick + 1 }));

  return {
    _tick: 0,
    isLoading: false,
    fetched: false,
    error: null,

    async fetchRepositories() {
      const turn = lists.start();
      set({ isLoading: true, error: null });
      try {
        const reply = await repositoryApi.listRaw();
        if (!turn.wanted()) return;
        getRepoState().apply_fetched_repositories(reply);
        tick();
        set({ fetched: true });
      } catch (error) {
        if (turn.wanted()) set({ error: errorMessageOr(error, 'Failed to fetch repositories') });
      } finally {
        if (turn.newest()) set({ isLoading: false });
      }
    },

    async deleteRepository(id) {
      await repositoryApi.delete(id);
      getRepoState().remove_repository(String(id));
      tick();
    },
  };
});

forgetWithOrganization(useRepositoryStore, () => getRepoState().cache.clear());

export function useRepositories(): readonly CachedRepository[] {
  return useRepositoryStore(() => getRepoState().cache.repositories);
}
