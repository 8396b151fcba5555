// A new API key whose request got no reply. If the service has made it, it is valid although nobody has seen its secret.
import { type ApiKey, listApiKeys, type NewApiKey, revokeApiKey } from './api-key-client.ts';

export interface UnansweredApiKey {
  input: NewApiKey;
  /** The keys that were there before the request. */
  known: readonly ApiKey[];
}

/** Revokes the key if the service has made it. */
export async function revokeUnseenKey(orgSlug: string, { input, known }: UnansweredApiKey): Promise<void> {
  const isUnseen = ({ id, name, description, scopes, isEnabled, lastUsedAt }: ApiKey) =>
    isEnabled &&
    !lastUsedAt &&
    !known.some((key) => key.id === id) &&
    name === input.name &&
    description === (input.description ?? '') &&
    String(scopes) === String(input.scopes);
  const { items } = await listApiKeys(orgSlug);
  const unseen = items.find(isUnseen);
  if (unseen) await revokeApiKey(orgSlug, unseen.id);
}
