// The rules of the loop form: its initial values, and the request that it sends.

import { mergeTexts } from '@corvantile/state/blocks/merge-texts.ts';
import type { CachedLoop } from '@corvantile/state/loop/loop-records.ts';
import type { ConfigValues } from '@/components/pod-creation/ConfigForm.tsx';
import type { LoopInput } from '@/lib/loops/loop-client.ts';
import { changedFields, withChangedNames } from '@/lib/requests/changed-fields.ts';

export interface LoopForm {
  name: string;
  description: string;
  prompt: string;
  agentSlug: string | null;
  /** Null lets the service choose. */
  runnerId: number | null;
  repositoryId: number | null;
  branch: string;
  /** Empty for the agent's own sign-in. */
  credentialName: string;
  /** In merge order. */
  runtimeBundleNames: readonly string[];
  /** Whether the user has chosen bundles. Until then the saved loop's bundles are shown. */
  hasChosenBundles: boolean;
  /** The agent settings that the user has changed. */
  settings: ConfigValues;
  executionMode: string;
  cronEnabled: boolean;
  cronExpression: string;
  sandboxStrategy: string;
  concurrencyPolicy: string;
  timeoutMinutes: number;
  callbackUrl: string;
  sessionPersistence: boolean;
  maxConcurrentRuns: number;
  /** 0 = unlimited. */
  maxRetainedRuns: number;
}

const DEFAULT_TIMEOUT = 60;

/** The initial values, from a saved loop or for a new one. Bundles are added when their lists have loaded. */
export function formOf(loop?: CachedLoop): LoopForm {
  return {
    name: loop?.name ?? '',
    description: loop?.description ?? '',
    prompt: loop?.prompt_template ?? '',
    agentSlug: loop?.agent_slug || null,
    runnerId: loop?.runner_id || null,
    repositoryId: loop?.repository_id || null,
    branch: loop?.branch_name ?? '',
    credentialName: '',
    runtimeBundleNames: [],
    hasChosenBundles: false,
    settings: {},
    executionMode: loop?.execution_mode || 'autopilot',
    cronEnabled: Boolean(loop?.cron_expression),
    cronExpression: loop?.cron_expression ?? '',
    sandboxStrategy: loop?.sandbox_strategy || 'persistent',
    concurrencyPolicy: loop?.concurrency_policy || 'skip',
    timeoutMinutes: loop?.timeout_minutes || DEFAULT_TIMEOUT,
    callbackUrl: loop?.callback_url ?? '',
    sessionPersistence: loop?.session_persistence ?? true,
    maxConcurrentRuns: loop?.max_concurrent_runs || 1,
    maxRetainedRuns: loop?.max_retained_runs ?? 0,
  };
}

export function isComplete({ name, prompt, agentSlug }: LoopForm): boolean {
  return name.trim() !== '' && prompt.trim() !== '' && agentSlug !== null;
}

type ChosenBundles = Pick<LoopForm, 'credentialName' | 'runtimeBundleNames'>;

export const bundleNames = ({ credentialName, runtimeBundleNames }: ChosenBundles) =>
  [credentialName, ...runtimeBundleNames].filter(Boolean);

export function inputOf(form: LoopForm) {
  return {
    name: form.name.trim(),
    description: form.description,
    agent_slug: form.agentSlug ?? undefined,
    prompt_template: form.prompt,
    runner_id: form.runnerId,
    repository_id: form.repositoryId,
    branch_name: form.branch,
    used_env_bundles: bundleNames(form),
    execution_mode: form.executionMode,
    cron_expression: form.cronEnabled ? form.cronExpression : '',
    sandbox_strategy: form.sandboxStrategy,
    concurrency_policy: form.concurrencyPolicy,
    timeout_minutes: form.timeoutMinutes,
    callback_url: form.callbackUrl,
    session_persistence: form.sessionPersistence,
    max_concurrent_runs: form.maxConcurrentRuns,
    max_retained_runs: form.maxRetainedRuns,
  } satisfies LoopInput;
}

/** The changed fields, for an edit. */
export function changesOf(start: LoopForm, form: LoopForm): LoopInput {
  return changedFields(inputOf(start), inputOf(form));
}

/** The changes, with their texts merged with what colleagues have written in them since. */
export function withTextsOf(latest: CachedLoop, changes: LoopInput, opened: LoopForm): LoopInput {
  const merged = (mine: string | undefined, before: string, theirs = '') =>
    mine === undefined || mine === theirs ? mine : mergeTexts(before, mine, theirs);
  return {
    ...changes,
    description: merged(changes.description, opened.description, latest.description),
    prompt_template: merged(changes.prompt_template, opened.prompt, latest.prompt_template),
  };
}

/** The saved bundles that still exist, in the shape of the form. */
export function savedBundles(
  names: readonly string[],
  offered: readonly { name: string; kind: string }[],
): ChosenBundles {
  const isOffered = (kind: string) => (name: string) =>
    offered.some((bundle) => bundle.kind === kind && bundle.name === name);
  return {
    credentialName: names.find(isOffered('credential')) ?? '',
    runtimeBundleNames: names.filter(isOffered('runtime')),
  };
}

/** All bundles, for an edit: the current ones with the user's changes applied to them. */
export function withChangedBundles(
  latest: ChosenBundles,
  opened: ChosenBundles,
  edited: ChosenBundles,
): string[] {
  const { credentialName } = edited.credentialName === opened.credentialName ? latest : edited;
  const runtimeBundleNames = withChangedNames(
    latest.runtimeBundleNames,
    opened.runtimeBundleNames,
    edited.runtimeBundleNames,
  );
  return bundleNames({ credentialName, runtimeBundleNames });
}

/** The largest number that fits into the request. The service has its own limits. */
const MOST = 2 ** 31 - 1;

function numberIn(text: string, least: number, otherwise: number): number {
  const value = Math.trunc(Number(text.trim() || Number.NaN));
  return Number.isNaN(value) ? otherwise : Math.min(Math.max(value, least), MOST);
}

export const timeoutIn = (text: string) =>
  Number(text) === 0 ? DEFAULT_TIMEOUT : numberIn(text, 1, DEFAULT_TIMEOUT);
export const concurrentRunsIn = (text: string) => numberIn(text, 1, 1);
export const retainedRunsIn = (text: string) => numberIn(text, 0, 0);
