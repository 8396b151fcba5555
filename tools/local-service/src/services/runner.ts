// Runners: the machines of an organisation, their upgrades and logs, and how a new one joins.
import { existsSync, readdirSync, statSync } from 'node:fs';
import { hostname } from 'node:os';
import { join } from 'node:path';
import { create, type MessageInitShape } from '@bufbuild/protobuf';
import {
  type RunnerLog,
  RunnerLogSchema,
  RunnerService,
  type SandboxStatusSchema,
} from '@corvantile/schema/runner_api';
import type { Backend, Service } from '../backend.ts';
import { endAfter } from '../frame/lifetime.ts';
import { page } from '../frame/paging.ts';
import { invalid, notFound, problem } from '../frame/problem.ts';
import { hashOf, newSecret } from '../frame/sessions.ts';
import type { Store } from '../frame/store.ts';
import type { OrganizationRecord } from '../records/accounts.ts';
import { maySteer } from '../records/pod-access.ts';
import { isLive, type PodRecord, podByKey, pods, runnerMessage } from '../records/pods.ts';
import { runnerLogin, runnerTokens, withRunnerToken } from '../records/runner-registrations.ts';
import { LATEST_RUNNER_VERSION, type RunnerRecord, runners } from '../records/runners.ts';
import { fileAddress } from '../records/uploads.ts';
import { authorizeRunner, changeRunner, joinRunner } from '../runners/machines.ts';
import { seedRunners } from '../seed/runners.ts';

/**
 * The message type has no field for the machine, so the stored record adds the id by which logs
 * are listed per runner.
 */
interface RunnerLogRecord extends RunnerLog {
  runnerId: bigint;
}

const logs = (store: Store) => store.collection<RunnerLogRecord>('runner_logs');

/**
 * Handlers that name an organisation check membership first and then look up the runner within it.
 * Upgrades and log collection are played out by timers that change the stored records step by
 * step; what a restart cuts off is settled in start().
 */
export const runnerService: Service = {
  routes(router, backend) {
    const { store, access, timers } = backend;
    // A runner of another organisation is answered exactly like one that does not exist.
    const runnerIn = (org: OrganizationRecord, id: bigint) => {
      const runner = runners(store).get(id);
      if (runner?.organizationId !== org.id) throw notFound('Runner');
      return runner;
    };
    const runnersOf = (org: OrganizationRecord) =>
      runners(store).filter((runner) => runner.organizationId === org.id);

    router.service(RunnerService, {
      listRunners({ orgSlug, status, offset, limit }, context) {
        const { org } = access.member(context, orgSlug);
        // An empty status leaves the list unfiltered.
        const found = runnersOf(org).filter((runner) => !status || runner.status === status);
        const { items, ...rest } = page(found, { offset, limit });
        return {
          ...rest,
          items: items.map((runner) => runnerMessage(store, runner)),
          latestRunnerVersion: LATEST_RUNNER_VERSION,
        };
      },

      listAvailableRunners({ orgSlug }, context) {
        const { org } = access.member(context, orgSlug);
        // Status and switch are tested on the record, the load only on the finished message,
        // because that is where currentPods is read. A runner with 2 of 2 pods in use drops out,
        // one with 1 of 2 stays.
        const items = runnersOf(org)
          .filter(({ status, isEnabled }) => status === 'online' && isEnabled)
          .map((runner) => runnerMessage(store, runner))
          .filter((runner) => runner.currentPods < runner.maxConcurrentPods);
        return { items, total: BigInt(items.length) };
      },

      getRunner({ orgSlug, id }, context) {
        const { org } = access.member(context, orgSlug);
        const runner = runnerIn(org, id);
        const live = pods(store).filter((pod) => pod.runnerId === id && pod.status === 'running');
        return {
          runner: runnerMessage(store, runner),
          latestRunnerVersion: LATEST_RUNNER_VERSION,
          relayConnections: live.map((pod) => ({
            podKey: pod.podKey,
            relayUrl: `${backend.address.replace('http', 'ws')}/relay`,
            connected: runner.status === 'online',
            connectedAt: BigInt(Date.parse(pod.startedAt ?? pod.createdAt)),
          })),
        };
      },

      updateRunner({ orgSlug, id, tags, ...wished }, context) {
        const { org } = access.member(context, orgSlug, 'admin');
        const runner = runnerIn(org, id);
        // An absent limit means no change, whereas 0 is refused before anything is written.
        if (wished.maxConcurrentPods !== undefined && wished.maxConcurrentPods < 1) {
          throw invalid('A runner takes at least one pod');
        }
        // The ?? keeps a value only where the field is absent, so an empty description or a false
        // isEnabled is taken over. Tags arrive wrapped in a message: without it they stay, with an
        // empty list they are cleared.
        return changeRunner(backend, runner, {
          description: wished.description ?? runner.description,
          maxConcurrentPods: wished.maxConcurrentPods ?? runner.maxConcurrentPods,
          isEnabled: wished.isEnabled ?? runner.isEnabled,
          visibility: wished.visibility ?? runner.visibility,
          tags: tags?.values ?? runner.tags,
          updatedAt: new Date().toISOString(),
        });
      },

      deleteRunner({ orgSlug, id }, context) {
        const { org } = access.member(context, orgSlug, 'admin');
        const runner = runnerIn(org, id);
        // Live pods are ended before the record goes, or they would stay live on a machine that no
        // longer exists.
        for (const pod of pods(store).filter((candidate) => candidate.runnerId === id && isLive(candidate))) {
          backend.pods.end(pod.podKey, 'error', { code: 'RUNNER_GONE', message: 'The runner was deleted' });
        }
        runners(store).remove(runner.id);
        // There is no record left to change at this point, so the offline event is published
        // directly.
        backend.events.publish(org.id, 'runner:offline', { runnerId: id, status: 'offline' });
        return {};
      },

      upgradeRunner({ orgSlug, id, targetVersion }, context) {
        const { org } = access.member(context, orgSlug, 'admin');
        // A runner being upgraded is in maintenance and not online, so a second upgrade is refused
        // until the first has finished.
        const runner = requireOnline(runnerIn(org, id));
        // "v1.4.0" becomes "1.4.0"; an empty target means the latest version.
        const upgradingTo = targetVersion.replace(/^v/, '') || LATEST_RUNNER_VERSION;
        // The target is stored in the record before the timer is set, which lets start() find and
        // finish the upgrade after a restart.
        changeRunner(backend, runner, { status: 'maintenance', upgradingTo });
        finishUpgrade(backend, id);
        return { requestId: newSecret(), message: `Upgrading to ${upgradingTo}` };
      },

      upgradeAgent({ orgSlug, id, agentSlug }, context) {
        const { org } = access.member(context, orgSlug, 'admin');
        const runner = requireOnline(runnerIn(org, id));
        const agentVersions = runner.agentVersions.map((agent) =>
          agent.slug === agentSlug ? { ...agent, version: nextVersion(agent.version) } : agent,
        );
        // This refusal comes before the timer is set, so an unknown agent changes nothing.
        if (!runner.availableAgents.includes(agentSlug)) throw notFound(`Agent "${agentSlug}"`);
        // The runner is read again because it may have been deleted within that second.
        timers.after(1000, () => {
          const current = runners(store).get(id);
          if (current) changeRunner(backend, current, { agentVersions });
        });
        return { requestId: newSecret(), message: `Upgrading ${agentSlug}` };
      },

      requestLogUpload({ orgSlug, id }, context) {
        const { org, user } = access.member(context, orgSlug, 'admin');
        const runner = requireOnline(runnerIn(org, id));
        const requestId = newSecret();
        // The record passes from pending through collecting at 0.5 s and uploading at 1.5 s to
        // completed at 2.5 s. The request id given to the caller also serves as the key of the
        // stored file.
        const log = logs(store).add({
          ...create(RunnerLogSchema, {
            requestId,
            status: 'pending',
            requestedById: user.id,
            createdAt: new Date().toISOString(),
          }),
          runnerId: id,
        });
        timers.after(500, () => logs(store).change(log.id, { status: 'collecting' }));
        timers.after(1500, () => logs(store).change(log.id, { status: 'uploading' }));
        timers.after(2500, () => storeLog(backend, runner, log));
        return { requestId, message: 'The runner collects its logs' };
      },

      listRunnerLogs({ orgSlug, id, offset, limit }, context) {
        const { org } = access.member(context, orgSlug);
        const runner = runnerIn(org, id);
        const found = logs(store).filter((log) => log.runnerId === runner.id);
        // Reversing before paging makes offset 0 the last record of the collection.
        return page(found.reverse(), { offset, limit });
      },

      querySandboxes({ orgSlug, id, podKeys }, context) {
        const member = access.member(context, orgSlug);
        const runner = runnerIn(member.org, id);
        // An offline runner is reported in the answer's error field instead of failing the call.
        if (runner.status !== 'online') return { sandboxes: [], error: 'The runner is offline' };
        // Unknown pod keys vanish here and pods of other runners in the filter below, so the
        // answer can hold fewer entries than were asked for.
        const asked = podKeys.flatMap((podKey) => podByKey(store, member.org.id, podKey) ?? []);
        return {
          sandboxes: asked
            .filter((pod) => pod.runnerId === id)
            .map((pod) => sandboxStatus(pod, maySteer(store, member, pod))),
        };
      },

      createRunnerToken({ orgSlug, name, labels, maxUses, expiresInDays }, context) {
        const { org, user } = access.member(context, orgSlug, 'admin');
        const token = `crt_${newSecret()}`;
        // Only the hash is stored, and it is taken out of the answer again. The plain token is
        // returned this once and cannot be read from the record later. Without a wish for its
        // lifetime, 30 days are used.
        const { hash: _hash, ...record } = runnerTokens(store).add({
          orgId: org.id,
          createdById: user.id,
          name: name ?? '',
          labels,
          hash: hashOf(token),
          maxUses: maxUses ?? 0,
          usedCount: 0,
          expiresAt: endAfter({ days: expiresInDays ?? 30n }),
          createdAt: new Date().toISOString(),
        });
        return { ...record, token };
      },

      // No membership is checked here, because the machine has no user: the token alone names the
      // organisation, and its creator becomes the registering user.
      registerRunner({ token: secret, nodeId, runnerVersion, hostInfoJson, availableAgents }) {
        return withRunnerToken(store, secret, (org, token) => {
          const runner = joinRunner(backend, org, {
            nodeId,
            runnerVersion,
            hostInfoJson,
            availableAgents,
            registeredByUserId: token.createdById,
            tags: token.labels,
          });
          return { runner, orgSlug: org.slug };
        });
      },

      // The fields are picked one by one so that the rest of the login record stays out of the
      // answer.
      getRunnerAuthStatus({ authKey }) {
        const { status, runnerId, nodeId, orgSlug } = runnerLogin(store, authKey);
        return { status, runnerId, nodeId, orgSlug };
      },

      authorizeRunner({ authKey, nodeId, orgSlug }, context) {
        // The bare name means the imported function, not this method, so nothing calls itself
        // here.
        authorizeRunner(backend, access.member(context, orgSlug, 'admin'), authKey, nodeId);
        return {};
      },
    });
  },

  seed: seedRunners,

  /** What the service's end interrupted: upgrades go on, collected logs are lost. */
  start(backend) {
    const { store } = backend;
    // The upgrade gets its full waiting time again, however far it had come before.
    for (const { id } of runners(store).filter(({ upgradingTo }) => upgradingTo !== undefined)) {
      finishUpgrade(backend, id);
    }
    // No timer is left to move these logs on, so without this they would stay unfinished for good.
    for (const { id } of logs(store).filter(({ status }) => status !== 'completed' && status !== 'failed')) {
      logs(store).change(id, { status: 'failed', errorMessage: 'The service was restarted meanwhile' });
    }
    return () => {};
  },
};

/**
 * Reads the runner anew when the time is up, and stops if it was deleted or has no upgrade open.
 * Clearing upgradingTo matters: start() takes any runner that still has it for an interrupted
 * upgrade.
 */
function finishUpgrade(backend: Backend, id: bigint): void {
  backend.timers.after(1500, () => {
    const runner = runners(backend.store).get(id);
    if (!runner?.upgradingTo) return;
    const { upgradingTo: runnerVersion } = runner;
    changeRunner(backend, runner, { status: 'online', runnerVersion, upgradingTo: undefined });
  });
}

/**
 * Returns the runner it was given so that it can wrap a lookup. Maintenance counts as not online.
 */
function requireOnline(runner: RunnerRecord): RunnerRecord {
  if (runner.status !== 'online')
    throw problem('FAILED_PRECONDITION', `Runner ${runner.nodeId} is not online`);
  return runner;
}

/**
 * Writes one line about the runner and one for each of its pods; the empty last element gives the
 * text its closing line break.
 */
function storeLog({ store, address }: Backend, runner: RunnerRecord, log: RunnerLogRecord): void {
  const lines = pods(store)
    .filter((pod) => pod.runnerId === runner.id)
    .map((pod) => `${pod.createdAt} pod ${pod.podKey} ${pod.status}`);
  const content = Buffer.from(
    [`runner ${runner.nodeId} ${runner.runnerVersion} on ${hostname()}`, ...lines, ''].join('\n'),
  );
  const name = `${runner.nodeId}.log`;
  // The file is stored before the record turns completed, so a log with a download address has its
  // content.
  store.files.put(log.requestId, { name, contentType: 'text/plain', content });
  logs(store).change(log.id, {
    status: 'completed',
    storageKey: log.requestId,
    sizeBytes: BigInt(content.length),
    downloadUrl: fileAddress(address, log.requestId, name),
    completedAt: new Date().toISOString(),
  });
}

function sandboxStatus(pod: PodRecord, isSteerable: boolean): MessageInitShape<typeof SandboxStatusSchema> {
  const folder = pod.sandboxPath ?? '';
  const base = { podKey: pod.podKey, sandboxPath: folder, branchName: pod.branchName ?? '' };
  // A pod without a folder, or whose folder is gone, is answered without sizes or times, since
  // reading it would throw.
  if (!folder || !existsSync(folder)) return { ...base, exists: false };
  // The listing covers all levels, so each name must be joined to its own parent folder.
  // Directories themselves add nothing to the size.
  const sizes = readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map((entry) => statSync(join(entry.parentPath, entry.name)).size);
  // Resuming needs a member who may steer the pod, a pod that has ended, and no other pod that
  // resumed it already. lastModified is in whole seconds: 5400 ms becomes 5. It is the time of the
  // top folder, not of the files in it.
  return {
    ...base,
    exists: true,
    canResume: isSteerable && !isLive(pod) && !pod.resumedByPodKey,
    sizeBytes: BigInt(sizes.reduce((sum, size) => sum + size, 0)),
    lastModified: BigInt(Math.round(statSync(folder).mtimeMs / 1000)),
  };
}

/**
 * Raises the middle number and resets the last: "1.4.2" becomes "1.5.0", and "2" becomes "2.1.0".
 */
function nextVersion(version: string): string {
  const [major = '1', minor = '0'] = version.split('.');
  return `${major}.${Number(minor) + 1}.0`;
}
