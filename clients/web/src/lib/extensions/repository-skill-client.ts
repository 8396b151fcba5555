// The skills installed in a repository.
import { type InstalledSkill as InstalledSkillMessage, RepoSkillService } from '@corvantile/schema/extension';
import { call, type Id, id64, type Page, pageOf } from '@/lib/requests/service-call.ts';
import type { ExtensionScope } from './extension-scope.ts';

const methods = RepoSkillService.method;

export interface InstalledSkill {
  id: number;
  organization_id: number;
  repository_id: number;
  /**
   * Null when the message names no market item, as can be the case for a skill that didn't come
   * from the market.
   */
  market_item_id: number | null;
  scope: string;
  /**
   * 0 stands for an installer that the message doesn't name.
   */
  installed_by: number;
  slug: string;
  /** "market", "github" or "upload". */
  install_source: string;
  source_url: string;
  content_sha: string;
  package_size: number;
  /**
   * Null when the message has no pinned version. Only an absent value becomes null; an empty
   * string would be kept.
   */
  pinned_version: string | null;
  is_enabled: boolean;
}

/**
 * Used for the list and for the reply of each install and update, so they all give the same shape.
 * The 64-bit numbers, `package_size` among them, become plain numbers and are exact up to 2^53 -
 * 1. The optional market item is tested first, since converting undefined would give NaN.
 */
export function fromProtoInstalledSkill(skill: InstalledSkillMessage): InstalledSkill {
  return {
    id: Number(skill.id),
    organization_id: Number(skill.organizationId),
    repository_id: Number(skill.repositoryId),
    market_item_id: skill.marketItemId === undefined ? null : Number(skill.marketItemId),
    scope: skill.scope,
    installed_by: Number(skill.installedBy ?? 0),
    slug: skill.slug,
    install_source: skill.installSource,
    source_url: skill.sourceUrl,
    content_sha: skill.contentSha,
    package_size: Number(skill.packageSize),
    pinned_version: skill.pinnedVersion ?? null,
    is_enabled: skill.isEnabled,
  };
}

export async function listRepoSkills(
  orgSlug: string,
  repositoryId: Id,
  { scope }: { scope: ExtensionScope },
): Promise<Page<InstalledSkill>> {
  // `scope` is required, so showing both the organisation's and the user's skills takes two calls.
  const fields = { orgSlug, repositoryId: id64(repositoryId), scope };
  return pageOf(await call(methods.listRepoSkills, fields), fromProtoInstalledSkill);
}

export async function installSkillFromMarket(
  orgSlug: string,
  repositoryId: Id,
  { marketItemId, scope }: { marketItemId: Id; scope: ExtensionScope },
): Promise<InstalledSkill> {
  // Two different ids are sent: the repository that receives the skill, and the market item to
  // install. Both are `Id`, so the compiler won't notice if they are swapped.
  const fields = { orgSlug, repositoryId: id64(repositoryId), marketItemId: id64(marketItemId), scope };
  return fromProtoInstalledSkill(await call(methods.installSkillFromMarket, fields));
}

/**
 * Where a skill is fetched from. This is separate from the repository that it is installed in,
 * which `installSkillFromGitHub` takes as `repositoryId`.
 */
export interface SkillAddress {
  url: string;
  branch?: string;
  /** The folder in that repository. */
  path?: string;
  scope: ExtensionScope;
}

export async function installSkillFromGitHub(
  orgSlug: string,
  repositoryId: Id,
  { url, branch, path, scope }: SkillAddress,
): Promise<InstalledSkill> {
  // `branch` and `path` stay undefined when left out; no default is filled in here, so that choice
  // falls to the service.
  const fields = { orgSlug, repositoryId: id64(repositoryId), url, branch, path, scope };
  return fromProtoInstalledSkill(await call(methods.installSkillFromGitHub, fields));
}

/** Absent fields stay unchanged. */
export async function updateSkill(
  orgSlug: string,
  repositoryId: Id,
  installId: Id,
  { isEnabled, pinnedVersion }: { isEnabled?: boolean; pinnedVersion?: string },
): Promise<InstalledSkill> {
  const ids = { orgSlug, repositoryId: id64(repositoryId), installId: id64(installId) };
  // Both fields are handed over without conversion. Undefined means no change, but `isEnabled:
  // false` and an empty `pinnedVersion` are values and are sent as such.
  return fromProtoInstalledSkill(await call(methods.updateSkill, { ...ids, isEnabled, pinnedVersion }));
}

export async function uninstallSkill(orgSlug: string, repositoryId: Id, installId: Id): Promise<void> {
  // `installId` is the `id` of an `InstalledSkill`, not its `market_item_id`.
  const ids = { orgSlug, repositoryId: id64(repositoryId), installId: id64(installId) };
  await call(methods.uninstallSkill, ids);
}
