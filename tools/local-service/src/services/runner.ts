// Runners: the machines of an organisation, their upgrades and logs, and how a new one joins.
import { existsSync, readdirSync, readFileSync, statSync } from 'node:fs';
import { hostname } from 'node:os';
import { join } from 'node:path';
import { create, type MessageInitShape } from '@bufbuild/protobuf';
import {
  type RunnerLog,
  RunnerLogSchema,
  RunnerSchema,
  RunnerService,
  type SandboxStatusSchema,
} from '@corvantile/schema/runner_api';
import type { Backend, Service } from '../backend.ts';
import { endAfter } from '../frame/lifetime.ts';
import { page } from '../frame/paging.ts';
import { invalid, notFound, problem } from '../frame/problem.ts';
import { hashOf, newSecret } from '../frame/sessions.ts';
import type { Store, StoredRecord } from '../frame/store.ts';
import { jsonBody } from '../frame/web-route.ts';
import { type OrganizationRecord, organizations } from '../records/accounts.ts';
import { BUILTIN_AGENTS } from '../records/agents.ts';
import { isFull, planOf } from '../records/plans.ts';
import { isLive, type PodRecord, podByKey, pods, runnerMessage } from '../records/pods.ts';
import { LATEST_RUNNER_VERSION, type RunnerRecord, runners } from '../records/runners.ts';
import { fileAddress } from '../records/uploads.ts';
import { seedRunners } from '../seed/runners.ts';

interface RunnerTokenRecord extends StoredRecord {
  orgId: bigint;
  createdById: bigint;
  name: string;
  labels: string[];
  hash: string;
  /** 0: as often as wanted. */
  maxUses: number;
  usedCount: number;
  expiresAt: string;
  createdAt: string;
}

/** A runner that waits in its terminal until somebody lets it join. */
interface RunnerLoginRecord extends StoredRecord {
  authKey: string;
  nodeId: string;
  createdAt: number;
  runnerId?: bigint;
  orgSlug: string;
}

interface RunnerLogRecord extends RunnerLog {
  runnerId: bigint;
}

const tokens = (store: Store) => store.collection<RunnerTokenRecord>('runner_tokens');
const logins = (store: Store) => store.collection<RunnerLoginRecord>('runner_logins');
const logs = (store: Store) => store.collection<RunnerLogRecord>('runner_logs');

const LOGIN_LIFE_MS = 15 * 60_000;

export const runnerService: Service = {
  routes(router, backend) {
    const { store, access, timers } = backend;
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
        if (wished.maxConcurrentPods !== undefined && wished.maxConcurrentPods < 1) {
          throw invalid('A runner takes at least one pod');
        }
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
        for (const pod of pods(store).filter((candidate) => candidate.runnerId === id && isLive(candidate))) {
          backend.pods.end(pod.podKey, 'error', { code: 'RUNNER_GONE', message: 'The runner was deleted' });
        }
        runners(store).remove(runner.id);
        backend.events.publish(org.id, 'runner:offline', { runnerId: id, status: 'offline' });
        return {};
      },

      upgradeRunner({ orgSlug, id, targetVersion }, context) {
        const { org } = access.member(context, orgSlug, 'admin');
        const runner = requireOnline(runnerIn(org, id));
        const upgradingTo = targetVersion.replace(/^v/, '') || LATEST_RUNNER_VERSION;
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
        if (!runner.availableAgents.includes(agentSlug)) throw notFound(`Agent "${agentSlug}"`);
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
        return page(found.reverse(), { offset, limit });
      },

      querySandboxes({ orgSlug, id, podKeys }, context) {
        const { org } = access.member(context, orgSlug);
        const runner = runnerIn(org, id);
        if (runner.status !== 'online') return { sandboxes: [], error: 'The runner is offline' };
        const asked = podKeys.flatMap((podKey) => podByKey(store, org.id, podKey) ?? []);
        return { sandboxes: asked.filter((pod) => pod.runnerId === id).map(sandboxStatus) };
      },

      createRunnerToken({ orgSlug, name, labels, maxUses, expiresInDays }, context) {
        const { org, user } = access.member(context, orgSlug, 'admin');
        const token = `crt_${newSecret()}`;
        const { hash: _hash, ...record } = tokens(store).add({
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

      registerRunner(request) {
        const hash = hashOf(request.token);
        const token = tokens(store).find((candidate) => candidate.hash === hash);
        const isGood =
          token &&
          Date.parse(token.expiresAt) > Date.now() &&
          (!token.maxUses || token.usedCount < token.maxUses);
        const org = token && organizations(store).get(token.orgId);
        if (!isGood || !org)
          throw problem('AUTH_REQUIRED', 'The registration token is invalid or has expired');
        const runner = joinRunner(backend, org, {
          nodeId: request.nodeId,
          runnerVersion: request.runnerVersion,
          hostInfoJson: request.hostInfoJson,
          availableAgents: request.availableAgents,
          registeredByUserId: token.createdById,
          tags: token.labels,
        });
        tokens(store).change(token.id, { usedCount: token.usedCount + 1 });
        return { runner, orgSlug: org.slug };
      },

      getRunnerAuthStatus({ authKey }) {
        const login = loginOf(store, authKey);
        const { runnerId, nodeId, orgSlug } = login;
        const status = runnerId !== undefined ? 'authorized' : isOver(login) ? 'expired' : 'pending';
        return { status, runnerId, nodeId, orgSlug };
      },

      authorizeRunner({ authKey, nodeId, orgSlug }, context) {
        const { org, user } = access.member(context, orgSlug, 'admin');
        const login = loginOf(store, authKey);
        if (login.runnerId !== undefined)
          throw problem('ALREADY_EXISTS', 'This runner is already authorized');
        if (isOver(login)) throw problem('FAILED_PRECONDITION', 'This authorization link has expired');
        const runner = joinRunner(backend, org, {
          nodeId: nodeId || login.nodeId || `runner-${login.id}`,
          registeredByUserId: user.id,
        });
        logins(store).change(login.id, { runnerId: runner.id, nodeId: runner.nodeId, orgSlug });
        return {};
      },
    });
  },

  web: ({ store, address }) => [
    {
      // What `corvantile-runner login` asks first: the key, and the page on which a person lets it in.
      method: 'POST',
      path: '/api/v1/runners/login',
      answer: async (request) => {
        const { nodeId = '' } = await jsonBody(request);
        const login = logins(store).add({
          authKey: newSecret(),
          nodeId: String(nodeId),
          createdAt: Date.now(),
          orgSlug: '',
        });
        return Response.json({ authKey: login.authKey, route: `/runners/authorize?key=${login.authKey}` });
      },
    },
    {
      method: 'GET',
      path: '/install.sh',
      answer: () =>
        new Response(installScript(address), { headers: { 'content-type': 'text/x-shellscript' } }),
    },
  ],

  seed: seedRunners,

  /** What the service's end interrupted: upgrades go on, collected logs are lost. */
  start(backend) {
    const { store } = backend;
    for (const { id } of runners(store).filter(({ upgradingTo }) => upgradingTo !== undefined)) {
      finishUpgrade(backend, id);
    }
    for (const { id } of logs(store).filter(({ status }) => status !== 'completed' && status !== 'failed')) {
      logs(store).change(id, { status: 'failed', errorMessage: 'The service was restarted meanwhile' });
    }
    return () => {};
  },
};

function finishUpgrade(backend: Backend, id: bigint): void {
  backend.timers.after(1500, () => {
    const runner = runners(backend.store).get(id);
    if (!runner?.upgradingTo) return;
    const { upgradingTo: runnerVersion } = runner;
    changeRunner(backend, runner, { status: 'online', runnerVersion, upgradingTo: undefined });
  });
}

/** Lets a machine into an organisation, or welcomes it back when it is known there. */
function joinRunner(
  backend: Backend,
  org: OrganizationRecord,
  fields: Partial<Omit<RunnerRecord, 'id'>> & { nodeId: string },
) {
  const { store } = backend;
  if (!/^[\w.-]{1,100}$/.test(fields.nodeId))
    throw invalid('A node id has letters, digits, ".", "_" and "-"');
  const now = new Date().toISOString();
  const present = { ...fields, status: 'online', lastHeartbeat: now, updatedAt: now };
  const own = runners(store).filter((runner) => runner.organizationId === org.id);
  const known = own.find((runner) => runner.nodeId === fields.nodeId);
  if (!known && isFull(planOf(org).maxRunners, own.length)) {
    throw problem('RUNNER_QUOTA_EXCEEDED', `The plan allows ${planOf(org).maxRunners} runners`);
  }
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
  return publishRunner(backend, 'runner:online', runner);
}

function changeRunner(backend: Backend, runner: RunnerRecord, fields: Partial<Omit<RunnerRecord, 'id'>>) {
  return publishRunner(backend, 'runner:updated', runners(backend.store).change(runner.id, fields));
}

function publishRunner(
  { store, events }: Backend,
  type: 'runner:online' | 'runner:updated',
  runner: RunnerRecord,
) {
  const message = runnerMessage(store, runner);
  events.publish(runner.organizationId, type, {
    runnerId: runner.id,
    status: runner.status,
    runner: message,
  });
  return message;
}

function requireOnline(runner: RunnerRecord): RunnerRecord {
  if (runner.status !== 'online')
    throw problem('FAILED_PRECONDITION', `Runner ${runner.nodeId} is not online`);
  return runner;
}

function loginOf(store: Store, authKey: string): RunnerLoginRecord {
  const login = logins(store).find((candidate) => candidate.authKey === authKey);
  if (!login) throw notFound('Authorization');
  return login;
}

function isOver(login: RunnerLoginRecord): boolean {
  return login.createdAt + LOGIN_LIFE_MS < Date.now();
}

function storeLog({ store, address }: Backend, runner: RunnerRecord, log: RunnerLogRecord): void {
  const lines = pods(store)
    .filter((pod) => pod.runnerId === runner.id)
    .map((pod) => `${pod.createdAt} pod ${pod.podKey} ${pod.status}`);
  const content = Buffer.from(
    [`runner ${runner.nodeId} ${runner.runnerVersion} on ${hostname()}`, ...lines, ''].join('\n'),
  );
  const name = `${runner.nodeId}.log`;
  store.files.put(log.requestId, { name, contentType: 'text/plain', content });
  logs(store).change(log.id, {
    status: 'completed',
    storageKey: log.requestId,
    sizeBytes: BigInt(content.length),
    downloadUrl: fileAddress(address, log.requestId, name),
    completedAt: new Date().toISOString(),
  });
}

function sandboxStatus(pod: PodRecord): MessageInitShape<typeof SandboxStatusSchema> {
  const folder = pod.sandboxPath ?? '';
  const base = { podKey: pod.podKey, sandboxPath: folder, branchName: pod.branchName ?? '' };
  if (!folder || !existsSync(folder)) return { ...base, exists: false };
  const sizes = readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map((entry) => statSync(join(entry.parentPath, entry.name)).size);
  return {
    ...base,
    exists: true,
    canResume: !isLive(pod) && !pod.resumedByPodKey,
    sizeBytes: BigInt(sizes.reduce((sum, size) => sum + size, 0)),
    lastModified: BigInt(Math.round(statSync(folder).mtimeMs / 1000)),
  };
}

function nextVersion(version: string): string {
  const [major = '1', minor = '0'] = version.split('.');
  return `${major}.${Number(minor) + 1}.0`;
}

/** The script that the set-up page tells people to run. */
function installScript(address: string): string {
  const script = readFileSync(new URL('../../install-runner.sh', import.meta.url), 'utf8');
  return script.replace('@SERVER@', address).replace('@VERSION@', LATEST_RUNNER_VERSION);
}
