// The choices for the last pod, as defaults for the next one. All windows share them.
import { create } from 'zustand';
import { createJSONStorage, persist } from 'zustand/middleware';
import { restoredState } from '@/lib/layout/restored-state.ts';

export interface LastPodChoices {
  lastAgentSlug: string | null;
  lastRepositoryId: number | null;
  /** Empty for the agent's own sign-in. */
  lastCredentialName: string;
  /** In merge order. */
  lastRuntimeBundleNames: string[];
  lastBranchName: string | null;
}

export interface PodCreationState extends LastPodChoices {
  setLastChoices: (choices: Partial<LastPodChoices>) => void;
}

const VERSION = 3;

/** Older versions had one kind of bundles, whose names are no longer valid. */
function migrate(stored: unknown, version: number): LastPodChoices {
  if (version >= VERSION) return stored as LastPodChoices;
  const { lastBundleName: _one, lastBundleNames: _several, ...kept } = stored as Record<string, unknown>;
  return { ...(kept as unknown as LastPodChoices), lastCredentialName: '', lastRuntimeBundleNames: [] };
}

export const usePodCreationStore = create<PodCreationState>()(
  persist(
    (set) => ({
      lastAgentSlug: null,
      lastRepositoryId: null,
      lastCredentialName: '',
      lastRuntimeBundleNames: [],
      lastBranchName: null,
      setLastChoices: (choices) => set(choices),
    }),
    {
      name: 'corvantile-pod-creation',
      version: VERSION,
      storage: createJSONStorage(() => window.localStorage),
      migrate,
      merge: restoredState,
      partialize: ({ setLastChoices: _action, ...choices }): LastPodChoices => choices,
    },
  ),
);
