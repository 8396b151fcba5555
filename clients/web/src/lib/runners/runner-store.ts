// The organisation's runners, as this window last heard of them.

import { getRunnerState } from '@corvantile/desktop-adapter/service-registry.ts';
import {
  PatchCachedRunnerRequestSchema,
  RemoveCachedRunnerRequestSchema,
  SetCurrentRunnerRequestSchema,
} from '@corvantile/schema/runner_state';
import { encodeMessage } from '@corvantile/state/messages/encoded.ts';
import { type CachedRunner, runnerToProtoRunner } from '@corvantile/state/runner/runner-records.ts';
import { create } from 'zustand';
import { errorMessageOr } from '@/lib/errors/api-error.ts';
import { serviceChange } from '@/lib/errors/service-change.ts';
import { reconnectRegistry } from '@/lib/realtime/reconnect-registry.ts';
import { currentOrgSlug } from '@/lib/session/auth-store.ts';
import { latestOnly, whileOrgStays } from '@/lib/session/latest-only.ts';
import { type Id, id64 } from '@/lib/session/service-call.ts';
import { forgetWithOrganization } from '@/lib/workspace/organization-records.ts';
import {
  type CreateRunnerTokenInput,
  createRunnerToken,
  deleteRunner,
  getRunnerRaw,
  listAvailableRunnersRaw,
  listRunnersRaw,
  type UpdateRunnerInput,
  updateRunner,
} from './runner-client.ts';

export interface RunnerState {
  _tick: number;
  loading: boolean;
  /** A list was fetched at least once. */
  fetched: boolean;
  error: string | null;

  fetchRunners(status?: string): Promise<void>;
  fetchAvailableRunners(): Promise<void>;
  fetchRunner(id: Id): Promise<void>;
  updateRunner(id: Id, input: UpdateRunnerInput): Promise<CachedRunner>;
  deleteRunner(id: Id): Promise<void>;
  /** Gives the registration token. */
  createToken(input?: CreateRunnerTokenInput): Promise<string>;
  setCurrentRunner(runner: CachedRunner | null): void;
  clearError(): void;
}

export const useRunnerStore = create<RunnerState>()((set) => {
  const lists = latestOnly();
  const change = serviceChange(set);
  const tick = () => set((state) => ({ _tick: state._tick + 1 }));
  const keepError = (error: unknown, fallback: string) => set({ error: errorMessageOr(error, fallback) });

  return {
    _tick: 0,
    loading: false,
    fetched: false,
    error: null,

    async fetchRunners(status) {
      const turn = lists.start();
      set({ loading: true, error: null });
      try {
        const reply = await listRunnersRaw(currentOrgSlug(), { status });
        if (!turn.wanted()) return;
        getRunnerState().apply_fetched_runners(reply);
        set((state) => ({ fetched: true, _tick: state._tick + 1 }));
      } catch (error) {
        if (turn.wanted()) keepError(error, 'Failed to fetch runners');
      } finally {
        if (turn.newest()) set({ loading: false });
      }
    },

    async fetchAvailableRunners() {
      const wanted = whileOrgStays();
      try {
        const reply = await listAvailableRunnersRaw(currentOrgSlug());
        if (!wanted()) return;
        getRunnerState().apply_fetched_available_runners(reply);
        tick();
      } catch (error) {
        if (wanted()) keepError(error, 'Failed to fetch available runners');
      }
    },

    async fetchRunner(id) {
      const wanted = whileOrgStays();
      try {
        const reply = await getRunnerRaw(currentOrgSlug(), id);
        if (!wanted()) return;
        getRunnerState().apply_fetched_current_runner(reply);
        tick();
      } catch (error) {
        if (wanted()) keepError(error, 'Failed to fetch runner');
      }
    },

    updateRunner: (id, input) =>
      change('Failed to update runner', async () => {
        const wanted = whileOrgStays();
        const runner = await updateRunner(currentOrgSlug(), id, input);
        if (wanted()) {
          const fields = { runner: runnerToProtoRunner(runner) };
          getRunnerState().patch_cached_runner(encodeMessage(PatchCachedRunnerRequestSchema, fields));
          tick();
        }
        return runner;
      }),

    deleteRunner: (id) =>
      change('Failed to delete runner', async () => {
        await deleteRunner(currentOrgSlug(), id);
        const fields = { runnerId: id64(id) };
        getRunnerState().remove_cached_runner(encodeMessage(RemoveCachedRunnerRequestSchema, fields));
        tick();
      }),

    createToken: (input) =>
      change('Failed to create token', async () => (await createRunnerToken(currentOrgSlug(), input)).token),

    setCurrentRunner(runner) {
      const fields = { runner: runner ? runnerToProtoRunner(runner) : undefined };
      getRunnerState().set_current_runner_proto(encodeMessage(SetCurrentRunnerRequestSchema, fields));
      tick();
    },

    clearError: () => set({ error: null }),
  };
});

forgetWithOrganization(useRunnerStore, () => getRunnerState().cache.clear());

reconnectRegistry.register({
  name: 'runner:list',
  priority: 'immediate',
  fn: () => void useRunnerStore.getState().fetchRunners(),
});

export function useRunners(): readonly CachedRunner[] {
  return useRunnerStore(() => getRunnerState().cache.runners);
}

/** Runners that can take a new pod. */
export function useAvailableRunners(): readonly CachedRunner[] {
  return useRunnerStore(() => getRunnerState().cache.availableRunners);
}

/** The runner whose detail is open. */
export function useCurrentRunner(): CachedRunner | null {
  return useRunnerStore(() => getRunnerState().cache.currentRunner);
}
