// Every call of the runner service.

import {
  type RelayConnection,
  type RunnerLog,
  RunnerService,
  type RunnerToken,
  type SandboxStatus,
} from '@corvantile/schema/runner_api';
import { optionalNumber } from '@corvantile/state/messages/ids.ts';
import { type CachedRunner, runnerToCache } from '@corvantile/state/runner/runner-records.ts';
import { callList, callListRaw } from '@/lib/requests/list-call.ts';
import {
  call,
  callRaw,
  type Id,
  id64,
  optionalId64,
  type Page,
  pageOf,
} from '@/lib/requests/service-call.ts';

export interface ListRunnersOptions {
  status?: string;
  offset?: number;
  limit?: number;
}

export interface UpdateRunnerInput {
  description?: string;
  max_concurrent_pods?: number;
  is_enabled?: boolean;
  visibility?: string;
  /** An empty list removes the tags; undefined leaves them unchanged. */
  tags?: string[];
}

export interface CreateRunnerTokenInput {
  name?: string;
  labels?: string[];
  max_uses?: number;
  expires_in_days?: number;
}

/**
 * The newest release travels with the page, so a list of runners can be compared with it without a
 * second request.
 */
export interface RunnerPage extends Page<CachedRunner> {
  latest_runner_version: string;
}

export interface CachedRelayConnection {
  pod_key: string;
  relay_url: string;
  connected: boolean;
  /** Empty when it was never seen. */
  connected_at: string;
}

/**
 * `runner` is null when the reply carries none, so callers must check it even after a successful
 * call.
 */
export interface RunnerDetail {
  runner: CachedRunner | null;
  relay_connections: CachedRelayConnection[];
  latest_runner_version: string;
}

export interface CachedRunnerToken {
  id: number;
  name: string;
  max_uses: number;
  used_count: number;
  expires_at: string;
  created_at: string;
  /** The registration token, which the service sends only once. */
  token: string;
}

export interface CachedRunnerLog {
  id: number;
  request_id: string;
  /** "pending", "collecting" and "uploading" are under way. */
  status: string;
  storage_key: string;
  size_bytes: number;
  error_message: string;
  requested_by_id: number;
  download_url: string;
  created_at: string;
  completed_at: string;
}

export interface CachedSandboxStatus {
  pod_key: string;
  exists: boolean;
  can_resume: boolean;
  sandbox_path: string;
  repository_url: string;
  branch_name: string;
  current_commit: string;
  size_bytes?: number;
  last_modified?: number;
  has_uncommitted_changes: boolean;
  error: string;
}

/**
 * A failure can be reported inside a successful reply: `error` here concerns the whole query,
 * while each sandbox has an `error` of its own. Neither is thrown, so callers have to look at
 * both.
 */
export interface SandboxResult {
  sandboxes: CachedSandboxStatus[];
  error: string;
}

/** The service has accepted the command; the runner executes it later. */
export interface OperationAcknowledgement {
  request_id: string;
  message: string;
}

/**
 * Turns the time from milliseconds since 1970 into ISO text: 1700000000000 becomes
 * "2023-11-14T22:13:20.000Z". Zero means that there is no time and gives an empty text; without
 * the test it would show as a date in 1970.
 */
function relayConnectionToCache(connection: RelayConnection): CachedRelayConnection {
  const since = Number(connection.connectedAt);
  return {
    pod_key: connection.podKey,
    relay_url: connection.relayUrl,
    connected: connection.connected,
    connected_at: since > 0 ? new Date(since).toISOString() : '',
  };
}

function runnerTokenToCache(token: RunnerToken): CachedRunnerToken {
  return {
    id: Number(token.id),
    name: token.name,
    max_uses: token.maxUses,
    used_count: token.usedCount,
    expires_at: token.expiresAt,
    created_at: token.createdAt,
    token: token.token,
  };
}

/**
 * Ids and sizes become plain numbers, which are exact only up to 2^53 - 1. The times are texts
 * already and are copied as they come.
 */
function runnerLogToCache(log: RunnerLog): CachedRunnerLog {
  return {
    id: Number(log.id),
    request_id: log.requestId,
    status: log.status,
    storage_key: log.storageKey,
    size_bytes: Number(log.sizeBytes),
    error_message: log.errorMessage,
    requested_by_id: Number(log.requestedById),
    download_url: log.downloadUrl,
    created_at: log.createdAt,
    completed_at: log.completedAt,
  };
}

/**
 * The `satisfies` clause at the end demands that every key is named, the optional ones included.
 * The return type alone would accept an object that forgets `size_bytes` or `last_modified`, and a
 * newly added optional field could go missing unnoticed.
 */
function sandboxToCache(sandbox: SandboxStatus): CachedSandboxStatus {
  return {
    pod_key: sandbox.podKey,
    exists: sandbox.exists,
    can_resume: sandbox.canResume,
    sandbox_path: sandbox.sandboxPath,
    repository_url: sandbox.repositoryUrl,
    branch_name: sandbox.branchName,
    current_commit: sandbox.currentCommit,
    size_bytes: optionalNumber(sandbox.sizeBytes),
    last_modified: optionalNumber(sandbox.lastModified),
    has_uncommitted_changes: sandbox.hasUncommittedChanges,
    error: sandbox.error,
  } satisfies Record<keyof CachedSandboxStatus, unknown>;
}

/**
 * Shared by the decoded and the raw list call, so that both send the same request for the same
 * options. An option that isn't given stays undefined.
 */
const listFields = (orgSlug: string, { status, offset, limit }: ListRunnersOptions) => ({
  orgSlug,
  status,
  offset,
  limit,
});

/** All runners, unless the options ask for a page. */
export async function listRunners(orgSlug: string, options: ListRunnersOptions = {}): Promise<RunnerPage> {
  const reply = await callList(RunnerService.method.listRunners, listFields(orgSlug, options));
  return { ...pageOf(reply, runnerToCache), latest_runner_version: reply.latestRunnerVersion };
}

/**
 * Gives the reply as undecoded bytes, for a caller that hands it on whole. The runner store passes
 * them straight to the shared runner state. The request is the same as that of `listRunners`.
 */
export function listRunnersRaw(orgSlug: string, options: ListRunnersOptions = {}): Promise<Uint8Array> {
  const fields = listFields(orgSlug, options);
  return callListRaw(RunnerService.method.listRunners, fields);
}

export async function listAvailableRunners(
  orgSlug: string,
): Promise<{ items: CachedRunner[]; total: number }> {
  const reply = await call(RunnerService.method.listAvailableRunners, { orgSlug });
  // Builds the result by hand instead of with `pageOf`, so it has only the items and their total,
  // with no offset or limit.
  return { items: reply.items.map(runnerToCache), total: Number(reply.total) };
}

export function listAvailableRunnersRaw(orgSlug: string): Promise<Uint8Array> {
  return callRaw(RunnerService.method.listAvailableRunners, { orgSlug });
}

/**
 * Joins three parts of one reply: the runner, its relay connections and the newest release.
 * `getRunnerRaw` sends the same request but leaves the reply encoded.
 */
export async function getRunner(orgSlug: string, id: Id): Promise<RunnerDetail> {
  const reply = await call(RunnerService.method.getRunner, { orgSlug, id: id64(id) });
  return {
    runner: reply.runner ? runnerToCache(reply.runner) : null,
    relay_connections: reply.relayConnections.map(relayConnectionToCache),
    latest_runner_version: reply.latestRunnerVersion,
  };
}

export function getRunnerRaw(orgSlug: string, id: Id): Promise<Uint8Array> {
  const fields = { orgSlug, id: id64(id) };
  return callRaw(RunnerService.method.getRunner, fields);
}

export async function updateRunner(orgSlug: string, id: Id, input: UpdateRunnerInput): Promise<CachedRunner> {
  // The tags are wrapped in a message of their own because a bare repeated field can't tell
  // "empty" from "not given". An empty array is truthy, so `[]` is sent as `{ values: [] }` and
  // clears the tags, while undefined stays undefined. The other fields are passed without a test
  // for truth, so `is_enabled: false` and `max_concurrent_pods: 0` do reach the call.
  const reply = await call(RunnerService.method.updateRunner, {
    orgSlug,
    id: id64(id),
    description: input.description,
    maxConcurrentPods: input.max_concurrent_pods,
    isEnabled: input.is_enabled,
    visibility: input.visibility,
    tags: input.tags && { values: input.tags },
  });
  return runnerToCache(reply);
}

/**
 * Rejects when the call fails, also for a runner that no longer exists. Whether that counts as
 * success is left to the caller; the store treats it so.
 */
export async function deleteRunner(orgSlug: string, id: Id): Promise<void> {
  await call(RunnerService.method.deleteRunner, { orgSlug, id: id64(id) });
}

/**
 * The common answer of the calls that only hand a command to the runner. `request_id` comes from
 * the service and isn't made here.
 */
const acknowledgement = (reply: { requestId: string; message: string }): OperationAcknowledgement => ({
  request_id: reply.requestId,
  message: reply.message,
});

/** Without a version the runner takes the latest one. */
export async function upgradeRunner(
  orgSlug: string,
  id: Id,
  targetVersion = '',
): Promise<OperationAcknowledgement> {
  // The default of `targetVersion` applies only to undefined, and an explicit '' means the same,
  // so both ask for the latest version.
  const reply = await call(RunnerService.method.upgradeRunner, { orgSlug, id: id64(id), targetVersion });
  return acknowledgement(reply);
}

export async function upgradeAgent(
  orgSlug: string,
  id: Id,
  agentSlug: string,
): Promise<OperationAcknowledgement> {
  // Unlike the upgrade of the runner program, this names the agent to upgrade and takes no
  // version.
  const reply = await call(RunnerService.method.upgradeAgent, { orgSlug, id: id64(id), agentSlug });
  return acknowledgement(reply);
}

export async function requestLogUpload(orgSlug: string, id: Id): Promise<OperationAcknowledgement> {
  const reply = await call(RunnerService.method.requestLogUpload, { orgSlug, id: id64(id) });
  return acknowledgement(reply);
}

export async function listRunnerLogs(
  orgSlug: string,
  id: Id,
  { offset, limit }: { offset?: number; limit?: number } = {},
): Promise<Page<CachedRunnerLog>> {
  // Without an offset or a limit both are sent as undefined, which leaves the size of the page to
  // the service.
  const reply = await call(RunnerService.method.listRunnerLogs, { orgSlug, id: id64(id), offset, limit });
  return pageOf(reply, runnerLogToCache);
}

export async function querySandboxes(orgSlug: string, id: Id, podKeys: string[]): Promise<SandboxResult> {
  const reply = await call(RunnerService.method.querySandboxes, { orgSlug, id: id64(id), podKeys });
  return { sandboxes: reply.sandboxes.map(sandboxToCache), error: reply.error };
}

/**
 * The result holds the token's secret text, which can't be fetched again, so the caller must show
 * it or keep it. `draftId` isn't a field of the request; it is handed to `call` beside the fields.
 */
export async function createRunnerToken(
  orgSlug: string,
  input: CreateRunnerTokenInput = {},
  draftId?: string,
): Promise<CachedRunnerToken> {
  // Missing labels become an empty list, since a repeated field has no unset state. A missing
  // name, use limit or lifetime isn't replaced by a default here.
  const fields = {
    orgSlug,
    name: input.name,
    labels: input.labels ?? [],
    maxUses: input.max_uses,
    expiresInDays: optionalId64(input.expires_in_days),
  };
  return runnerTokenToCache(await call(RunnerService.method.createRunnerToken, fields, draftId));
}
