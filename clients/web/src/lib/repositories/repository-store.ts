// The organisation's repositories, as this window last fetched them.

import { getRepoState } from '@corvantile/desktop-adapter/service-registry.ts';
import type { CachedRepository } from '@corvantile/state/repository/repository-records.ts';
import { create } from 'zustand';
import { isAlreadyGone } from '@/lib/errors/api-error.ts';
import { reconnectRegistry } from '@/lib/realtime/reconnect-registry.ts';
import { whileOrgStays } from '@/lib/requests/latest-only.ts';
import { type SharedFetchOptions, sharedReading } from '@/lib/requests/shared-reading.ts';
import { type FetchFailures, type FetchOptions, shownFetch } from '@/lib/requests/shown-fetch.ts';
import { forgetWithOrganization } from '@/lib/workspace/organization-records.ts';
import {
  type CreateRepositoryInput,
  repositoryApi,
  type UpdateRepositoryInput,
} from './repository-client.ts';

export interface RepositoryState {
  _tick: number;
  isLoading: boolean;
  /** A list was fetched at least once. */
  fetched: boolean;
  error: string | null;
  failures: FetchFailures<'list'>;

  fetchRepositories(options?: FetchOptions): Promise<void>;
  /** For a screen that opens: does nothing when the list has just been fetched, and shares a request that is under way. */
  ensureRepositories(options?: SharedFetchOptions): Promise<void>;
  /** Changes reject when the service refuses. The list is unchanged then. */
  createRepository(input: CreateRepositoryInput): Promise<CachedRepository>;
  updateRepository(id: number, input: UpdateRepositoryInput): Promise<CachedRepository>;
  /** A repository that a colleague has deleted before is off the list as well. */
  deleteRepository(id: number): Promise<void>;
}

export const useRepositoryStore = create<RepositoryState>()((set, get) => {
  const fetchList = shownFetch(set, {
    what: 'list',
    flag: 'isLoading',
    fallback: 'Failed to fetch repositories',
  });
  const tick = () => set((state) => ({ _tick: state._tick + 1 }));
  const readings = sharedReading();

  return {
    _tick: 0,
    isLoading: false,
    fetched: false,
    error: null,
    failures: {},

    fetchRepositories: (options) =>
      readings.start(options, (taken) =>
        fetchList(options, repositoryApi.listRaw, (reply) => {
          getRepoState().apply_fetched_repositories(reply);
          taken();
          set((state) => ({ fetched: true, _tick: state._tick + 1 }));
        }),
      ),
    ensureRepositories: (options) => readings.find(options) ?? get().fetchRepositories(options),

    async createRepository(input) {
      const created = await repositoryApi.create(input);
      void get().fetchRepositories({ silent: true });
      return created;
    },

    async updateRepository(id, input) {
      const updated = await repositoryApi.update(id, input);
      void get().fetchRepositories({ silent: true });
      return updated;
    },

    async deleteRepository(id) {
      const wanted = whileOrgStays();
      try {
        await repositoryApi.delete(id);
      } catch (error) {
        if (!isAlreadyGone(error)) throw error;
      }
      if (!wanted()) return;
      getRepoState().remove_repository(String(id));
      tick();
    },
  };
});

/** Nothing can have been missed before the first connection. */
let isFirstConnection = true;

forgetWithOrganization(useRepositoryStore, () => {
  getRepoState().cache.clear();
  isFirstConnection = true;
});

reconnectRegistry.register({
  name: 'repository:list',
  priority: 'low',
  fn: () => {
    const { fetched, failures, fetchRepositories, ensureRepositories } = useRepositoryStore.getState();
    const read = isFirstConnection ? ensureRepositories : fetchRepositories;
    isFirstConnection = false;
    // After a failure, a screen may still be waiting for the list.
    if (fetched || failures.list) void read({ silent: true });
  },
});

export function useRepositories(): readonly CachedRepository[] {
  return useRepositoryStore(() => getRepoState().cache.repositories);
}
