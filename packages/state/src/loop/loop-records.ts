// A loop (a saved agent task that runs again and again) and its runs, as screens read them.
import { type Loop, type LoopRun, LoopRunSchema, LoopSchema } from '@corvantile/schema/loop';
import { messageOf } from '../messages/encoded.ts';
import { nonEmpty, optionalInt64, optionalNumber } from '../messages/ids.ts';
import { type JsonObject, parseJsonObject } from '../messages/json-text.ts';

/**
 * Ids and counters are plain numbers here and 64-bit integers in the message, so they are exact
 * only up to 2^53 - 1. An optional field is undefined when the message has no value for it.
 */
export interface CachedLoop {
  id: number;
  /**
   * `loopToCache` sets 0 whatever the message holds, and `cacheToProtoLoop` doesn't write it.
   */
  organization_id: number;
  name: string;
  /** The loop's unique key. */
  slug: string;
  description?: string;
  agent_slug?: string;
  permission_mode: string;
  prompt_template: string;
  /**
   * Absent when the message's text isn't a JSON object, be it broken or an array.
   */
  prompt_variables?: JsonObject;
  repository_id?: number;
  runner_id?: number;
  branch_name?: string;
  ticket_id?: number;
  credential_profile_id?: number;
  /** Names of the environment bundles of each run, in merge order. */
  used_env_bundles: string[];
  config_overrides?: JsonObject;
  /** "autopilot" or "direct". */
  execution_mode: string;
  /** Absent: the loop has no schedule. */
  cron_expression?: string;
  callback_url?: string;
  /**
   * Unlike the other two JSON fields it is there in every converted record: `{}` takes the place
   * of a text that holds no object.
   */
  autopilot_config: JsonObject;
  /** "enabled"; every other value counts as disabled. */
  status: string;
  /** "persistent" or "fresh". */
  sandbox_strategy: string;
  session_persistence: boolean;
  /** "skip", "queue" or "replace". */
  concurrency_policy: string;
  max_concurrent_runs: number;
  /** 0 = unlimited. */
  max_retained_runs: number;
  timeout_minutes: number;
  /**
   * Set to 0 and left out of the message, like `organization_id`.
   */
  created_by_id: number;
  total_runs: number;
  successful_runs: number;
  failed_runs: number;
  active_run_count: number;
  /**
   * Absent is distinct from 0: the value is copied both ways without a fallback.
   */
  avg_duration_sec?: number;
  last_run_at?: string;
  created_at: string;
  updated_at: string;
}

export interface CachedLoopRun {
  id: number;
  loop_id: number;
  run_number: number;
  /** "pending", "running", "completed", "failed", "timeout", "cancelled" or "skipped". */
  status: string;
  /** "cron", "api"; anything else is a manual run. */
  trigger_type?: string;
  pod_key?: string;
  autopilot_controller_key?: string;
  started_at?: string;
  /**
   * Called `completedAt` in the message; both run converters map the name.
   */
  finished_at?: string;
  duration_sec?: number;
  exit_summary?: string;
  error_message?: string;
  /** The prompt as resolved for this run. */
  resolved_prompt?: string;
  created_at: string;
}

/**
 * Empty texts become undefined, and `cacheToProtoLoop` turns them back into empty ones. Lists are
 * copied, so the record doesn't share `used_env_bundles` with the decoded message.
 */
export function loopToCache(loop: Loop): CachedLoop {
  // The `satisfies` clause demands every key, optional ones too, so a field added to `CachedLoop`
  // but forgotten here fails the type check. It also means that absent values are present as
  // undefined keys: spread over an older record, they overwrite its values.
  return {
    id: Number(loop.id),
    organization_id: 0,
    name: loop.name,
    slug: loop.slug,
    description: nonEmpty(loop.description),
    agent_slug: nonEmpty(loop.agentSlug),
    permission_mode: loop.permissionMode,
    prompt_template: loop.promptTemplate,
    prompt_variables: parseJsonObject(loop.promptVariablesJson),
    repository_id: optionalNumber(loop.repositoryId),
    runner_id: optionalNumber(loop.runnerId),
    branch_name: nonEmpty(loop.branchName),
    ticket_id: optionalNumber(loop.ticketId),
    credential_profile_id: optionalNumber(loop.credentialProfileId),
    used_env_bundles: [...loop.usedEnvBundles],
    config_overrides: parseJsonObject(loop.configOverridesJson),
    execution_mode: loop.executionMode,
    cron_expression: nonEmpty(loop.cronExpression),
    callback_url: nonEmpty(loop.callbackUrl),
    autopilot_config: parseJsonObject(loop.autopilotConfigJson) ?? {},
    status: loop.status,
    sandbox_strategy: loop.sandboxStrategy,
    session_persistence: loop.sessionPersistence,
    concurrency_policy: loop.concurrencyPolicy,
    max_concurrent_runs: loop.maxConcurrentRuns,
    max_retained_runs: loop.maxRetainedRuns,
    timeout_minutes: loop.timeoutMinutes,
    created_by_id: 0,
    total_runs: Number(loop.totalRuns),
    successful_runs: Number(loop.successfulRuns),
    failed_runs: Number(loop.failedRuns),
    active_run_count: Number(loop.activeRunCount),
    avg_duration_sec: loop.avgDurationSec,
    last_run_at: loop.lastRunAt,
    created_at: loop.createdAt,
    updated_at: loop.updatedAt,
  } satisfies Record<keyof CachedLoop, unknown>;
}

/**
 * Optional fields pass through as they are, without turning empty texts into undefined as
 * `loopToCache` does. Here too every key of the record must be listed.
 */
export function loopRunToCache(run: LoopRun): CachedLoopRun {
  return {
    id: Number(run.id),
    loop_id: Number(run.loopId),
    run_number: Number(run.runNumber),
    status: run.status,
    trigger_type: run.triggerType,
    pod_key: run.podKey,
    autopilot_controller_key: run.autopilotControllerKey,
    started_at: run.startedAt,
    finished_at: run.completedAt,
    duration_sec: run.durationSec,
    exit_summary: run.exitSummary,
    error_message: run.errorMessage,
    resolved_prompt: run.resolvedPrompt,
    created_at: run.createdAt,
  } satisfies Record<keyof CachedLoopRun, unknown>;
}

/** A text stays as it is: it may be JSON already. */
export function toJsonText(value: unknown): string {
  // Without this check null would become the text "null", and undefined would give no string at
  // all. Other falsy values are still written: 0 gives "0", false gives "false".
  if (value === undefined || value === null) return '';
  // Stringifying a text again would wrap it in quotes and escape it, so a reader would get a
  // string where it expects an object.
  return typeof value === 'string' ? value : JSON.stringify(value);
}

/**
 * The way back from `loopToCache`, though not an exact one. JSON is written anew, so `{"a": 1}`
 * comes back as `{"a":1}`, and an `autopilot_config` that fell back to `{}` is written as "{}". A
 * new field of the record has to be added here as well as there, or it is lost when loops are
 * encoded.
 */
export function cacheToProtoLoop(loop: CachedLoop): Loop {
  // `BigInt(undefined)` throws, hence `?? 0` for the id and the counters even though their types
  // are required. Optional ids go through `optionalInt64` instead, so that an absent runner
  // doesn't turn into runner 0.
  return messageOf(LoopSchema, {
    id: BigInt(loop.id ?? 0),
    slug: loop.slug,
    name: loop.name,
    description: loop.description ?? '',
    agentSlug: loop.agent_slug ?? '',
    permissionMode: loop.permission_mode,
    promptTemplate: loop.prompt_template,
    promptVariablesJson: toJsonText(loop.prompt_variables),
    configOverridesJson: toJsonText(loop.config_overrides),
    executionMode: loop.execution_mode,
    cronExpression: loop.cron_expression ?? '',
    autopilotConfigJson: toJsonText(loop.autopilot_config),
    callbackUrl: loop.callback_url ?? '',
    repositoryId: optionalInt64(loop.repository_id),
    runnerId: optionalInt64(loop.runner_id),
    branchName: loop.branch_name ?? '',
    ticketId: optionalInt64(loop.ticket_id),
    credentialProfileId: optionalInt64(loop.credential_profile_id),
    status: loop.status,
    sandboxStrategy: loop.sandbox_strategy,
    sessionPersistence: loop.session_persistence,
    concurrencyPolicy: loop.concurrency_policy,
    maxConcurrentRuns: loop.max_concurrent_runs,
    maxRetainedRuns: loop.max_retained_runs,
    timeoutMinutes: loop.timeout_minutes,
    totalRuns: BigInt(loop.total_runs ?? 0),
    successfulRuns: BigInt(loop.successful_runs ?? 0),
    failedRuns: BigInt(loop.failed_runs ?? 0),
    activeRunCount: BigInt(loop.active_run_count ?? 0),
    avgDurationSec: loop.avg_duration_sec,
    lastRunAt: loop.last_run_at,
    createdAt: loop.created_at,
    updatedAt: loop.updated_at,
    usedEnvBundles: loop.used_env_bundles ?? [],
    // Not part of the record.
    idleTimeoutSec: undefined,
  });
}

/**
 * Ids fall back to 0 as in `cacheToProtoLoop`. Optional fields stay undefined and get no empty
 * text, which matches how `loopRunToCache` reads them.
 */
export function cacheToProtoLoopRun(run: CachedLoopRun): LoopRun {
  return messageOf(LoopRunSchema, {
    id: BigInt(run.id ?? 0),
    loopId: BigInt(run.loop_id ?? 0),
    runNumber: BigInt(run.run_number ?? 0),
    status: run.status,
    triggerType: run.trigger_type,
    podKey: run.pod_key,
    autopilotControllerKey: run.autopilot_controller_key,
    startedAt: run.started_at,
    completedAt: run.finished_at,
    durationSec: run.duration_sec,
    exitSummary: run.exit_summary,
    errorMessage: run.error_message,
    resolvedPrompt: run.resolved_prompt,
    createdAt: run.created_at,
  });
}
