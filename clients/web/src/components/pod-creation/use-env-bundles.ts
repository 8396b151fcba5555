// The user's environment bundles for an agent, and which of them a new pod gets.
import { useEffect, useMemo, useState } from 'react';
import { type EnvBundle, type EnvBundleKind, listEnvBundles } from '@/lib/agents/env-bundle-client.ts';
import { useLatestOnly } from '@/lib/session/latest-only.ts';
import { usePodCreationStore } from './last-choices.ts';

export interface EnvBundleEntry {
  id: number;
  name: string;
  agent_slug: string;
  kind: string;
  /** The one that is used when nothing else is chosen. */
  kind_primary: boolean;
  configured_fields?: string[];
}

export interface ChosenBundles {
  /** Empty for the agent's own sign-in. */
  credentialName: string;
  /** In merge order. */
  runtimeNames: readonly string[];
}

interface AgentBundles extends ChosenBundles {
  agentSlug: string;
  envBundles: readonly EnvBundleEntry[];
}

function entryOf(bundle: EnvBundle, agentSlug: string): EnvBundleEntry {
  return {
    id: Number(bundle.id),
    name: bundle.name,
    agent_slug: bundle.agentSlug || agentSlug,
    kind: bundle.kind,
    kind_primary: bundle.kindPrimary,
    configured_fields: bundle.configuredFields.length > 0 ? bundle.configuredFields : undefined,
  };
}

export async function listBundleEntries(kind: EnvBundleKind, agentSlug: string): Promise<EnvBundleEntry[]> {
  const { items } = await listEnvBundles({ kind, agentSlug });
  return items.map((bundle) => entryOf(bundle, agentSlug));
}

async function loadBundles(kind: EnvBundleKind, agentSlug: string): Promise<EnvBundleEntry[]> {
  try {
    return await listBundleEntries(kind, agentSlug);
  } catch (error) {
    console.error('Failed to load env bundles:', error);
    return [];
  }
}

/** The one used last while it is still there, else the primary one, else none. */
export function preferredCredential(bundles: readonly EnvBundleEntry[], last: string): string {
  const remembered = bundles.find((bundle) => last !== '' && bundle.name === last);
  return (remembered ?? bundles.find((bundle) => bundle.kind_primary))?.name ?? '';
}

/** Those used last that are still there, in their order; else the primary ones. */
export function preferredRuntimeBundles(
  bundles: readonly EnvBundleEntry[],
  last: readonly string[],
): string[] {
  const remembered = last.filter((name) => bundles.some((bundle) => bundle.name === name));
  if (remembered.length > 0) return remembered;
  return bundles.filter((bundle) => bundle.kind_primary).map((bundle) => bundle.name);
}

/** Without those that are gone. */
function stillThere({ credentialName, runtimeNames }: ChosenBundles, bundles: readonly EnvBundleEntry[]) {
  const isThere = (name: string) => bundles.some((bundle) => bundle.name === name);
  return {
    credentialName: isThere(credentialName) ? credentialName : '',
    runtimeNames: runtimeNames.filter(isThere),
  };
}

/**
 * What was loaded for another agent counts as nothing: a pod must never start with another agent's credentials. `chosen` is
 * what the person has chosen for this one; the form keeps it.
 */
export function useEnvBundles(
  selectedAgent: string | null,
  chosen: ChosenBundles | null,
  onChoose: (chosen: ChosenBundles) => void,
) {
  const [loaded, setLoaded] = useState<AgentBundles>();
  const loads = useLatestOnly();

  useEffect(() => {
    setLoaded(undefined);
    if (!selectedAgent) return;
    const turn = loads.start();
    const load = async () => {
      const [credentials, runtimes] = await Promise.all([
        loadBundles('credential', selectedAgent),
        loadBundles('runtime', selectedAgent),
      ]);
      if (!turn.newest()) return;
      const { lastCredentialName, lastRuntimeBundleNames } = usePodCreationStore.getState();
      setLoaded({
        agentSlug: selectedAgent,
        envBundles: [...credentials, ...runtimes],
        credentialName: preferredCredential(credentials, lastCredentialName),
        runtimeNames: preferredRuntimeBundles(runtimes, lastRuntimeBundleNames),
      });
    };
    void load();
    return () => loads.dropAll();
  }, [selectedAgent, loads]);

  const current = loaded?.agentSlug === selectedAgent ? loaded : undefined;
  const { credentialName, runtimeNames } = useMemo(
    () => (current && chosen ? stillThere(chosen, current.envBundles) : (current ?? NONE_CHOSEN)),
    [current, chosen],
  );
  return {
    envBundles: current?.envBundles ?? NONE,
    loadingBundles: selectedAgent !== null && !current,
    selectedCredentialName: credentialName,
    setSelectedCredentialName: (name: string) => onChoose({ credentialName: name, runtimeNames }),
    selectedRuntimeBundleNames: runtimeNames,
    setSelectedRuntimeBundleNames: (names: readonly string[]) =>
      onChoose({ credentialName, runtimeNames: names }),
  };
}

const NONE: readonly never[] = [];
const NONE_CHOSEN: ChosenBundles = { credentialName: '', runtimeNames: NONE };
