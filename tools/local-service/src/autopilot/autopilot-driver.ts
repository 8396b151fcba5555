// Drives pods towards a task: gives it to the pod once, and follows the work until it is done, a user steps in, or the
// circuit breaker trips. All that it remembers is in the records, so a restarted service goes on where it was.
import { create } from '@bufbuild/protobuf';
import {
  AutopilotControllerSchema,
  AutopilotIterationSchema,
  CircuitBreakerSchema,
} from '@corvantile/schema/autopilot';
import type { Backend } from '../backend.ts';
import { problem } from '../frame/problem.ts';
import { newSecret } from '../frame/sessions.ts';
import type { PodSession, TaskOutcome } from '../pods/pod-session.ts';
import {
  type AutopilotIterationRecord,
  type AutopilotRecord,
  autopilotIterations,
  autopilots,
  isActive,
} from '../records/autopilots.ts';
import { notify } from '../records/notifications.ts';
import { isLive, type PodRecord, podByKey } from '../records/pods.ts';
import { needsHelp, nextMove, type Thinking } from './control-agent.ts';

/**
 * A number left out or 0 falls back to a default in `startAutopilot`: 10 iterations, 300 seconds,
 * 3 iterations without progress, 30 minutes. `endsPod` makes the pod end with the autopilot, and
 * turns a call for help into a failure.
 */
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
  // `turn` is what cancels old plans: timers remember the turn they were set in, so one set in
  // turn 1 finds 2 here and does nothing. The caller's `fields` are spread first, so they can't
  // override the phase or the turn.
  const changed = autopilots(backend.store).change(autopilot.id, {
    ...fields,
    phase,
    userTakeover: phase === 'user_takeover',
    turn: autopilot.turn + 1,
  });
  publish(backend, isActive(changed) ? 'autopilot:status_changed' : 'autopilot:terminated', changed);
  // Only these two phases set a timer. In any other active phase the autopilot rests until
  // something calls `setPhase` again.
  if (phase === 'running') planIteration(backend, changed);
  if (phase === 'waiting_approval') planGivingUp(backend, changed);
  if (!isActive(changed) && changed.endsPod) {
    if (phase === 'completed') backend.pods.end(changed.podKey, 'completed');
    else {
      // A reason left by `askForHelp` goes first. Without one the phase is made readable:
      // `max_iterations` gives "The autopilot ended: max iterations".
      const message = changed.circuitBreaker?.reason || `The autopilot ended: ${phase.replaceAll('_', ' ')}`;
      backend.pods.end(changed.podKey, 'failed', { code: 'AUTOPILOT', message });
    }
  }
  return changed;
}

/** Takes up what a restart of the service interrupted. */
export function resumeAutopilots(backend: Backend): void {
  for (const { id, taskState } of autopilots(backend.store).filter(isActive)) {
    // The promise that would have reported the outcome ended with the old process, so a task
    // marked `sent` can't be followed any more. Marked `lost`, it makes `iterate` ask a user
    // instead of sending the task a second time.
    const autopilot = autopilots(backend.store).change(id, {
      taskState: taskState === 'sent' ? 'lost' : taskState,
    });
    if (autopilot.phase === 'running') planIteration(backend, autopilot);
    // The waiting time starts again in full, since the time already waited isn't taken into
    // account.
    if (autopilot.phase === 'waiting_approval') planGivingUp(backend, autopilot);
  }
}

/** An autopilot ends with its pod. */
export function followPod(backend: Backend, pod: PodRecord): void {
  if (isLive(pod)) return;
  for (const autopilot of autopilots(backend.store).filter(
    (candidate) => candidate.podKey === pod.podKey && isActive(candidate),
  )) {
    // The pod has ended already, so `endsPod` is cleared in the same change; otherwise `setPhase`
    // would end it once more.
    setPhase(backend, autopilot, pod.status === 'completed' ? 'completed' : 'stopped', { endsPod: false });
  }
}

/**
 * Only `id` and `turn` are kept for the timer, so `iterate` reads the record as it is by then. The
 * delay follows the agent's pace: 2 ms make 120 ms.
 */
function planIteration(backend: Backend, { id, turn }: AutopilotRecord): void {
  backend.timers.after(backend.pods.agentPaceMs * 60, () => {
    iterate(backend, id, turn);
  });
}

/**
 * With the default of 30 minutes this waits 1,800,000 ms. Every phase change in between raises the
 * turn, and the timer then finds nothing to stop.
 */
function planGivingUp(backend: Backend, { id, turn, approvalTimeoutMin }: AutopilotRecord): void {
  backend.timers.after(approvalTimeoutMin * 60_000, () => {
    const autopilot = autopilots(backend.store).get(id);
    if (autopilot?.turn === turn) setPhase(backend, autopilot, 'stopped');
  });
}

function iterate(backend: Backend, id: bigint, turn: number): void {
  const { store, pods } = backend;
  const autopilot = autopilots(store).get(id);
  // This also covers a record that is gone, as `undefined` never equals a turn.
  if (autopilot?.turn !== turn) return;
  const pod = podByKey(store, autopilot.orgId, autopilot.podKey);
  const session = pods.session(autopilot.podKey);
  // The order matters. A pod that has ended stops the autopilot before anything else is tried, and
  // a live pod without a session is looked at again later. A task that is still under way, as when
  // a user hands control back, is only watched and not sent again.
  if (!pod || !isLive(pod)) setPhase(backend, autopilot, 'stopped');
  else if (!session) planIteration(backend, autopilot);
  else if (autopilot.taskState === 'sent') watch(backend, autopilot, pod);
  else if (autopilot.taskState === 'lost') {
    const reason = 'The service was restarted during the task: look whether it was done';
    // The mark is cleared before the question, so if the autopilot is set running again, the task
    // counts as not yet given and can be sent anew.
    askForHelp(backend, autopilots(store).change(id, { taskState: undefined }), reason);
  } else makeMove(backend, autopilot, pod, session);
}

function makeMove(backend: Backend, autopilot: AutopilotRecord, pod: PodRecord, session: PodSession): void {
  const move = nextMove({
    iteration: autopilot.currentIteration + 1,
    task: autopilot.prompt,
    mode: pod.interactionMode,
    isDone: autopilot.taskState === 'done',
  });
  // Completion and calls for help come before the limit. A task done in iteration 10 of 10
  // therefore ends as completed and not as `max_iterations`.
  if (move.decision_type === 'TASK_COMPLETED') complete(backend, autopilot, move);
  else if (move.decision_type === 'NEED_HUMAN_HELP') askForHelp(backend, autopilot, move.reasoning);
  else if (autopilot.currentIteration >= autopilot.maxIterations) {
    setPhase(backend, autopilot, 'max_iterations');
  } else if (move.action.type === 'send_input') sendTask(backend, autopilot, pod, session, move);
  else observe(backend, autopilot, move);
}

function sendTask(
  backend: Backend,
  before: AutopilotRecord,
  pod: PodRecord,
  session: PodSession,
  move: Thinking,
): void {
  // `sent` is stored before the prompt goes out, so a restart at any later moment finds the mark
  // and knows that the task may have been done.
  const { autopilot, iterationId } = beginIteration(backend, before, move, { taskState: 'sent' });
  const { content } = move.action;
  changeIteration(backend, autopilot, iterationId, 'action_sent', content);
  // Not awaited, since the pod may work for a long time. `takeOutcome` takes over when it ends, in
  // whatever phase the autopilot is by then.
  void session.prompt(content).then((outcome) => takeOutcome(backend, autopilot, iterationId, outcome));
  // The pod is read again because the prompt may already have changed its status, and `watch`
  // judges that status at once.
  watch(backend, autopilot, podByKey(backend.store, pod.orgId, pod.podKey) ?? pod);
}

function observe(backend: Backend, before: AutopilotRecord, move: Thinking): void {
  const { autopilot, iterationId } = beginIteration(backend, before, move);
  changeIteration(backend, autopilot, iterationId, 'completed', move.action.reason);
  // With a threshold of 3, iterations 1 and 2 plan another look and the third asks for help.
  if (move.iteration < autopilot.noProgressThreshold) planIteration(backend, autopilot);
  else askForHelp(backend, autopilot, `No file has changed in ${move.iteration} iterations`);
}

function beginIteration(
  backend: Backend,
  { id }: AutopilotRecord,
  move: Thinking,
  fields: Pick<AutopilotRecord, 'taskState'> = {},
): { autopilot: AutopilotRecord; iterationId: bigint } {
  const now = new Date().toISOString();
  // The turn stays as it is, because a new iteration is no change of phase. Callers must go on
  // with the returned record, as the one they passed in still has the old iteration and task
  // state.
  const autopilot = autopilots(backend.store).change(id, {
    ...fields,
    currentIteration: move.iteration,
    lastIterationAt: now,
  });
  publish(backend, 'autopilot:status_changed', autopilot);
  const iteration = autopilotIterations(backend.store).add({
    ...create(AutopilotIterationSchema, {
      iterationNumber: move.iteration,
      status: 'started',
      startedAt: now,
    }),
    controllerId: id,
  });
  publishIteration(backend, autopilot, iteration);
  think(backend, autopilot, move);
  return { autopilot, iterationId: iteration.id };
}

/** The pod has done the task or failed at it, perhaps while a user steered or the autopilot waited for one. */
function takeOutcome(
  backend: Backend,
  { id }: AutopilotRecord,
  iterationId: bigint,
  { result, reply }: TaskOutcome,
): void {
  const isDone = result === 'done';
  // The outcome is stored in every phase, so an autopilot that runs again later knows whether the
  // task is done. After a failure the state is cleared, and the task may be given again.
  const autopilot = autopilots(backend.store).change(id, { taskState: isDone ? 'done' : undefined });
  const said = reply || (isDone ? 'The task was sent' : 'The task was interrupted');
  changeIteration(backend, autopilot, iterationId, isDone ? 'completed' : 'error', said);
  // In other phases, such as a user's takeover, the outcome is only recorded. A task that ends
  // well while the autopilot waits for approval needs no approval any more: the phase goes back to
  // `running` with a closed breaker, and the new turn voids the planned giving up.
  if (autopilot.phase !== 'running' && autopilot.phase !== 'waiting_approval') return;
  if (!isDone) askForHelp(backend, autopilot, said);
  else if (autopilot.phase === 'running') planIteration(backend, autopilot);
  else
    setPhase(backend, autopilot, 'running', {
      circuitBreaker: create(CircuitBreakerSchema, { state: 'closed' }),
    });
}

function complete(backend: Backend, autopilot: AutopilotRecord, thinking: Thinking): void {
  think(backend, autopilot, thinking);
  setPhase(backend, autopilot, 'completed');
  notify(backend, autopilot.orgId, [autopilot.createdById], {
    source: 'task:completed',
    entityId: autopilot.podKey,
    title: 'Autopilot finished',
    body: autopilot.prompt || 'The task is complete',
    link: `/workspace?pod=${autopilot.podKey}`,
  });
}

/** No user follows a loop's run, so it fails instead. */
function askForHelp(backend: Backend, autopilot: AutopilotRecord, reason: string): void {
  think(backend, autopilot, needsHelp(autopilot.currentIteration, reason, autopilot.prompt));
  // The reason is kept in the breaker, where `setPhase` finds it as the failure message if the pod
  // has to end too.
  setPhase(backend, autopilot, autopilot.endsPod ? 'failed' : 'waiting_approval', {
    circuitBreaker: create(CircuitBreakerSchema, { state: 'open', reason }),
  });
}

/** Asks for help when the pod does not answer: it waits for a user itself, or is silent. */
function watch(
  backend: Backend,
  { id, turn, endsPod, iterationTimeoutSec }: AutopilotRecord,
  pod: PodRecord,
): void {
  // Reads the record anew on every call. A new phase or a reported outcome both make it undefined,
  // which ends the watch without any explicit cancelling.
  const isUnderWay = () => {
    const now = autopilots(backend.store).get(id);
    return now?.turn === turn && now.taskState === 'sent' ? now : undefined;
  };
  // Hears the changes of all pods, so those of others are passed over. It unsubscribes itself at
  // the first change after the task is no longer under way.
  const judge = ({ podKey, agentStatus }: PodRecord) => {
    const autopilot = isUnderWay();
    if (!autopilot) ignore();
    else if (podKey !== autopilot.podKey || agentStatus !== 'waiting') return;
    // A user who has opened the run's pod can answer there.
    else if (!endsPod || backend.relay.connections(podKey) === 0) {
      // Unsubscribes first, since asking for help may end the pod and so report another change.
      ignore();
      askForHelp(backend, autopilot, 'The agent waits for an answer');
    }
  };
  const ignore = backend.pods.onChange(judge);
  // The time limit also holds while a user has the pod open: that only holds back the question
  // about a waiting agent.
  backend.timers.after(iterationTimeoutSec * 1000, () => {
    ignore();
    const autopilot = isUnderWay();
    if (autopilot) askForHelp(backend, autopilot, `No answer within ${iterationTimeoutSec} seconds`);
  });
  // The pod may have been waiting before the subscription began, and no change would tell. This
  // call has to stay below the one that sets `ignore`, which `judge` uses.
  judge(pod);
}

function changeIteration(
  backend: Backend,
  autopilot: AutopilotRecord,
  id: bigint,
  status: string,
  result: string,
): void {
  const changes = { status, result: result.slice(0, 400) };
  publishIteration(backend, autopilot, autopilotIterations(backend.store).change(id, changes));
}

/**
 * The thinking is only published, not stored, so a client that connects later doesn't get it from
 * here.
 */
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
