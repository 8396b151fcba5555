// The data of the git settings page, and functions that apply a change to them.
import type { RepositoryProvider } from '@corvantile/schema/user_credential';
import { type GitCredentialRecord, listGitCredentials } from '@/lib/account/git-credential-client.ts';
import { listRepositoryProviders } from '@/lib/repositories/provider-client.ts';

/** The runner machine's own git configuration, which can always be chosen. */
export const RUNNER_LOCAL = 'runner_local';

export type CredentialChoice = number | typeof RUNNER_LOCAL;

export interface SelectableCredential {
  id: CredentialChoice;
  name: string;
  /** "runner_local", "oauth", "pat" or "ssh_key". */
  type: string;
  isDefault: boolean;
}

export interface GitSettingsData {
  providers: readonly RepositoryProvider[];
  credentials: readonly GitCredentialRecord[];
  runnerLocal: ReturnType<typeof buildRunnerLocal>;
  defaultCredentialId: CredentialChoice;
}

export function buildRunnerLocal(isDefault: boolean) {
  return {
    id: RUNNER_LOCAL,
    name: 'Runner Local',
    credential_type: RUNNER_LOCAL,
    is_default: isDefault,
  } as const;
}

export async function loadGitSettings(): Promise<GitSettingsData> {
  const [providers, credentials] = await Promise.all([listRepositoryProviders(), listGitCredentials()]);
  const runnerLocal = buildRunnerLocal(credentials.runner_local_is_default);
  const chosen = runnerLocal.is_default ? undefined : credentials.items.find(({ is_default }) => is_default);
  return {
    providers: providers.items,
    credentials: credentials.items,
    runnerLocal,
    defaultCredentialId: chosen?.id ?? RUNNER_LOCAL,
  };
}

/** The runner's own first, then those of linked accounts, then those that the user has entered. */
export function getAllSelectableCredentials({
  credentials,
  runnerLocal,
  defaultCredentialId,
}: GitSettingsData): SelectableCredential[] {
  const ofType = (...types: string[]) =>
    credentials.filter(({ credential_type }) => types.includes(credential_type));
  return [runnerLocal, ...ofType('oauth'), ...ofType('pat', 'ssh_key')].map(
    ({ id, name, credential_type }) => ({
      id,
      name,
      type: credential_type,
      isDefault: id === defaultCredentialId,
    }),
  );
}

/** Without those of linked accounts, which can't be managed here. */
export function ownCredentials({ credentials }: GitSettingsData): GitCredentialRecord[] {
  return credentials.filter(({ credential_type }) => credential_type !== 'oauth');
}

/** Replaces a saved connection, or appends a new one. */
export function withProvider(data: GitSettingsData, saved: RepositoryProvider): GitSettingsData {
  return { ...data, providers: withItem(data.providers, saved) };
}

export function withCredential(data: GitSettingsData, created: GitCredentialRecord): GitSettingsData {
  return { ...data, credentials: withItem(data.credentials, created) };
}

function withItem<Item extends { id: unknown }>(items: readonly Item[], saved: Item): Item[] {
  const isKnown = items.some(({ id }) => id === saved.id);
  return isKnown ? items.map((item) => (item.id === saved.id ? saved : item)) : [...items, saved];
}

export function withoutProvider(data: GitSettingsData, id: number): GitSettingsData {
  return { ...data, providers: data.providers.filter((provider) => Number(provider.id) !== id) };
}

/** When the default is deleted, the runner's own takes its place. */
export function withoutCredential(data: GitSettingsData, id: number): GitSettingsData {
  return {
    ...data,
    credentials: data.credentials.filter((credential) => credential.id !== id),
    defaultCredentialId: data.defaultCredentialId === id ? RUNNER_LOCAL : data.defaultCredentialId,
  };
}
