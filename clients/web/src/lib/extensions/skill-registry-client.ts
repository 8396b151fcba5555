// The git repositories from which the market takes its skills: those of the platform, and the organisation's own.
import {
  type SkillRegistry as SkillRegistryMessage,
  type SkillRegistryOverride as SkillRegistryOverrideMessage,
  SkillRegistryService,
} from '@corvantile/schema/extension';
import { callList } from '@/lib/requests/list-call.ts';
import { call, type Id, id64, type Page, pageOf } from '@/lib/requests/service-call.ts';

const methods = SkillRegistryService.method;

export interface SkillRegistry {
  id: number;
  /** Null for a platform registry, which all organisations share. */
  organization_id: number | null;
  repository_url: string;
  branch: string;
  source_type: string;
  detected_type: string;
  compatible_agents: string[];
  /** "none", "github_pat", "gitlab_pat" or "ssh_key". */
  auth_type: string;
  /**
   * Null when the message carries no time of a sync; otherwise the service's text, not parsed into
   * a date.
   */
  last_synced_at: string | null;
  sync_status: string;
  /**
   * Empty when the service reports no error, so a plain truth test is enough to decide whether to
   * show it.
   */
  sync_error: string;
  skill_count: number;
  is_active: boolean;
}

/** Whether a platform registry is switched off for the organisation. */
export interface SkillRegistryOverride {
  id: number;
  organization_id: number;
  /**
   * The platform registry that is meant; `id` above belongs to the override itself.
   */
  registry_id: number;
  is_disabled: boolean;
  created_at: string;
  updated_at: string;
}

/**
 * The fields carry the message's own names, because `createSkillRegistry` spreads the object
 * straight into the request. Renaming one here breaks that link.
 */
export interface NewSkillRegistry {
  repositoryUrl: string;
  branch?: string;
  sourceType?: string;
  compatibleAgents?: string[];
  authType?: string;
  /** The service never sends it back. */
  authCredential?: string;
}

/**
 * Absent values are settled here: the organisation and the last sync become null, the detected
 * type and the sync error become ''. `compatible_agents` is the message's own array, not a copy,
 * so changing it in place changes the message too.
 */
export function fromProtoSkillRegistry(registry: SkillRegistryMessage): SkillRegistry {
  return {
    id: Number(registry.id),
    organization_id: registry.organizationId === undefined ? null : Number(registry.organizationId),
    repository_url: registry.repositoryUrl,
    branch: registry.branch,
    source_type: registry.sourceType,
    detected_type: registry.detectedType ?? '',
    compatible_agents: registry.compatibleAgents,
    auth_type: registry.authType,
    last_synced_at: registry.lastSyncedAt ?? null,
    sync_status: registry.syncStatus,
    sync_error: registry.syncError ?? '',
    skill_count: registry.skillCount,
    is_active: registry.isActive,
  };
}

export function fromProtoOverride(override: SkillRegistryOverrideMessage): SkillRegistryOverride {
  return {
    id: Number(override.id),
    organization_id: Number(override.organizationId),
    registry_id: Number(override.registryId),
    is_disabled: override.isDisabled,
    created_at: override.createdAt,
    updated_at: override.updatedAt,
  };
}

/** All registries, unless a page is asked for. */
export async function listSkillRegistries(
  orgSlug: string,
  { offset, limit }: { offset?: number; limit?: number } = {},
): Promise<Page<SkillRegistry>> {
  // Without options both values are undefined, which is how a request for everything looks. It
  // goes through `callList`, where the other requests in this module use `call`.
  const fields = { orgSlug, offset, limit };
  const reply = await callList(methods.listSkillRegistries, fields);
  return pageOf(reply, fromProtoSkillRegistry);
}

export async function createSkillRegistry(
  orgSlug: string,
  registry: NewSkillRegistry,
): Promise<SkillRegistry> {
  // The credential, if given, goes out with the other fields, but the result has no field for it.
  // A form that edits a registry therefore can't prefill it.
  return fromProtoSkillRegistry(await call(methods.createSkillRegistry, { orgSlug, ...registry }));
}

export async function syncSkillRegistry(orgSlug: string, id: Id): Promise<SkillRegistry> {
  // The result is the registry as the service describes it in its reply, so `sync_status` and
  // `sync_error` should be read from there and not from an older copy.
  return fromProtoSkillRegistry(await call(methods.syncSkillRegistry, { orgSlug, id: id64(id) }));
}

export async function deleteSkillRegistry(orgSlug: string, id: Id): Promise<void> {
  await call(methods.deleteSkillRegistry, { orgSlug, id: id64(id) });
}

/** Gives all overrides of the organisation. */
export async function togglePlatformRegistry(
  orgSlug: string,
  id: Id,
  disabled: boolean,
): Promise<{ overrides: SkillRegistryOverride[] }> {
  // `disabled` is the wanted state and not a flip: passing true twice asks for the same thing
  // twice. The reply holds the whole list, so a caller can replace what it keeps instead of
  // merging one entry.
  const reply = await call(methods.togglePlatformRegistry, { orgSlug, id: id64(id), disabled });
  return { overrides: reply.overrides.map(fromProtoOverride) };
}

export async function listSkillRegistryOverrides(
  orgSlug: string,
): Promise<{ items: SkillRegistryOverride[] }> {
  // Gives the same entries as `togglePlatformRegistry`, but under `items` instead of `overrides`,
  // so the two results aren't interchangeable.
  const reply = await call(methods.listSkillRegistryOverrides, { orgSlug });
  return { items: reply.items.map(fromProtoOverride) };
}
