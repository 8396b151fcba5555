// All calls of the loop service.

import { LoopService } from '@corvantile/schema/loop';
import {
  type CachedLoop,
  type CachedLoopRun,
  loopRunToCache,
  loopToCache,
  toJsonText,
} from '@corvantile/state/loop/loop-records.ts';
import type { JsonObject } from '@corvantile/state/messages/json-text.ts';
import { call, callRaw, type Id, id64, optionalId64 } from '@/lib/requests/service-call.ts';

/** The fields of a loop to create or change. A new loop needs `name` and `prompt_template`. */
export interface LoopInput {
  name?: string;
  /**
   * Only `createLoop` sends it. `updateLoop` finds the loop by its own `loopSlug` argument and
   * ignores this field.
   */
  slug?: string;
  description?: string;
  agent_slug?: string;
  permission_mode?: string;
  prompt_template?: string;
  /**
   * Sent as JSON text, like the two objects below.
   */
  prompt_variables?: JsonObject;
  config_overrides?: JsonObject;
  autopilot_config?: JsonObject;
  /** Null removes it, as for the other ids. */
  repository_id?: Id | null;
  runner_id?: Id | null;
  branch_name?: string;
  ticket_id?: Id | null;
  credential_profile_id?: Id | null;
  execution_mode?: string;
  cron_expression?: string;
  callback_url?: string;
  sandbox_strategy?: string;
  session_persistence?: boolean;
  concurrency_policy?: string;
  max_concurrent_runs?: number;
  max_retained_runs?: number;
  timeout_minutes?: number;
  /** An empty list removes all bundles; undefined keeps them. */
  used_env_bundles?: string[];
}

/**
 * Missing text filters are sent as empty texts, the other ones stay undefined.
 */
export interface ListLoopsFilters {
  status?: string;
  executionMode?: string;
  /**
   * Passed on as it is, so false remains distinct from a filter that isn't set.
   */
  cronEnabled?: boolean;
  query?: string;
  offset?: number;
  limit?: number;
}

export interface ListRunsFilters {
  status?: string;
  offset?: number;
  limit?: number;
}

/** The run that was started, or the reason why none was. */
export interface TriggerLoopResult {
  /**
   * Set together with `reason`, and then without `run`. If the reply has neither a skip nor a run,
   * the result is an empty object.
   */
  skipped?: boolean;
  reason?: string;
  run?: CachedLoopRun;
}

/** The encoded reply, for the loop state. */
export function listLoopsRaw(orgSlug: string, filters: ListLoopsFilters = {}): Promise<Uint8Array> {
  return callRaw(LoopService.method.listLoops, {
    orgSlug,
    status: filters.status ?? '',
    executionMode: filters.executionMode ?? '',
    cronEnabled: filters.cronEnabled,
    query: filters.query ?? '',
    offset: filters.offset,
    limit: filters.limit,
  });
}

/**
 * Calls the same service method as `getLoop`, but hands over the reply's bytes instead of a
 * converted record.
 */
export function getLoopRaw(orgSlug: string, loopSlug: string): Promise<Uint8Array> {
  return callRaw(LoopService.method.getLoop, { orgSlug, loopSlug });
}

export async function getLoop(orgSlug: string, loopSlug: string): Promise<CachedLoop> {
  const fields = { orgSlug, loopSlug };
  return loopToCache(await call(LoopService.method.getLoop, fields));
}

/** The fields that requests to create and to update have in common. Missing ones stay unset. */
function loopFields(input: LoopInput) {
  // A field added here reaches both requests. `slug` and the bundles are left out because creating
  // and updating treat them differently: only creating sends a slug, and the bundles have another
  // shape in each request.
  return {
    name: input.name,
    description: input.description,
    agentSlug: input.agent_slug,
    permissionMode: input.permission_mode,
    promptTemplate: input.prompt_template,
    promptVariablesJson: toJsonText(input.prompt_variables),
    configOverridesJson: toJsonText(input.config_overrides),
    autopilotConfigJson: toJsonText(input.autopilot_config),
    repositoryId: optionalId64(input.repository_id),
    runnerId: optionalId64(input.runner_id),
    branchName: input.branch_name,
    ticketId: optionalId64(input.ticket_id),
    credentialProfileId: optionalId64(input.credential_profile_id),
    executionMode: input.execution_mode,
    cronExpression: input.cron_expression,
    callbackUrl: input.callback_url,
    sandboxStrategy: input.sandbox_strategy,
    sessionPersistence: input.session_persistence,
    concurrencyPolicy: input.concurrency_policy,
    maxConcurrentRuns: input.max_concurrent_runs,
    maxRetainedRuns: input.max_retained_runs,
    timeoutMinutes: input.timeout_minutes,
  };
}

/**
 * `draftId` is handed on to `call`; no other request here passes one.
 */
export async function createLoop(orgSlug: string, input: LoopInput, draftId?: string): Promise<CachedLoop> {
  const fields = { orgSlug, slug: input.slug, ...loopFields(input), usedEnvBundles: input.used_env_bundles };
  return loopToCache(await call(LoopService.method.createLoop, fields, draftId));
}

/** An undefined id is left unchanged; 0 removes it. */
const changedId = (id: Id | null | undefined) => (id === null ? 0n : optionalId64(id));

/**
 * Changes only what `input` contains: fields left undefined stay unset in the request. An id has
 * three cases: undefined keeps it, null is sent as 0n to remove it, and a value replaces it.
 */
export async function updateLoop(orgSlug: string, loopSlug: string, input: LoopInput): Promise<CachedLoop> {
  // An empty list is truthy, so `[]` becomes `{ names: [] }` and removes all bundles, while
  // undefined stays undefined and keeps them. A check of the length would lose this difference.
  const usedEnvBundles = input.used_env_bundles && { names: input.used_env_bundles };
  // The order matters: the four ids after the spread replace those from `loopFields`, which don't
  // turn null into 0n.
  const fields = {
    orgSlug,
    loopSlug,
    ...loopFields(input),
    repositoryId: changedId(input.repository_id),
    runnerId: changedId(input.runner_id),
    ticketId: changedId(input.ticket_id),
    credentialProfileId: changedId(input.credential_profile_id),
    usedEnvBundles,
  };
  return loopToCache(await call(LoopService.method.updateLoop, fields));
}

/**
 * Failures of the call aren't caught here, so they reach the caller.
 */
export async function deleteLoop(orgSlug: string, loopSlug: string): Promise<void> {
  await call(LoopService.method.deleteLoop, { orgSlug, loopSlug });
}

/**
 * Shared by `enableLoop` and `disableLoop`, whose requests and replies have the same form.
 */
async function loopAction(
  name: 'enable' | 'disable',
  orgSlug: string,
  loopSlug: string,
): Promise<CachedLoop> {
  // 'enable' gives the method `enableLoop`. The narrow type of `name` lets the compiler check that
  // both methods exist.
  return loopToCache(await call(LoopService.method[`${name}Loop`], { orgSlug, loopSlug }));
}

/**
 * Resolves to the loop as the reply describes it, so the caller can show the new status without
 * another request.
 */
export function enableLoop(orgSlug: string, loopSlug: string): Promise<CachedLoop> {
  return loopAction('enable', orgSlug, loopSlug);
}

export function disableLoop(orgSlug: string, loopSlug: string): Promise<CachedLoop> {
  return loopAction('disable', orgSlug, loopSlug);
}

/**
 * A skipped trigger is a normal result, not a failure; only a failed call rejects.
 */
export async function triggerLoop(orgSlug: string, loopSlug: string): Promise<TriggerLoopResult> {
  const reply = await call(LoopService.method.triggerLoop, { orgSlug, loopSlug, variablesJson: '' });
  // Checked first, so a run in a skipped reply would be ignored.
  if (reply.skipped) return { skipped: true, reason: reply.reason };
  return reply.run ? { run: loopRunToCache(reply.run) } : {};
}

/**
 * Gives one page of runs as undecoded bytes. The page is set by `offset` and `limit`, which stay
 * undefined if the caller gives none.
 */
export function listRunsRaw(
  orgSlug: string,
  loopSlug: string,
  { status = '', offset, limit }: ListRunsFilters = {},
): Promise<Uint8Array> {
  const fields = { orgSlug, loopSlug, status, offset, limit };
  return callRaw(LoopService.method.listRuns, fields);
}

export async function cancelLoopRun(orgSlug: string, loopSlug: string, runId: Id): Promise<void> {
  // The run's id is required here, hence `id64` instead of the variant for optional ids.
  await call(LoopService.method.cancelRun, { orgSlug, loopSlug, runId: id64(runId) });
}
