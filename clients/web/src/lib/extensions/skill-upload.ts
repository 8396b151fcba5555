// Installs a skill from a package file on this machine: the service names a storage address, the window puts the
// file there itself, the service installs from it.

import { getExtensionService } from '@corvantile/desktop-adapter/service-registry.ts';
import { type InstalledSkill, RepoSkillService } from '@corvantile/schema/extension';
import { call, type Id, id64 } from '@/lib/session/service-call.ts';

export type SkillScope = 'org' | 'user';

export interface InstalledSkillRecord {
  id: number;
  organization_id: number;
  repository_id: number;
  market_item_id: number | null;
  scope: string;
  installed_by: number;
  slug: string;
  install_source: string;
  source_url: string;
  content_sha: string;
  package_size: number;
  pinned_version: string | null;
  is_enabled: boolean;
}

export function fromProtoInstalledSkill(skill: InstalledSkill): InstalledSkillRecord {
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

/** The first step that fails ends it. */
async function installSkillFromUpload(
  orgSlug: string,
  repoId: Id,
  file: File,
  scope: SkillScope,
): Promise<InstalledSkillRecord> {
  const repositoryId = id64(repoId);
  const contentType = file.type || 'application/octet-stream';
  const upload = await call(
    getExtensionService(),
    'presignSkillUploadConnect',
    RepoSkillService.method.presignSkillUpload,
    { orgSlug, repositoryId, filename: file.name, contentType, size: BigInt(file.size) },
  );
  const headers = { 'Content-Type': contentType };
  const stored = await fetch(upload.putUrl, { method: 'PUT', headers, body: file });
  if (!stored.ok) throw new Error(`upload PUT failed: ${stored.status}`);
  const skill = await call(
    getExtensionService(),
    'installSkillFromUploadedFileConnect',
    RepoSkillService.method.installSkillFromUploadedFile,
    { orgSlug, repositoryId, storageKey: upload.storageKey, filename: upload.filename, scope },
  );
  return fromProtoInstalledSkill(skill);
}

export const extensionApi = { installSkillFromUpload };
