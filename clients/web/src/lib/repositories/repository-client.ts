// Every call of the repository service that a window makes: repositories, their webhooks and merge requests.

import {
  type MergeRequest,
  RepositoryService,
  type WebhookResult,
  type WebhookSecret,
  type WebhookStatus,
} from '@corvantile/schema/repository';
import { type CachedRepository, repositoryToCache } from '@corvantile/state/repository/repository-records.ts';
import { callList, callListRaw } from '@/lib/requests/list-call.ts';
import { call, type Id, id64, type Page, pageOf } from '@/lib/requests/service-call.ts';
import { currentOrgSlug } from '@/lib/session/auth-store.ts';

/**
 * Both are optional on their own, and an absent one is handed on as undefined.
 */
export interface PageOptions {
  offset?: number;
  limit?: number;
}

/**
 * `createRepository` copies these fields one by one. All are optional, so the compiler doesn't
 * notice a new field that isn't copied there as well.
 */
export interface CreateRepositoryInput {
  provider_type?: string;
  provider_base_url?: string;
  http_clone_url?: string;
  ssh_clone_url?: string;
  external_id?: string;
  name?: string;
  slug?: string;
  default_branch?: string;
  ticket_prefix?: string;
  visibility?: string;
}

/**
 * Narrower than the input for creating: the provider, the external id, the slug and the visibility
 * can't be changed here. `is_active` exists only here.
 */
export interface UpdateRepositoryInput {
  name?: string;
  default_branch?: string;
  ticket_prefix?: string;
  is_active?: boolean;
  http_clone_url?: string;
  ssh_clone_url?: string;
}

/**
 * What the service knows about a webhook now, whereas `WebhookResultRecord` is the outcome of one
 * attempt to register it.
 */
export interface WebhookStatusRecord {
  registered: boolean;
  webhook_id: string;
  webhook_url: string;
  events: string[];
  is_active: boolean;
  needs_manual_setup: boolean;
  last_error: string;
  registered_at: string;
}

/** For the user to paste into the git host. */
export interface WebhookSecretRecord {
  webhook_url: string;
  webhook_secret: string;
  events: string[];
}

/**
 * With `needs_manual_setup`, the URL and the secret for setting the webhook up by hand are in the
 * two `manual_` fields.
 */
export interface WebhookResultRecord {
  repo_id: number;
  registered: boolean;
  webhook_id: string;
  needs_manual_setup: boolean;
  manual_webhook_url: string;
  manual_webhook_secret: string;
  error: string;
}

export interface MergeRequestRecord {
  id: number;
  /**
   * Copied without a conversion, unlike `id`, because the message already holds it as a number.
   */
  mr_iid: number;
  title: string;
  state: string;
  mr_url: string;
  source_branch: string;
  target_branch: string;
  pipeline_status: string;
  pipeline_url: string;
}

/**
 * The fields are required in the record, so the compiler reports one that is left out here.
 */
export function fromProtoWebhookStatus(status: WebhookStatus): WebhookStatusRecord {
  return {
    registered: status.registered,
    webhook_id: status.webhookId,
    webhook_url: status.webhookUrl,
    events: status.events,
    is_active: status.isActive,
    needs_manual_setup: status.needsManualSetup,
    last_error: status.lastError,
    registered_at: status.registeredAt,
  };
}

export function fromProtoWebhookSecret(secret: WebhookSecret): WebhookSecretRecord {
  return { webhook_url: secret.webhookUrl, webhook_secret: secret.webhookSecret, events: secret.events };
}

/**
 * `errorMessage` becomes `error`. The other fields keep their names apart from the case, and the
 * repository's id becomes a number.
 */
export function fromProtoWebhookResult(result: WebhookResult): WebhookResultRecord {
  return {
    repo_id: Number(result.repoId),
    registered: result.registered,
    webhook_id: result.webhookId,
    needs_manual_setup: result.needsManualSetup,
    manual_webhook_url: result.manualWebhookUrl,
    manual_webhook_secret: result.manualWebhookSecret,
    error: result.errorMessage,
  };
}

/**
 * Also handed to `pageOf`, which applies it to the items of a reply, so it must work from its one
 * argument alone.
 */
export function fromProtoMergeRequest(request: MergeRequest): MergeRequestRecord {
  return {
    id: Number(request.id),
    mr_iid: request.mrIid,
    title: request.title,
    state: request.state,
    mr_url: request.mrUrl,
    source_branch: request.sourceBranch,
    target_branch: request.targetBranch,
    pipeline_status: request.pipelineStatus,
    pipeline_url: request.pipelineUrl,
  };
}

/** All repositories, unless a page is asked for. */
export async function listRepositories(
  orgSlug: string,
  { offset, limit }: PageOptions = {},
): Promise<Page<CachedRepository>> {
  // `pageOf` turns the reply into a page of cache records by applying `repositoryToCache` to its
  // items.
  const reply = await callList(RepositoryService.method.listRepositories, { orgSlug, offset, limit });
  return pageOf(reply, repositoryToCache);
}

/**
 * Sends the same request as `listRepositories` but hands back the bytes undecoded. The repository
 * store gives them to `apply_fetched_repositories`, so no records are built on the way.
 */
export function listRepositoriesRaw(
  orgSlug: string,
  { offset, limit }: PageOptions = {},
): Promise<Uint8Array> {
  const fields = { orgSlug, offset, limit };
  return callListRaw(RepositoryService.method.listRepositories, fields);
}

/**
 * Gives the same kind of record as the list, so a single repository and a listed one can be used
 * alike.
 */
export async function getRepository(orgSlug: string, id: Id): Promise<CachedRepository> {
  const reply = await call(RepositoryService.method.getRepository, { orgSlug, id: id64(id) });
  return repositoryToCache(reply);
}

export async function createRepository(
  orgSlug: string,
  input: CreateRepositoryInput,
): Promise<CachedRepository> {
  // Written out field by field because the input is in snake_case and the message in camelCase.
  // Fields that the caller left out are passed as undefined.
  const reply = await call(RepositoryService.method.createRepository, {
    orgSlug,
    providerType: input.provider_type,
    providerBaseUrl: input.provider_base_url,
    httpCloneUrl: input.http_clone_url,
    sshCloneUrl: input.ssh_clone_url,
    externalId: input.external_id,
    name: input.name,
    slug: input.slug,
    defaultBranch: input.default_branch,
    ticketPrefix: input.ticket_prefix,
    visibility: input.visibility,
  });
  return repositoryToCache(reply);
}

export async function updateRepository(
  orgSlug: string,
  id: Id,
  input: UpdateRepositoryInput,
): Promise<CachedRepository> {
  // For an input of `{ name: 'beacons' }`, the organisation, the id and the name have values and
  // the other fields are undefined.
  const reply = await call(RepositoryService.method.updateRepository, {
    orgSlug,
    id: id64(id),
    name: input.name,
    defaultBranch: input.default_branch,
    ticketPrefix: input.ticket_prefix,
    isActive: input.is_active,
    httpCloneUrl: input.http_clone_url,
    sshCloneUrl: input.ssh_clone_url,
  });
  return repositoryToCache(reply);
}

/**
 * Rejects also when the repository is already gone. The repository store decides that this counts
 * as deleted.
 */
export async function deleteRepository(orgSlug: string, id: Id): Promise<void> {
  await call(RepositoryService.method.deleteRepository, { orgSlug, id: id64(id) });
}

/**
 * Both filters are optional. No offset or limit can be given here, unlike for the list of
 * repositories.
 */
export async function listRepositoryMergeRequests(
  orgSlug: string,
  id: Id,
  { branch, state }: { branch?: string; state?: string } = {},
): Promise<Page<MergeRequestRecord>> {
  const reply = await call(RepositoryService.method.listRepositoryMergeRequests, {
    orgSlug,
    id: id64(id),
    branch,
    state,
  });
  return pageOf(reply, fromProtoMergeRequest);
}

export async function registerRepositoryWebhook(
  orgSlug: string,
  id: Id,
): Promise<WebhookResultRecord | undefined> {
  // The result is wrapped in the reply and may be absent. The caller then gets undefined, not a
  // record with empty fields.
  const { result } = await call(RepositoryService.method.registerRepositoryWebhook, {
    orgSlug,
    id: id64(id),
  });
  return result && fromProtoWebhookResult(result);
}

export async function deleteRepositoryWebhook(orgSlug: string, id: Id): Promise<void> {
  await call(RepositoryService.method.deleteRepositoryWebhook, { orgSlug, id: id64(id) });
}

/**
 * The status is the reply itself, not wrapped as the result of registering is, so there is always
 * a record when the call succeeds.
 */
export async function getRepositoryWebhookStatus(orgSlug: string, id: Id): Promise<WebhookStatusRecord> {
  const reply = await call(RepositoryService.method.getRepositoryWebhookStatus, { orgSlug, id: id64(id) });
  return fromProtoWebhookStatus(reply);
}

/**
 * The record contains the secret in plain text, for display to the user. Keep it out of logs and
 * caches.
 */
export async function getRepositoryWebhookSecret(orgSlug: string, id: Id): Promise<WebhookSecretRecord> {
  const reply = await call(RepositoryService.method.getRepositoryWebhookSecret, { orgSlug, id: id64(id) });
  return fromProtoWebhookSecret(reply);
}

/**
 * Resolves without a value. Read the status again to see what has changed.
 */
export async function markRepositoryWebhookConfigured(orgSlug: string, id: Id): Promise<void> {
  await call(RepositoryService.method.markRepositoryWebhookConfigured, { orgSlug, id: id64(id) });
}

/** The same calls for the current organisation. */
export const repositoryApi = {
  // The slug is read inside each function, at the time of the call. Read once at the top, it would
  // still name the old organisation after a switch.
  list: () => listRepositories(currentOrgSlug()),
  // The reader that the repository store passes to its fetch, which is why it takes no arguments.
  listRaw: () => listRepositoriesRaw(currentOrgSlug()),
  get: (id: Id) => getRepository(currentOrgSlug(), id),
  create: (data: CreateRepositoryInput) => createRepository(currentOrgSlug(), data),
  update: (id: Id, data: UpdateRepositoryInput) => updateRepository(currentOrgSlug(), id, data),
  delete: (id: Id) => deleteRepository(currentOrgSlug(), id),
  getWebhookStatus: (id: Id) => getRepositoryWebhookStatus(currentOrgSlug(), id),
  registerWebhook: (id: Id) => registerRepositoryWebhook(currentOrgSlug(), id),
  getWebhookSecret: (id: Id) => getRepositoryWebhookSecret(currentOrgSlug(), id),
  deleteWebhook: (id: Id) => deleteRepositoryWebhook(currentOrgSlug(), id),
  markWebhookConfigured: (id: Id) => markRepositoryWebhookConfigured(currentOrgSlug(), id),
  // Takes the branch as a plain argument and wraps it. The filter by state is available only in
  // `listRepositoryMergeRequests`.
  listMergeRequests: (repoId: Id, branch?: string) =>
    listRepositoryMergeRequests(currentOrgSlug(), repoId, { branch }),
};
