// The user's connections to git hosting services, and the repositories that each offers. They belong to the user, not to
// an organisation.

import {
  type ProviderRepository as ProviderRepositoryMessage,
  type RepositoryProvider,
  UserRepositoryProviderService,
} from '@corvantile/schema/user_credential';
import { optionalNumber } from '@corvantile/state/messages/ids.ts';
import { call, type Id, id64 } from '@/lib/requests/service-call.ts';

const methods = UserRepositoryProviderService.method;

/**
 * The snake_case form of the service's message, with ids as plain numbers. Calls in this module
 * return the message itself, and a caller that wants this record passes it through
 * `fromProtoProvider`.
 */
export interface RepositoryProviderRecord {
  id: number;
  user_id?: number;
  /** "github", "gitlab", "gitee" or "generic". */
  provider_type: string;
  name: string;
  base_url: string;
  client_id: string;
  has_client_id: boolean;
  /**
   * Tells only whether there is a token. The token itself travels in the create and update inputs
   * and has no field here.
   */
  has_bot_token: boolean;
  /** The user's account at the hosting service is linked. */
  has_identity: boolean;
  is_default: boolean;
  is_active: boolean;
  created_at: string;
  updated_at: string;
}

/** A repository as its hosting service describes it. */
export interface ProviderRepository {
  /**
   * Keeps the type that the message has, because the converter copies this id without turning it
   * into a number.
   */
  id: ProviderRepositoryMessage['id'];
  name: string;
  /** Its namespaced path. */
  slug: string;
  description: string;
  default_branch: string;
  visibility: string;
  http_clone_url: string;
  ssh_clone_url: string;
  web_url: string;
}

/**
 * The names are in camelCase, unlike those of the records, because the object is handed to the
 * call as it is.
 */
export interface CreateProviderInput {
  providerType: string;
  name: string;
  baseUrl: string;
  botToken: string;
}

/** Absent fields stay unchanged. */
export interface UpdateProviderInput {
  name?: string;
  baseUrl?: string;
  botToken?: string;
  isActive?: boolean;
}

export interface ProviderRepositoriesOptions {
  /** The provider's id. */
  id: Id;
  /** From 1. */
  page: number;
  per_page: number;
  search?: string;
}

/**
 * `satisfies` demands a line for each key of the record, also for the optional `user_id`, which
 * the return type alone would let someone forget.
 */
export function fromProtoProvider(provider: RepositoryProvider): RepositoryProviderRecord {
  return {
    id: Number(provider.id),
    user_id: optionalNumber(provider.userId),
    provider_type: provider.providerType,
    name: provider.name,
    base_url: provider.baseUrl,
    client_id: provider.clientId,
    has_client_id: provider.hasClientId,
    has_bot_token: provider.hasBotToken,
    has_identity: provider.hasIdentity,
    is_default: provider.isDefault,
    is_active: provider.isActive,
    created_at: provider.createdAt,
    updated_at: provider.updatedAt,
  } satisfies Record<keyof RepositoryProviderRecord, unknown>;
}

/**
 * Only renames fields. Unlike `fromProtoProvider`, it leaves the id as it came.
 */
export function fromProtoProviderRepo(repository: ProviderRepositoryMessage): ProviderRepository {
  return {
    id: repository.id,
    name: repository.name,
    slug: repository.slug,
    description: repository.description,
    default_branch: repository.defaultBranch,
    visibility: repository.visibility,
    http_clone_url: repository.httpCloneUrl,
    ssh_clone_url: repository.sshCloneUrl,
    web_url: repository.webUrl,
  };
}

/**
 * The items stay messages, while the total is turned into a number so that callers can calculate
 * with it.
 */
export async function listRepositoryProviders(): Promise<{ items: RepositoryProvider[]; total: number }> {
  const { items, total } = await call(methods.listRepositoryProviders, {});
  return { items, total: Number(total) };
}

export function createRepositoryProvider(input: CreateProviderInput): Promise<RepositoryProvider> {
  return call(methods.createRepositoryProvider, input);
}

/**
 * An input of `{ isActive: false }` sends just the id and that field, which is how the other
 * fields stay as they are.
 */
export function updateRepositoryProvider(id: Id, input: UpdateProviderInput): Promise<RepositoryProvider> {
  const fields = { id: id64(id), ...input };
  return call(methods.updateRepositoryProvider, fields);
}

/**
 * The reply is awaited although nothing in it is used: a refusal has to reject here.
 */
export async function deleteRepositoryProvider(id: Id): Promise<void> {
  const fields = { id: id64(id) };
  await call(methods.deleteRepositoryProvider, fields);
}

/** Resolves also when the test has failed. */
export async function testRepositoryProviderConnection(
  id: Id,
): Promise<{ success: boolean; message: string }> {
  // The outcome is in `success`, so callers have to read it. A rejection means that the call
  // itself failed, not the tested connection.
  const { success, message } = await call(methods.testRepositoryProviderConnection, { id: id64(id) });
  return { success, message };
}

/**
 * Only `per_page` changes its name on the way. The repositories are returned as messages, for
 * `fromProtoProviderRepo` to convert.
 */
export async function listProviderRepositories({
  id,
  page,
  per_page,
  search,
}: ProviderRepositoriesOptions): Promise<{ items: ProviderRepositoryMessage[]; total: number }> {
  const { items, total } = await call(methods.listProviderRepositories, {
    id: id64(id),
    page,
    perPage: per_page,
    search,
  });
  return { items, total: Number(total) };
}
