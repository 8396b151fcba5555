// A repository as screens and stores read it, and its way to and from the message.
import { type Repository, RepositorySchema } from '@corvantile/schema/repository';
import { messageOf } from '../messages/encoded.ts';
import { nonEmpty, optionalInt64, optionalNumber } from '../messages/ids.ts';

/**
 * The config is optional in the message; without `NonNullable` its `id` type could not be looked
 * up below.
 */
type WebhookConfigMessage = NonNullable<Repository['webhookConfig']>;

export interface CachedWebhookConfig {
  /**
   * Keeps the type it has in the message and passes through both conversions untouched, unlike the
   * repository's own id, which becomes a number.
   */
  id: WebhookConfigMessage['id'];
  url: string;
  events: string[];
  is_active: boolean;
  needs_manual_setup: boolean;
  last_error?: string;
  created_at?: string;
}

export interface CachedRepository {
  /**
   * A 64-bit integer in the message. As a number it is exact up to 2^53 - 1.
   */
  id: number;
  organization_id: number;
  /** The kind of git hosting. */
  provider_type: string;
  provider_base_url: string;
  /**
   * Absent when the repository has none. The message has no such gap, so the way back writes an
   * empty string.
   */
  http_clone_url?: string;
  ssh_clone_url?: string;
  external_id: string;
  name: string;
  slug: string;
  default_branch: string;
  ticket_prefix?: string;
  visibility: string;
  imported_by_user_id?: number;
  is_active: boolean;
  webhook_config?: CachedWebhookConfig;
  created_at: string;
  updated_at: string;
}

/**
 * Makes a new record that shares no `events` array with the message. The `satisfies` at the end
 * demands every key of `CachedRepository`, the optional ones too, so a field added to the
 * interface but forgotten here fails to compile. Fields without a value are then present as
 * undefined, which `sameRecord` treats like absent ones, so a repository fetched again unchanged
 * keeps its old object.
 */
export function repositoryToCache(repository: Repository): CachedRepository {
  const webhook = repository.webhookConfig;
  return {
    id: Number(repository.id),
    organization_id: Number(repository.organizationId),
    provider_type: repository.providerType,
    provider_base_url: repository.providerBaseUrl,
    http_clone_url: nonEmpty(repository.httpCloneUrl),
    ssh_clone_url: nonEmpty(repository.sshCloneUrl),
    external_id: repository.externalId,
    name: repository.name,
    slug: repository.slug,
    default_branch: repository.defaultBranch,
    ticket_prefix: repository.ticketPrefix,
    visibility: repository.visibility,
    imported_by_user_id: optionalNumber(repository.importedByUserId),
    is_active: repository.isActive,
    webhook_config: webhook && {
      id: webhook.id,
      url: webhook.url,
      events: [...webhook.events],
      is_active: webhook.isActive,
      needs_manual_setup: webhook.needsManualSetup,
      last_error: webhook.lastError,
      created_at: webhook.createdAt,
    },
    created_at: repository.createdAt,
    updated_at: repository.updatedAt,
  } satisfies Record<keyof CachedRepository, unknown>;
}

/**
 * The way back, for the bytes that a cache hands on. A field added to `repositoryToCache` has to
 * be added here as well, or it gets lost on that way; no `satisfies` guards this side. The
 * fallbacks for `organization_id` and `events` cover records that lack them in spite of their
 * type: `BigInt(undefined)` would throw.
 */
export function cacheToProtoRepository(repository: CachedRepository): Repository {
  // Stays undefined when there is no config, so the message gets none either, rather than an empty
  // one.
  const webhook = repository.webhook_config;
  return messageOf(RepositorySchema, {
    id: BigInt(repository.id),
    organizationId: BigInt(repository.organization_id ?? 0),
    providerType: repository.provider_type,
    providerBaseUrl: repository.provider_base_url,
    httpCloneUrl: repository.http_clone_url ?? '',
    sshCloneUrl: repository.ssh_clone_url ?? '',
    externalId: repository.external_id,
    name: repository.name,
    slug: repository.slug,
    defaultBranch: repository.default_branch,
    ticketPrefix: repository.ticket_prefix,
    visibility: repository.visibility,
    importedByUserId: optionalInt64(repository.imported_by_user_id),
    isActive: repository.is_active,
    webhookConfig: webhook && {
      id: webhook.id,
      url: webhook.url,
      events: webhook.events ?? [],
      isActive: webhook.is_active,
      needsManualSetup: webhook.needs_manual_setup,
      lastError: webhook.last_error,
      createdAt: webhook.created_at,
    },
    createdAt: repository.created_at,
    updatedAt: repository.updated_at,
  });
}
