// The user's environment bundles for an agent, and which of them a new pod gets.
import { useMemo } from 'react';
import { useAsyncData } from '@/components/ui/use-async-data.ts';
import { type EnvBundle, type EnvBundleKind, listEnvBundles } from '@/lib/agents/env-bundle-client.ts';
import { useCurrentOrg } from '@/lib/session/auth-store.ts';
import { usePodCreationStore } from './last-choices.ts';

export interface EnvBundleEntry {
  id: number;
  name: string;
  agent_slug: string;
  kind: string;
  /** The default of its kind. */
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

/** The bundle used last if it still exists, else the primary one, else none. */
export function preferredCredential(bundles: readonly EnvBundleEntry[], last: string): string {
  const remembered = bundles.find((bundle) => last !== '' && bundle.name === last);
  return (remembered ?? bundles.find((bundle) => bundle.kind_primary))?.name ?? '';
}

/** The bundles used last that still exist, in their order; else the primary ones. */
export function preferredRuntimeBundles(
  bundles: readonly EnvBundleEntry[],
  last: readonly string[],
): string[] {
  const remembered = last.filter((name) => bundles.some((bundle) => bundle.name === name));
  if (remembered.length > 0) return remembered;
  return bundles.filter((bundle) => bundle.kind_primary).map((bundle) => bundle.name);
}

/** Leaves out bundles that no longer exist. */
function withoutDeleted({ credentialName, runtimeNames }: ChosenBundles, bundles: readonly EnvBundleEntry[]) {
  const isThere = (name: string) => bundles.some((bundle) => bundle.name === name);
  return {
    credentialName: isThere(credentialName) ? credentialName : '',
    runtimeNames: runtimeNames.filter(isThere),
  };
}

/** The agent's bundles, with the default choice for a new pod. */
async function loadAgentBundles(agentSlug: string): Promise<AgentBundles> {
  const [credentials, runtimes] = await Promise.all([
    loadBundles('credential', agentSlug),
    loadBundles('runtime', agentSlug),
  ]);
  const { lastCredentialName, lastRuntimeBundleNames } = usePodCreationStore.getState();
  return {
    agentSlug,
    envBundles: [...credentials, ...runtimes],
    credentialName: preferredCredential(credentials, lastCredentialName),
    runtimeNames: preferredRuntimeBundles(runtimes, lastRuntimeBundleNames),
  };
}

/**
 * While another agent's bundles are being loaded there are none: a pod must never start with another agent's credentials.
 * `chosen` is what the user has chosen for this agent; the form keeps it.
 */
export function useEnvBundles(
  selectedAgent: string | null,
  chosen: ChosenBundles | null,
  onChoose: (chosen: ChosenBundles) => void,
) {
  const orgSlug = useCurrentOrg()?.slug;
  const { data } = useAsyncData(() => loadAgentBundles(selectedAgent!), [selectedAgent, orgSlug], {
    enabled: selectedAgent !== null,
  });
  const current = data?.agentSlug === selectedAgent ? data : undefined;
  const { credentialName, runtimeNames } = useMemo(
    () => (current && chosen ? withoutDeleted(chosen, current.envBundles) : (current ?? NONE_CHOSEN)),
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
