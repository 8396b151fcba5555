// Installs a skill from a package file on this machine: the service gives a storage address, the window uploads the file
// there, and the service installs it.
import { RepoSkillService } from '@corvantile/schema/extension';
import { call, type Id, id64 } from '@/lib/requests/service-call.ts';
import type { ExtensionScope } from './extension-scope.ts';
import { fromProtoInstalledSkill, type InstalledSkill } from './repository-skill-client.ts';

const { presignSkillUpload, installSkillFromUploadedFile } = RepoSkillService.method;

/** Rejects with the failure of the first step that fails. */
async function installSkillFromUpload(
  orgSlug: string,
  repoId: Id,
  file: File,
  scope: ExtensionScope,
): Promise<InstalledSkill> {
  const repositoryId = id64(repoId);
  const contentType = file.type || 'application/octet-stream';
  const upload = await call(presignSkillUpload, {
    orgSlug,
    repositoryId,
    filename: file.name,
    contentType,
    size: BigInt(file.size),
  });
  const headers = { 'Content-Type': contentType };
  const stored = await fetch(upload.putUrl, { method: 'PUT', headers, body: file });
  if (!stored.ok) throw new Error(`upload PUT failed: ${stored.status}`);
  const skill = await call(installSkillFromUploadedFile, {
    orgSlug,
    repositoryId,
    storageKey: upload.storageKey,
    filename: upload.filename,
    scope,
  });
  return fromProtoInstalledSkill(skill);
}

export const extensionApi = { installSkillFromUpload };
