// Drives pods towards a task: one iteration after the other, until it is done, a user steps in, or the circuit breaker
// trips. All that it remembers is in the records, so a restarted service goes on where it was.
import { create } from '@bufbuild/protobuf';
import {
  AutopilotControllerSchema,
  AutopilotIterationSchema,
  CircuitBreakerSchema,
} from '@corvantile/schema/autopilot';
import type { Backend } from '../backend.ts';
import { problem } from '../frame/problem.ts';
import { newSecret } from '../frame/sessions.ts';
import {
  type AutopilotIterationRecord,
  type AutopilotRecord,
  autopilotIterations,
  autopilots,
  isActive,
} from '../records/autopilots.ts';
import { notify } from '../records/notifications.ts';
import { isLive, type PodRecord, podByKey } from '../records/pods.ts';
import { completed, needsHelp, nextMove, type Thinking } from './control-agent.ts';

export interface AutopilotWish {
  prompt: string;
  maxIterations?: number;
  iterationTimeoutSec?: number;
  noProgressThreshold?: number;
  approvalTimeoutMin?: number;
  endsPod?: boolean;
}

/** Puts an autopilot on a pod; a pod has one at a time. */
export function startAutopilot(
  backend: Backend,
  pod: PodRecord,
  createdById: bigint,
  wish: AutopilotWish,
): AutopilotRecord {
  const { store } = backend;
  if (!isLive(pod)) throw problem('FAILED_PRECONDITION', 'The pod is not active');
  if (autopilots(store).find((other) => other.podKey === pod.podKey && isActive(other))) {
    throw problem('ALREADY_EXISTS', 'An autopilot drives this pod already');
  }
  const now = new Date().toISOString();
  const message = create(AutopilotControllerSchema, {
    autopilotControllerKey: `ap-${newSecret().slice(0, 16)}`,
    podKey: pod.podKey,
    phase: 'running',
    maxIterations: wish.maxIterations || 10,
    circuitBreaker: { state: 'closed' },
    prompt: wish.prompt,
    startedAt: now,
    createdAt: now,
  });
  const autopilot = autopilots(store).add({
    ...message,
    orgId: pod.orgId,
    createdById,
    iterationTimeoutSec: wish.iterationTimeoutSec || 300,
    noProgressThreshold: wish.noProgressThreshold || 3,
    approvalTimeoutMin: wish.approvalTimeoutMin || 30,
    turn: 1,
    ...(wish.endsPod ? { endsPod: true } : {}),
  });
  publish(backend, 'autopilot:created', autopilot);
  planIteration(backend, autopilot);
  return autopilot;
}

/** Gives an autopilot another phase; what was planned before no longer counts. */
export function setPhase(
  backend: Backend,
  autopilot: AutopilotRecord,
  phase: string,
  fields: Partial<Omit<AutopilotRecord, 'id'>> = {},
): AutopilotRecord {
  const changed = autopilots(backend.store).change(autopilot.id, {
    ...fields,
    phase,
    userTakeover: phase === 'user_takeover',
    turn: autopilot.turn + 1,
  });
  publish(backend, isActive(changed) ? 'autopilot:status_changed' : 'autopilot:terminated', changed);
  if (phase === 'running') planIteration(backend, changed);
  if (phase === 'waiting_approval') planGivingUp(backend, changed);
  if (!isActive(changed) && changed.endsPod) {
    if (phase === 'completed') backend.pods.end(changed.podKey, 'completed');
    else {
      const why = changed.circuitBreaker?.reason || phase.replaceAll('_', ' ');
      const message = `The autopilot ended: ${why}`;
      backend.pods.end(changed.podKey, 'failed', { code: 'AUTOPILOT', message });
    }
  }
  return changed;
}

/** Takes up what a restart of the service interrupted. */
export function resumeAutopilots(backend: Backend): void {
  for (const autopilot of autopilots(backend.store).filter(isActive)) {
    if (autopilot.phase === 'running') planIteration(backend, autopilot);
    if (autopilot.phase === 'waiting_approval') planGivingUp(backend, autopilot);
  }
}

/** An autopilot ends with its pod. */
export function followPod(backend: Backend, pod: PodRecord): void {
  if (isLive(pod)) return;
  for (const autopilot of autopilots(backend.store).filter(
    (candidate) => candidate.podKey === pod.podKey && isActive(candidate),
  )) {
    setPhase(backend, autopilot, pod.status === 'completed' ? 'completed' : 'stopped', { endsPod: false });
  }
}

function planIteration(backend: Backend, { id, turn }: AutopilotRecord): void {
  backend.timers.after(backend.pods.agentPaceMs * 60, () => {
    iterate(backend, id, turn).catch((error) => backend.log(`Autopilot ${id} failed: ${error.stack}`));
  });
}

function planGivingUp(backend: Backend, { id, turn, approvalTimeoutMin }: AutopilotRecord): void {
  backend.timers.after(approvalTimeoutMin * 60_000, () => {
    const autopilot = autopilots(backend.store).get(id);
    if (autopilot?.turn === turn) setPhase(backend, autopilot, 'stopped');
  });
}

async function iterate(backend: Backend, id: bigint, turn: number): Promise<void> {
  const { store, pods } = backend;
  const before = autopilots(store).get(id);
  if (before?.turn !== turn) return;
  const pod = podByKey(store, before.orgId, before.podKey);
  const session = pods.session(before.podKey);
  if (!pod || !isLive(pod)) return void setPhase(backend, before, 'stopped');
  if (!session) return planIteration(backend, before);

  const move = nextMove(before.currentIteration + 1, { task: before.prompt, mode: pod.interactionMode });
  if (!move) {
    think(backend, before, completed(before.currentIteration));
    setPhase(backend, before, 'completed');
    return notify(backend, before.orgId, [before.createdById], {
      source: 'task:completed',
      entityId: before.podKey,
      title: 'Autopilot finished',
      body: before.prompt || 'The task is complete',
      link: `/workspace?pod=${before.podKey}`,
    });
  }
  if (before.currentIteration >= before.maxIterations) {
    return void setPhase(backend, before, 'max_iterations');
  }

  const now = new Date().toISOString();
  const autopilot = autopilots(store).change(id, {
    currentIteration: move.iteration,
    lastIterationAt: now,
  });
  publish(backend, 'autopilot:status_changed', autopilot);
  const iteration = autopilotIterations(store).add({
    ...create(AutopilotIterationSchema, {
      iterationNumber: move.iteration,
      status: 'started',
      startedAt: now,
    }),
    controllerId: id,
  });
  publishIteration(backend, autopilot, iteration);
  think(backend, autopilot, move);
  const finish = (status: string, result: string) =>
    publishIteration(
      backend,
      autopilot,
      autopilotIterations(store).change(iteration.id, { status, result: result.slice(0, 400) }),
    );
  finish('action_sent', move.action.content);

  const outcome = await Promise.race([
    session
      .prompt(move.action.content)
      .then(({ result, reply }) => (result === 'failed' ? { hindrance: reply } : { reply })),
    hindrance(backend, autopilot),
  ]);
  const after = autopilots(store).get(id);
  if ('reply' in outcome) finish('completed', outcome.reply || move.action.reason);
  else finish('error', outcome.hindrance);
  if (after?.turn !== turn) return;

  const isFruitless = move.iteration >= after.noProgressThreshold && /\bstuck\b/i.test(after.prompt);
  const reason =
    'hindrance' in outcome
      ? outcome.hindrance
      : isFruitless
        ? `No file has changed in ${after.noProgressThreshold} iterations`
        : undefined;
  if (reason === undefined) return planIteration(backend, after);
  think(backend, after, needsHelp(move.iteration, reason, move.action.content));
  setPhase(backend, after, 'waiting_approval', {
    circuitBreaker: create(CircuitBreakerSchema, { state: 'open', reason }),
  });
}

/** What keeps a pod from answering: a question that only a user can answer, or silence. */
function hindrance(backend: Backend, autopilot: AutopilotRecord): Promise<{ hindrance: string }> {
  const { promise, resolve } = Promise.withResolvers<{ hindrance: string }>();
  const ignore = backend.pods.onChange((pod) => {
    if (pod.podKey !== autopilot.podKey) return;
    if (pod.agentStatus === 'waiting') resolve({ hindrance: 'The agent waits for a permission' });
    else if (!isLive(pod)) resolve({ hindrance: 'The pod has ended' });
    else if (pod.agentStatus === 'idle') ignore();
  });
  backend.timers.after(autopilot.iterationTimeoutSec * 1000, () =>
    resolve({ hindrance: `No answer within ${autopilot.iterationTimeoutSec} seconds` }),
  );
  return promise.finally(ignore);
}

function think({ events }: Backend, autopilot: AutopilotRecord, thinking: Thinking): void {
  const { orgId, autopilotControllerKey, podKey } = autopilot;
  events.publish(orgId, 'autopilot:thinking', {
    autopilotControllerKey,
    podKey,
    thinkingJson: JSON.stringify(thinking),
  });
}

function publish(
  { events }: Backend,
  type: 'autopilot:created' | 'autopilot:status_changed' | 'autopilot:terminated',
  autopilot: AutopilotRecord,
): void {
  const { orgId, autopilotControllerKey, podKey } = autopilot;
  events.publish(orgId, type, { autopilotControllerKey, podKey, controller: autopilot });
}

function publishIteration(
  { events }: Backend,
  { orgId, autopilotControllerKey, podKey }: AutopilotRecord,
  iteration: AutopilotIterationRecord,
): void {
  events.publish(orgId, 'autopilot:iteration', { autopilotControllerKey, podKey, iteration });
}
