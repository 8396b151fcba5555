// How a machine becomes a runner of an organisation, and the events about it.
import { create } from '@bufbuild/protobuf';
import { type Runner, RunnerSchema } from '@corvantile/schema/runner_api';
import type { Backend } from '../backend.ts';
import type { Member } from '../frame/access.ts';
import { invalid, problem } from '../frame/problem.ts';
import type { OrganizationRecord } from '../records/accounts.ts';
import { BUILTIN_AGENTS } from '../records/agents.ts';
import { isFull, planOf } from '../records/plans.ts';
import { pods, runnerMessage } from '../records/pods.ts';
import { runnerLogin, runnerLogins } from '../records/runner-registrations.ts';
import { LATEST_RUNNER_VERSION, type RunnerRecord, runners } from '../records/runners.ts';

/**
 * Any part of a runner except its id, which stays the same through every change.
 */
type RunnerFields = Partial<Omit<RunnerRecord, 'id'>>;

/** Adds a machine to an organisation, or updates its runner when it is known there. */
export function joinRunner(
  backend: Backend,
  org: OrganizationRecord,
  fields: RunnerFields & { nodeId: string },
): Runner {
  const { store } = backend;
  // Checked before anything is stored: 1 to 100 characters, so an empty id is refused too.
  if (!/^[\w.-]{1,100}$/.test(fields.nodeId))
    throw invalid('A node id has letters, digits, ".", "_" and "-"');
  const now = new Date().toISOString();
  // The order matters: callers may replace "online" by a status of their own, but the two times
  // always win over what they pass.
  const present = { status: 'online', ...fields, lastHeartbeat: now, updatedAt: now };
  const own = runners(store).filter((runner) => runner.organizationId === org.id);
  const known = own.find((runner) => runner.nodeId === fields.nodeId);
  // Only a new machine counts against the plan. With 3 runners allowed and 3 present, a known one
  // may join again, while a fourth node id is refused.
  if (!known && isFull(planOf(org).maxRunners, own.length)) {
    throw problem('RUNNER_QUOTA_EXCEEDED', `The plan allows ${planOf(org).maxRunners} runners`);
  }
  // A known runner keeps its id and any setting that `fields` does not name. The defaults are for
  // a new one, and `present` comes after them so that a reported version, for instance, replaces
  // the latest.
  const runner = known
    ? runners(store).change(known.id, present)
    : runners(store).add({
        ...create(RunnerSchema, {
          runnerVersion: LATEST_RUNNER_VERSION,
          maxConcurrentPods: 5,
          isEnabled: true,
          visibility: 'organization',
          availableAgents: BUILTIN_AGENTS.map((agent) => agent.slug),
          organizationId: org.id,
          createdAt: now,
        }),
        ...present,
      });
  return publish(backend, runner.status === 'online' ? 'runner:online' : 'runner:updated', runner);
}

/** Completes a runner's sign-in: adds it to the organisation of the user who authorises it. */
export function authorizeRunner(
  backend: Backend,
  { user, org }: Pick<Member, 'user' | 'org'>,
  authKey: string,
  nodeId = '',
): void {
  const login = runnerLogin(backend.store, authKey);
  // Both refusals come before the join, so a used or expired link adds no runner.
  if (login.status === 'authorized') throw problem('ALREADY_EXISTS', 'This runner is already authorized');
  if (login.status === 'expired') throw problem('FAILED_PRECONDITION', 'This authorization link has expired');
  const { hostInfoJson, runnerVersion } = login;
  const runner = joinRunner(backend, org, {
    nodeId: nodeId || login.nodeId || `runner-${login.id}`,
    registeredByUserId: user.id,
    // A program comes online when it is told to run.
    ...(hostInfoJson && runnerVersion && { hostInfoJson, runnerVersion, status: 'offline' }),
  });
  const outcome = { runnerId: runner.id, nodeId: runner.nodeId, orgSlug: org.slug };
  // Written last: if the join fails, say because the plan is full, the login stays open for
  // another attempt.
  runnerLogins(backend.store).change(login.id, outcome);
}

/**
 * Announces an update even if `fields` holds a status, and does not tell the relay;
 * `setRunnerPresence` does both for going on or off line.
 */
export function changeRunner(backend: Backend, runner: RunnerRecord, fields: RunnerFields): Runner {
  return publish(backend, 'runner:updated', runners(backend.store).change(runner.id, fields));
}

/** Takes a runner off the network or brings it back, as its clients and those of its pods see it. */
export function setRunnerPresence(
  backend: Backend,
  runner: RunnerRecord,
  status: 'online' | 'offline',
): void {
  const { store, relay } = backend;
  const changed = runners(store).change(runner.id, { status, lastHeartbeat: new Date().toISOString() });
  publish(backend, `runner:${status}`, changed);
  // The relay knows pods, not runners, so each pod of this runner is told separately.
  for (const pod of pods(store).filter((candidate) => candidate.runnerId === runner.id)) {
    relay.setRunnerConnected(pod.podKey, status === 'online');
  }
}

/**
 * Takes the runner as it is after the change, since the event carries what is passed here. The
 * returned message is the very one that was published, so the caller's answer and the event agree.
 */
function publish(
  { store, events }: Backend,
  type: 'runner:online' | 'runner:offline' | 'runner:updated',
  runner: RunnerRecord,
): Runner {
  const message = runnerMessage(store, runner);
  events.publish(runner.organizationId, type, {
    runnerId: runner.id,
    status: runner.status,
    runner: message,
  });
  return message;
}
