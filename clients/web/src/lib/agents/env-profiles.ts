// The user's environment bundles in the form that settings screens use.
import { changedFields, withChangedValues } from '@/lib/requests/changed-fields.ts';
import {
  createEnvBundle,
  type EnvBundle,
  type EnvBundleKind,
  listEnvBundles,
  updateEnvBundle,
} from './env-bundle-client.ts';

/** A credential profile or a group of runtime variables. */
export interface EnvProfile {
  id: number;
  agent_slug: string;
  name: string;
  description?: string;
  /** New pods get it unless another one is chosen. */
  is_default: boolean;
  is_active: boolean;
  /** Names of the variables that are set. */
  configured_fields?: string[];
  /** The values of variables that are no secrets. */
  configured_values?: Readonly<Record<string, string>>;
  created_at: string;
  updated_at: string;
}

export function bundleToProfile(bundle: EnvBundle, agentSlug = ''): EnvProfile {
  const { configuredFields, configuredValues } = bundle;
  return {
    id: Number(bundle.id),
    agent_slug: bundle.agentSlug ?? agentSlug,
    name: bundle.name,
    description: bundle.description,
    is_default: bundle.kindPrimary,
    is_active: bundle.isActive,
    configured_fields: configuredFields.length > 0 ? configuredFields : undefined,
    configured_values: Object.keys(configuredValues).length > 0 ? configuredValues : undefined,
    created_at: bundle.createdAt,
    updated_at: bundle.updatedAt,
  };
}

export function getConfiguredKeys({
  configured_fields = [],
  configured_values = {},
}: Pick<EnvProfile, 'configured_fields' | 'configured_values'>): string[] {
  return [...new Set([...configured_fields, ...Object.keys(configured_values)])].sort();
}

export interface ProfileInput {
  name: string;
  description: string;
  /** For credentials only the changes, with an empty text to delete; for runtime variables the whole set. */
  data: Record<string, string>;
}

export async function saveEnvProfile(
  kind: EnvBundleKind,
  agentSlug: string,
  { name, description, data }: ProfileInput,
  editing: EnvProfile | undefined,
): Promise<EnvProfile> {
  if (!editing) {
    const created = await createEnvBundle({
      agentSlug,
      name,
      description: description || undefined,
      kind,
      data,
    });
    return bundleToProfile(created, agentSlug);
  }
  const opened = { name: editing.name, description: editing.description ?? '' };
  const changed = {
    ...changedFields(opened, { name, description }),
    ...(await changedData(kind, data, editing)),
  };
  return bundleToProfile(await updateEnvBundle(BigInt(editing.id), changed), agentSlug);
}

async function changedData(kind: EnvBundleKind, data: ProfileInput['data'], editing: EnvProfile) {
  const opened = kind === 'runtime' ? (editing.configured_values ?? {}) : {};
  if (Object.keys(changedFields(opened, data)).length === 0) return { hasData: false };
  if (kind === 'credential') return { hasData: true, data };
  // The service takes a group's variables as a whole: what another window has changed meanwhile must stay.
  const { items } = await listEnvBundles({ kind, agentSlug: editing.agent_slug || undefined });
  const latest = items.find(({ id }) => Number(id) === editing.id)?.configuredValues ?? opened;
  return { hasData: true, data: withChangedValues(latest, opened, data) };
}
