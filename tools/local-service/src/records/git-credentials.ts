// The credentials with which pods reach git repositories. The secrets stay here and in the pods.
import type { Store, StoredRecord } from '../frame/store.ts';
import { users } from './accounts.ts';

export interface GitCredentialRecord extends StoredRecord {
  userId: bigint;
  name: string;
  /** "oauth", "pat" or "ssh_key". */
  credentialType: string;
  repositoryProviderId?: bigint;
  publicKey: string;
  fingerprint: string;
  /** Names of hosts with commas between them, "*" for any part of a name; empty for every host. */
  hostPattern: string;
  secret: string;
  createdAt: string;
  updatedAt: string;
}

export const gitCredentials = (store: Store) => store.collection<GitCredentialRecord>('git_credentials');

/** Undefined when the runner machine's own git configuration is the default. */
export function defaultGitCredential(store: Store, userId: bigint): GitCredentialRecord | undefined {
  const id = users(store).get(userId)?.defaultGitCredentialId;
  return id === undefined ? undefined : gitCredentials(store).get(id);
}

const HOST = /^[\w*-]+(\.[\w*-]+)*(:\d+)?$/;

/** The single hosts of a pattern, also of whole addresses; undefined when one of them is no name of a host. */
export function hostsOf(pattern: string): string[] | undefined {
  const parts = pattern.split(/[\s,]+/).filter(Boolean);
  const hosts = parts.map((part) => part.replace(/^https?:\/\//, '').replace(/\/.*$/, ''));
  return hosts.every((host) => HOST.test(host)) ? hosts : undefined;
}
