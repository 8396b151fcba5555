// API keys with which outside services act on an organisation's resources. Only their hashes are kept.
import { randomBytes } from 'node:crypto';
import type { MessageInitShape } from '@bufbuild/protobuf';
import { type ApiKeySchema, ApiKeyService } from '@corvantile/schema/apikey';
import type { Service } from '../backend.ts';
import { endAfter } from '../frame/lifetime.ts';
import { page } from '../frame/paging.ts';
import { checkedName, invalid, notFound } from '../frame/problem.ts';
import { hashOf } from '../frame/sessions.ts';
import { type ApiKeyRecord, apiKeys } from '../records/api-keys.ts';

/**
 * checkedScopes holds requested scopes against this set. The seed below stores its scopes without
 * that check, so a scope renamed here must be renamed there by hand.
 */
const SCOPES = new Set([
  'pods:read',
  'pods:write',
  'tickets:read',
  'tickets:write',
  'channels:read',
  'channels:write',
  'runners:read',
  'repos:read',
  'loops:read',
  'loops:write',
]);

export const apiKeyService: Service = {
  routes(router, { store, access }) {
    // Looks a key up by id and then compares its organisation. An unknown id gives undefined,
    // which differs from orgId too, so a missing key and a key of another organisation end in the
    // same error and the caller can't tell them apart.
    const ofOrg = (orgId: bigint, id: bigint) => {
      const key = apiKeys(store).get(id);
      if (key?.orgId !== orgId) throw notFound('API key');
      return key;
    };

    router.service(ApiKeyService, {
      listApiKeys(request, context) {
        const { org } = access.member(context, request.orgSlug);
        const found = apiKeys(store).filter((key) => key.orgId === org.id);
        return page(found.reverse().map(message), request);
      },

      getApiKey({ orgSlug, id }, context) {
        return message(ofOrg(access.member(context, orgSlug).org.id, id));
      },

      createApiKey({ orgSlug, name, description = '', scopes, expiresIn }, context) {
        const { org } = access.member(context, orgSlug, 'admin');
        // 24 random bytes give 32 base64url characters without padding, so a raw key is 36
        // characters long. The record gets its hash and its first 10 characters: "cvk_" and 6
        // random ones, by which people can recognise a key.
        const rawKey = `cvk_${randomBytes(24).toString('base64url')}`;
        const key = apiKeys(store).add({
          orgId: org.id,
          name: checkedName(name, 'An API key'),
          description,
          keyPrefix: rawKey.slice(0, 10),
          keyHash: hashOf(rawKey),
          scopes: checkedScopes(scopes),
          isEnabled: true,
          expiresAt: expiresIn === undefined ? undefined : endAfter({ seconds: expiresIn }),
        });
        // This reply is the one chance to read the raw key, since it can't be derived again from
        // the stored hash.
        return { apiKey: message(key), rawKey };
      },

      updateApiKey({ orgSlug, id, name, description, scopes, isEnabled }, context) {
        const key = ofOrg(access.member(context, orgSlug, 'admin').org.id, id);
        // An absent field keeps its old value. The ?? operator lets an empty description and
        // isEnabled false through as real changes. A protobuf list can't be absent, so empty
        // scopes count as "unchanged" and can't be used to clear them.
        return message(
          apiKeys(store).change(id, {
            name: name === undefined ? key.name : checkedName(name, 'An API key'),
            description: description ?? key.description,
            scopes: scopes.length ? checkedScopes(scopes) : key.scopes,
            isEnabled: isEnabled ?? key.isEnabled,
          }),
        );
      },

      revokeApiKey({ orgSlug, id }, context) {
        const key = ofOrg(access.member(context, orgSlug, 'admin').org.id, id);
        // The record stays, so the key remains in the list and updateApiKey can enable it again;
        // deleteApiKey removes it for good.
        apiKeys(store).change(key.id, { isEnabled: false });
        return {};
      },

      deleteApiKey({ orgSlug, id }, context) {
        apiKeys(store).remove(ofOrg(access.member(context, orgSlug, 'admin').org.id, id).id);
        return {};
      },
    });
  },

  seed({ store }, { org, minutesAgo }) {
    // The raw key is dropped once hashed, so nobody can call with a seeded key. The spread of more
    // comes last in the record to let it override defaults such as isEnabled.
    const add = (name: string, scopes: string[], more: Partial<ApiKeyRecord>) => {
      const rawKey = `cvk_${randomBytes(24).toString('base64url')}`;
      apiKeys(store).add({
        orgId: org.id,
        name,
        description: '',
        keyPrefix: rawKey.slice(0, 10),
        keyHash: hashOf(rawKey),
        scopes,
        isEnabled: true,
        ...more,
      });
    };
    add('Reports', ['loops:read', 'tickets:read'], { isEnabled: false, lastUsedAt: minutesAgo(70_000) });
    add('Deploy preview', ['pods:read'], {
      lastUsedAt: minutesAgo(9_000),
      expiresAt: minutesAgo(2_000),
    });
    add('Build server', ['pods:read', 'pods:write', 'tickets:read'], {
      description: 'Starts a pod when a build fails',
      lastUsedAt: minutesAgo(12),
    });
  },
};

/**
 * Takes the hash and the organisation id out and passes on whatever else the record has. A new
 * field of ApiKeyRecord that must stay private has to be taken out here as well.
 */
function message({
  keyHash: _hash,
  orgId: _orgId,
  ...key
}: ApiKeyRecord): MessageInitShape<typeof ApiKeySchema> {
  return key;
}

function checkedScopes(scopes: readonly string[]): string[] {
  if (scopes.length === 0) throw invalid('An API key needs at least one permission');
  const unknown = scopes.find((scope) => !SCOPES.has(scope));
  if (unknown) throw invalid(`"${unknown}" is no permission`);
  // The Set drops duplicates and keeps first positions: pods:read, pods:write, pods:read is stored
  // as pods:read, pods:write.
  return [...new Set(scopes)];
}
