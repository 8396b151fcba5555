// Runs loops: starts a pod for each run, gives its agent the prompt, and records how it ended. A run follows its pod,
// so ending its pod by hand ends the run as well.
import { create } from '@bufbuild/protobuf';
import { LoopRunSchema } from '@corvantile/schema/loop';
import { PodLoopInfoSchema } from '@corvantile/schema/pod';
import { startAutopilot } from '../autopilot/autopilot-driver.ts';
import type { Backend } from '../backend.ts';
import { readJsonObject } from '../frame/json-object.ts';
import { invalid } from '../frame/problem.ts';
import { createPodFor } from '../pods/new-pod.ts';
import { permissionModeIn } from '../pods/permission-mode.ts';
import type { TaskOutcome } from '../pods/pod-session.ts';
import { organizations, users } from '../records/accounts.ts';
import { withoutDefaults } from '../records/agent-settings.ts';
import { agentNamed, BUILTIN_AGENTS } from '../records/agents.ts';
import { autopilotIterations, autopilots } from '../records/autopilots.ts';
import {
  activeRuns,
  isUnderWay,
  type LoopRecord,
  type LoopRunRecord,
  loopRuns,
  loops,
} from '../records/loops.ts';
import { notify } from '../records/notifications.ts';
import { isLive, type PodRecord } from '../records/pods.ts';
import { tickets } from '../records/tickets.ts';
import { homeOf, takeUpHome } from './loop-home.ts';

export type Trigger = 'cron' | 'api' | 'manual';
/**
 * A completed run counts as a success, a failed or timed-out one as a failure; a cancelled run
 * adds to the total alone.
 */
type Outcome = 'completed' | 'failed' | 'cancelled' | 'timeout';

/** A run, or why there is none. */
export function triggerLoop(
  backend: Backend,
  loop: LoopRecord,
  triggerType: Trigger,
  variablesJson = '',
): LoopRunRecord | { skipped: string } {
  const { store } = backend;
  // Comes first, because it throws on variables that are no JSON object: by then no run has been
  // cancelled or recorded.
  const resolvedPrompt = resolvePrompt(loop, variablesJson);
  const active = activeRuns(store, loop.id);
  // A limit of 0 still lets one run through.
  const isFull = active.length >= Math.max(1, loop.maxConcurrentRuns);
  // The oldest listed run must end before the new one is added. finishRun starts the first pending
  // run without a pod, so it would find the new one and start it, and the last line would start it
  // a second time.
  if (isFull && loop.concurrencyPolicy === 'replace') finishRun(backend, active[0]!, 'cancelled');
  if (isFull && loop.concurrencyPolicy === 'skip') {
    const reason = `${active.length} of ${loop.maxConcurrentRuns} runs are under way`;
    // A schedule has no caller to read the reason, so the skipped run is recorded. Other triggers
    // get it as the return value only.
    if (triggerType === 'cron') {
      addRun(backend, loop, { status: 'skipped', triggerType, resolvedPrompt, exitSummary: reason });
    }
    return { skipped: reason };
  }
  const run = addRun(backend, loop, { status: 'pending', triggerType, resolvedPrompt });
  // A queued run stays pending without a pod key, and by that finishRun recognizes it when a place
  // becomes free.
  return isFull && loop.concurrencyPolicy === 'queue' ? run : startRun(backend, run);
}

export function cancelRun(backend: Backend, run: LoopRunRecord): void {
  finishRun(backend, run, 'cancelled');
}

/** Takes in what became of a run's pod. */
export function followPod(backend: Backend, pod: PodRecord): void {
  if (!pod.loop) return;
  const run = loopRuns(backend.store).find(
    (candidate) => candidate.podKey === pod.podKey && isUnderWay(candidate),
  );
  if (!run) return;
  // Only a pending run begins work, so a second report that the pod is running doesn't give the
  // prompt again.
  if (pod.status === 'running' && run.status === 'pending') beginWork(backend, run, pod);
  else if (pod.status === 'completed') {
    // endWork has stored a summary for a run with a single prompt. An autopilot run doesn't pass
    // through there, so its summary is the result of its last iteration.
    finishRun(backend, run, 'completed', { exitSummary: run.exitSummary || lastResult(backend, run) });
  } else if (pod.status === 'terminated') finishRun(backend, run, 'cancelled');
  else if (!isLive(pod))
    finishRun(backend, run, 'failed', { errorMessage: pod.errorMessage ?? 'The pod failed' });
}

/** The last result that the autopilot of a run has received. */
function lastResult({ store }: Backend, { autopilotControllerKey: key }: LoopRunRecord): string {
  const autopilot =
    key && autopilots(store).find(({ autopilotControllerKey }) => autopilotControllerKey === key);
  if (!autopilot) return '';
  return (
    autopilotIterations(store)
      .filter(({ controllerId }) => controllerId === autopilot.id)
      .at(-1)?.result ?? ''
  );
}

/** Runs whose pod was at work when the service ended cannot go on; those that waited for their turn get it. */
export function closeInterruptedRuns(backend: Backend): void {
  // finishRun may start a waiting run of the same loop, which then has a pod key as well. The list
  // is drawn up before the first run is ended, so such a run isn't failed along with the
  // interrupted ones.
  for (const run of loopRuns(backend.store).filter(
    (candidate) => isUnderWay(candidate) && !!candidate.podKey,
  )) {
    finishRun(backend, run, 'failed', { errorMessage: 'The service was restarted during the run' });
  }
}

function addRun({ store }: Backend, loop: LoopRecord, fields: Partial<LoopRunRecord>): LoopRunRecord {
  // The number is counted on the stored loop, not taken from the runs that are left, so forgetting
  // old runs doesn't give a number out twice. After 41 comes 42, even if only three runs are kept.
  // Skipped runs use up a number too.
  const { lastRunNumber } = loops(store).change(loop.id, {
    lastRunNumber: (loops(store).get(loop.id)?.lastRunNumber ?? 0) + 1,
    lastRunAt: new Date().toISOString(),
  });
  const message = create(LoopRunSchema, {
    loopId: loop.id,
    runNumber: BigInt(lastRunNumber),
    createdAt: new Date().toISOString(),
  });
  return loopRuns(store).add({ ...message, orgId: loop.orgId, ...fields });
}

/**
 * Creates the pod and notes its key on the run, which stays pending until followPod hears that the
 * pod is running. Whatever is thrown on the way ends the run as failed instead of reaching the
 * trigger.
 */
function startRun(backend: Backend, run: LoopRunRecord): LoopRunRecord {
  const { store, timers } = backend;
  const loop = loops(store).get(run.loopId);
  const org = organizations(store).get(run.orgId);
  const user = loop && users(store).get(loop.createdById);
  if (!loop || !org || !user) return run;
  try {
    const agentSlug = loop.agentSlug || 'claude-code';
    // The prompt is handed over through the pod's session, so the agent has to support `acp`. A
    // slug that is not among the built-in agents is refused here as well.
    if (!BUILTIN_AGENTS.find(({ slug }) => slug === agentSlug)?.supportedModes.includes('acp')) {
      throw invalid(
        `${agentNamed(agentSlug).name} works only in a terminal, where no loop can give it a task`,
      );
    }
    const settings = withoutDefaults(agentSlug, readObject(loop.configOverridesJson));
    const isPersistent = loop.sandboxStrategy === 'persistent';
    // Looked up before the new pod exists: homeOf falls back to the loop's last pod, which would
    // otherwise be the one just created.
    const home = isPersistent ? homeOf(store, loop) : undefined;
    const pod = createPodFor(backend, org, user, {
      agentSlug,
      runnerId: loop.runnerId,
      repositoryId: loop.repositoryId,
      ticketSlug: loop.ticketId === undefined ? undefined : tickets(store).get(loop.ticketId)?.slug,
      extra: {
        alias: `${loop.name} #${run.runNumber}`,
        loop: create(PodLoopInfoSchema, { id: loop.id, name: loop.name, slug: loop.slug }),
        interactionMode: 'acp',
        // A loop may do everything that it wasn't denied, since no user is there to answer.
        permissionMode: loop.permissionMode || permissionModeIn(settings) || 'bypassPermissions',
        model: typeof settings.model === 'string' ? settings.model : undefined,
        envBundles: loop.usedEnvBundles,
        ...(loop.branchName ? { branchName: loop.branchName } : {}),
        ...(home ? takeUpHome(store, loop, home) : {}),
      },
    });
    // Only a pod that found no home becomes one. Later runs that take up its folder leave the key
    // as it is, so it keeps naming the pod that made the folder.
    if (isPersistent && !home) loops(store).change(loop.id, { homePodKey: pod.podKey });
    if (loop.timeoutMinutes > 0) {
      timers.after(loop.timeoutMinutes * 60_000, () => {
        // Read again because the run may have ended or been forgotten by now, and because
        // finishRun needs the pod key, which is stored only after this timer is set. A timeout of
        // 0 minutes sets no timer.
        const current = loopRuns(store).get(run.id);
        if (current && isUnderWay(current)) {
          finishRun(backend, current, 'timeout', {
            errorMessage: `No end after ${loop.timeoutMinutes} minutes`,
          });
        }
      });
    }
    return loopRuns(store).change(run.id, { podKey: pod.podKey });
  } catch (error) {
    // There is no pod key on the run yet, so finishRun ends no pod here, but it still counts the
    // failure and starts the next waiting run.
    return finishRun(backend, run, 'failed', {
      errorMessage: (error as { rawMessage?: string }).rawMessage ?? String(error),
    });
  }
}

function beginWork(backend: Backend, run: LoopRunRecord, pod: PodRecord): void {
  const { store, events, timers } = backend;
  const loop = loops(store).get(run.loopId);
  loopRuns(store).change(run.id, { status: 'running', startedAt: new Date().toISOString() });
  events.publish(run.orgId, 'loop_run:started', { loopId: run.loopId, runId: run.id });
  // The pod has said that it runs; its program is there a moment later.
  timers.after(0, () => {
    if (loop?.executionMode === 'autopilot') {
      // The autopilot gives the prompt and, with `endsPod`, sees to the end of the pod. Its key
      // goes on the run so that lastResult can find its iterations.
      const { autopilotControllerKey } = startAutopilot(backend, pod, loop.createdById, {
        ...autopilotSettings(loop),
        prompt: run.resolvedPrompt,
        endsPod: true,
      });
      loopRuns(store).change(run.id, { autopilotControllerKey });
      return;
    }
    void backend.pods
      .session(pod.podKey)
      ?.prompt(run.resolvedPrompt)
      .then((outcome) => endWork(backend, run, pod, outcome));
  });
}

/** The run ends with its pod. */
function endWork(
  { store, pods: host }: Backend,
  { id }: LoopRunRecord,
  { podKey }: PodRecord,
  { result, reply }: TaskOutcome,
): void {
  // An answer can take long, and the run may have been cancelled or timed out meanwhile; then its
  // late outcome is dropped.
  const run = loopRuns(store).get(id);
  if (!run || !isUnderWay(run)) return;
  const summary = reply.trim().slice(0, 400);
  if (result === 'done') {
    // Stored before the pod ends, since followPod reads the summary when it hears of that end.
    loopRuns(store).change(id, { exitSummary: summary });
    host.end(podKey, 'completed');
  } else if (result === 'interrupted') host.end(podKey, 'terminated');
  else host.end(podKey, 'failed', { code: 'TASK', message: summary || 'The agent could not do its task' });
}

/**
 * Every end of a run comes through here: it closes the record, ends the pod, updates the loop's
 * counts, tells those concerned and passes the free place on. Callers check that the run is still
 * under way where it may have ended already; a second call would count it twice.
 */
function finishRun(
  backend: Backend,
  run: LoopRunRecord,
  status: Outcome,
  fields: Partial<Omit<LoopRunRecord, 'id'>> = {},
): LoopRunRecord {
  const { store, events } = backend;
  const completedAt = new Date().toISOString();
  // A run that never began work has no duration, and averageDuration leaves it out.
  const durationSec = run.startedAt ? Math.round((Date.now() - Date.parse(run.startedAt)) / 1000) : undefined;
  // The run is closed before its pod is ended. When followPod then hears of the pod, it finds no
  // run under way and can't finish this one again as cancelled.
  const finished = loopRuns(store).change(run.id, { ...fields, status, completedAt, durationSec });
  if (run.podKey) backend.pods.end(run.podKey, 'terminated');

  const loop = loops(store).get(run.loopId);
  // A cancelled run is announced with the failed type too, though it isn't counted as a failure
  // and sends no notification.
  const type = status === 'completed' ? 'loop_run:completed' : 'loop_run:failed';
  events.publish(run.orgId, type, { loopId: run.loopId, runId: run.id });
  if (!loop) return finished;
  loops(store).change(loop.id, {
    totalRuns: loop.totalRuns + 1n,
    successfulRuns: loop.successfulRuns + (status === 'completed' ? 1n : 0n),
    failedRuns: loop.failedRuns + (status === 'failed' || status === 'timeout' ? 1n : 0n),
    avgDurationSec: averageDuration(backend, loop),
  });
  if (status === 'failed' || status === 'timeout') {
    notify(backend, run.orgId, [loop.createdById], {
      source: 'task:completed',
      title: `${loop.name} #${run.runNumber} did not finish`,
      body: finished.errorMessage,
      link: `/loops/${loop.slug}`,
      priority: 'high',
    });
  }
  // Comes after the average, which therefore still includes the runs that are dropped now.
  forgetOldRuns(backend, loop);
  // Not awaited, so a slow webhook doesn't hold up the next run. It catches its own errors.
  void reportResult(backend, loop, finished);
  // Pending runs with a pod key have been started already and wait for their pod.
  const next = activeRuns(store, loop.id).find(({ podKey, status: waits }) => waits === 'pending' && !podKey);
  if (next) startRun(backend, next);
  return finished;
}

function averageDuration({ store }: Backend, { id }: LoopRecord): number | undefined {
  const durations = loopRuns(store)
    .filter((run) => run.loopId === id && run.durationSec !== undefined)
    .map(({ durationSec = 0 }) => durationSec);
  return durations.length ? durations.reduce((sum, each) => sum + each, 0) / durations.length : undefined;
}

function forgetOldRuns({ store }: Backend, { id, maxRetainedRuns }: LoopRecord): void {
  // Zero or less keeps everything. Without this line -2 would become `slice(0, 2)` and drop the
  // two oldest.
  if (maxRetainedRuns <= 0) return;
  const finished = loopRuns(store).filter((run) => run.loopId === id && !isUnderWay(run));
  // With five finished runs and three to keep, `slice(0, -3)` yields the first two, the oldest as
  // long as the store lists runs in the order they were added.
  for (const run of finished.slice(0, -maxRetainedRuns)) loopRuns(store).remove(run.id);
}

/** Tells the loop's webhook; one that cannot be reached is a warning, not a failure. */
async function reportResult({ events }: Backend, loop: LoopRecord, run: LoopRunRecord): Promise<void> {
  if (!loop.callbackUrl) return;
  const { status, exitSummary, errorMessage, durationSec } = run;
  // JSON.stringify throws on a bigint, so the number is converted for the body.
  const runNumber = Number(run.runNumber);
  try {
    const response = await fetch(loop.callbackUrl, {
      method: 'POST',
      headers: { 'content-type': 'application/json' },
      body: JSON.stringify({
        loop: loop.slug,
        run: runNumber,
        status,
        exitSummary,
        errorMessage,
        durationSec,
      }),
      signal: AbortSignal.timeout(5000),
    });
    // fetch resolves for answers such as 404 or 500 too; throwing sends them the same way as a
    // host that can't be reached.
    if (!response.ok) throw new Error(`It answered ${response.status}`);
  } catch (error) {
    events.publish(run.orgId, 'loop_run:warning', {
      runNumber: run.runNumber,
      warning: 'The webhook could not be told',
      detail: `${loop.callbackUrl}: ${(error as Error).message}`,
    });
  }
}

/** The template with its {{variables}}: those of the trigger before those of the loop. */
function resolvePrompt(loop: LoopRecord, variablesJson: string): string {
  // The later spread wins: with `env` as `test` in the loop and `live` from the trigger, `{{ env
  // }}` becomes `live`. A name that neither has stays in the text as written. The own-property
  // test keeps `{{toString}}` from picking up an inherited function.
  const variables = { ...readObject(loop.promptVariablesJson), ...readObject(variablesJson) };
  return loop.promptTemplate.replace(/\{\{\s*([\w.-]+)\s*\}\}/g, (whole, name) =>
    Object.hasOwn(variables, name) ? String(variables[name]) : whole,
  );
}

/**
 * Takes over whole numbers only. A value such as 2.5 or "5" is left out altogether, so
 * startAutopilot sees no such setting.
 */
function autopilotSettings(loop: LoopRecord): { maxIterations?: number; iterationTimeoutSec?: number } {
  const { max_iterations: maxIterations, iteration_timeout_sec: iterationTimeoutSec } = readObject(
    loop.autopilotConfigJson,
  );
  return {
    ...(Number.isInteger(maxIterations) ? { maxIterations: maxIterations as number } : {}),
    ...(Number.isInteger(iterationTimeoutSec) ? { iterationTimeoutSec: iterationTimeoutSec as number } : {}),
  };
}

/** Empty counts as an object without members; anything else that is no JSON object is refused. */
export function readObject(json: string): Record<string, unknown> {
  const value = readJsonObject(json);
  if (!value) throw invalid('Variables and settings are JSON objects');
  return value;
}
