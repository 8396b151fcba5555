// The credentials with which the user's pods access git repositories. The service never sends their secrets back.

import { type GitCredential, UserGitCredentialService } from '@corvantile/schema/user_credential';
import { optionalNumber } from '@corvantile/state/messages/ids.ts';
import { call, type Id, id64, optionalId64 } from '@/lib/requests/service-call.ts';

const methods = UserGitCredentialService.method;

export interface GitCredentialRecord {
  id: number;
  name: string;
  /** "oauth", "pat" or "ssh_key". */
  credential_type: string;
  /**
   * Optional, whereas `provider_name` is a string in every record.
   */
  repository_provider_id?: number;
  provider_name: string;
  public_key: string;
  fingerprint: string;
  host_pattern: string;
  is_default: boolean;
  created_at: string;
  updated_at: string;
}

/**
 * Narrower than the record: "oauth" credentials can be listed but not created here. The types do
 * not tie `pat` and `private_key` to `credential_type`, so the caller has to fill in the one that
 * fits.
 */
export interface CreateGitCredentialInput {
  name: string;
  credential_type: 'pat' | 'ssh_key';
  repository_provider_id?: Id;
  pat?: string;
  private_key?: string;
  host_pattern?: string;
}

/**
 * Ids become plain numbers, which are exact up to 2^53 - 1. The `satisfies` clause makes the
 * compiler ask for every key, including the optional `repository_provider_id`, so a field added to
 * the record cannot be forgotten here.
 */
export function fromProtoGitCredential(credential: GitCredential): GitCredentialRecord {
  return {
    id: Number(credential.id),
    name: credential.name,
    credential_type: credential.credentialType,
    repository_provider_id: optionalNumber(credential.repositoryProviderId),
    provider_name: credential.providerName,
    public_key: credential.publicKey,
    fingerprint: credential.fingerprint,
    host_pattern: credential.hostPattern,
    is_default: credential.isDefault,
    created_at: credential.createdAt,
    updated_at: credential.updatedAt,
  } satisfies Record<keyof GitCredentialRecord, unknown>;
}

/**
 * The runner's own configuration is chosen without an id, so it is reported beside the items and
 * not through the `is_default` of one of them.
 */
export async function listGitCredentials(): Promise<{
  items: GitCredentialRecord[];
  total: number;
  runner_local_is_default: boolean;
}> {
  const { items, total, runnerLocalIsDefault } = await call(methods.listGitCredentials, {});
  return {
    items: items.map(fromProtoGitCredential),
    total,
    runner_local_is_default: runnerLocalIsDefault,
  };
}

/**
 * The secrets travel only in this direction: the returned record has no field for the token or the
 * private key, so a caller that still needs them must keep its input.
 */
export async function createGitCredential(input: CreateGitCredentialInput): Promise<GitCredentialRecord> {
  const created = await call(methods.createGitCredential, {
    name: input.name,
    credentialType: input.credential_type,
    repositoryProviderId: optionalId64(input.repository_provider_id),
    pat: input.pat,
    privateKey: input.private_key,
    hostPattern: input.host_pattern,
  });
  return fromProtoGitCredential(created);
}

/**
 * Resolves without a value; a failed call rejects. A list fetched earlier is not updated.
 */
export async function deleteGitCredential(id: Id): Promise<void> {
  const fields = { id: id64(id) };
  await call(methods.deleteGitCredential, fields);
}

/** Without an id the runner machine's own git configuration becomes the default. */
export async function setDefaultGitCredential(credentialId?: Id): Promise<{ is_runner_local: boolean }> {
  // A missing id is a valid choice here, hence `optionalId64` and not `id64` as in the deletion
  // above.
  const fields = { credentialId: optionalId64(credentialId) };
  const { isRunnerLocal } = await call(methods.setDefaultGitCredential, fields);
  return { is_runner_local: isRunnerLocal };
}
