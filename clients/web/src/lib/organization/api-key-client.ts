// API keys, with which outside services use an organisation's resources. The service sends the whole key only at its
// creation.

import { type ApiKey, ApiKeyService } from '@corvantile/schema/apikey';
import { callList } from '@/lib/requests/list-call.ts';
import { call, type Id, id64, type Page, pageOf } from '@/lib/requests/service-call.ts';

export type { ApiKey };

export interface ApiKeyInput {
  name: string;
  /** An empty text removes the description; undefined leaves it unchanged. */
  description?: string;
  scopes?: readonly string[];
}

export interface NewApiKey extends ApiKeyInput {
  /** In seconds; without it the key never expires. */
  expiresIn?: bigint;
}

export interface ApiKeyEdit extends ApiKeyInput {
  isEnabled: boolean;
}

const {
  listApiKeys: list,
  createApiKey: create,
  updateApiKey: update,
  revokeApiKey: revoke,
} = ApiKeyService.method;

/** All keys unless a page is asked for, since a key that isn't listed can't be revoked. */
export async function listApiKeys(
  orgSlug: string,
  { offset, limit }: { offset?: number; limit?: number } = {},
): Promise<Page<ApiKey>> {
  const reply = await callList(list, { orgSlug, offset, limit });
  return pageOf(reply, (key: ApiKey) => key);
}

export async function createApiKey(
  orgSlug: string,
  { name, description, scopes = [], expiresIn }: NewApiKey,
  draftId?: string,
): Promise<{ apiKey: ApiKey; rawKey: string }> {
  const fields = { orgSlug, name, description, scopes: [...scopes], expiresIn };
  const { apiKey, rawKey } = await call(create, fields, draftId);
  if (!apiKey) throw new Error('createApiKey response missing api_key (proto tag 1)');
  return { apiKey, rawKey };
}

export function updateApiKey(
  orgSlug: string,
  id: Id,
  { name, description, scopes = [], isEnabled }: ApiKeyEdit,
): Promise<ApiKey> {
  const fields = { orgSlug, id: id64(id), name, description, scopes: [...scopes], isEnabled };
  return call(update, fields);
}

export async function revokeApiKey(orgSlug: string, id: Id): Promise<void> {
  await call(revoke, { orgSlug, id: id64(id) });
}
