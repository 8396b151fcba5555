// API keys as they are kept: their hashes, never the keys.
import { hashOf } from '../frame/sessions.ts';
import type { Store, StoredRecord } from '../frame/store.ts';

export interface ApiKeyRecord extends StoredRecord {
  orgId: bigint;
  name: string;
  description: string;
  keyPrefix: string;
  keyHash: string;
  scopes: string[];
  isEnabled: boolean;
  lastUsedAt?: string;
  expiresAt?: string | undefined;
}

export const apiKeys = (store: Store) => store.collection<ApiKeyRecord>('api_keys');

/** What keeps a key from doing something in an organisation: an HTTP status and its code; undefined when nothing does. */
export function refuseApiKey(
  store: Store,
  rawKey: string,
  orgId: bigint | undefined,
  scope: string,
): { status: number; code: string } | undefined {
  const keyHash = hashOf(rawKey);
  const key = apiKeys(store).find((candidate) => candidate.keyHash === keyHash);
  if (!key || (key.expiresAt && Date.parse(key.expiresAt) < Date.now())) {
    return { status: 401, code: 'INVALID_TOKEN' };
  }
  if (!key.isEnabled) return { status: 403, code: 'API_KEY_DISABLED' };
  if (key.orgId !== orgId) return { status: 403, code: 'API_KEY_ORG_MISMATCH' };
  if (!key.scopes.includes(scope)) return { status: 403, code: 'INSUFFICIENT_SCOPE' };
  apiKeys(store).change(key.id, { lastUsedAt: new Date().toISOString() });
  return undefined;
}
