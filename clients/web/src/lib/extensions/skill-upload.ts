// Installs a skill from a package file on this machine: the service names a storage address, the window puts the
// file there itself, the service installs from it.
import { RepoSkillService } from '@corvantile/schema/extension';
import { type Id, id64 } from '@/lib/session/service-call.ts';
import { callExtension, type ExtensionScope } from './extension-call.ts';
import { fromProtoInstalledSkill, type InstalledSkill } from './repository-skill-client.ts';

const { presignSkillUpload, installSkillFromUploadedFile } = RepoSkillService.method;

/** The first step that fails ends it. */
async function installSkillFromUpload(
  orgSlug: string,
  repoId: Id,
  file: File,
  scope: ExtensionScope,
): Promise<InstalledSkill> {
  const repositoryId = id64(repoId);
  const contentType = file.type || 'application/octet-stream';
  const upload = await callExtension(presignSkillUpload, {
    orgSlug,
    repositoryId,
    filename: file.name,
    contentType,
    size: BigInt(file.size),
  });
  const headers = { 'Content-Type': contentType };
  const stored = await fetch(upload.putUrl, { method: 'PUT', headers, body: file });
  if (!stored.ok) throw new Error(`upload PUT failed: ${stored.status}`);
  const skill = await callExtension(installSkillFromUploadedFile, {
    orgSlug,
    repositoryId,
    storageKey: upload.storageKey,
    filename: upload.filename,
    scope,
  });
  return fromProtoInstalledSkill(skill);
}

export const extensionApi = { installSkillFromUpload };
