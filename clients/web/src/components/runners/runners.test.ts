/*
 * Checks the plain functions behind the runner list, the runner's details, this machine's section
 * and the install commands, without rendering a component or calling a service. Tables of cases
 * pin down the edges: unreadable versions, missing reports, and lists that may not have been
 * loaded. Small factories fill in complete runners and pods, so that a case names only the fields
 * its result depends on.
 */
import type { CachedPod } from '@corvantile/state/pod/pod-records.ts';
import type { CachedRunner } from '@corvantile/state/runner/runner-records.ts';
import { describe, expect, it, test } from 'vitest';
import { idInAddress } from '@/components/infra/id-in-address.ts';
import { formatFileSize } from '@/lib/files/file-size.ts';
import type { CachedSandboxStatus } from '@/lib/runners/runner-client.ts';
import { runnerCommands } from '@/lib/runners/runner-commands.ts';
import { isVersionOutdated } from '@/lib/runners/runner-version.ts';
import { installedAgents } from './detail/installed-agents.ts';
import { formatMoment, machineFacts } from './detail/machine-facts.ts';
import { canResume, lastPageOffset, sandboxState } from './detail/runner-pods.ts';
import { listedRunners, runnerFigures } from './runner-list.ts';
import { machineStanding } from './this-mac/machine-standing.ts';

/**
 * The defaults take part in the expected values: 'node-1' is the node of the registration below,
 * and a capacity of 4 enters the totals.
 */
const runner = (fields: Partial<CachedRunner>): CachedRunner => ({
  id: 1,
  node_id: 'node-1',
  status: 'online',
  current_pods: 0,
  max_concurrent_pods: 4,
  is_enabled: true,
  ...fields,
});

// What can't be read as a version is never behind: 'dev', '1.2', 'V1.0.0' with its capital letter,
// and an empty release all give false. Parts compare as numbers, not as text, so 1.9.0 is behind
// 1.10.0. A prerelease of 1.2.3 isn't behind 1.2.3 itself.
test.each([
  ['1.2.3', 'v1.3.0', true],
  [' v1.2.3 ', '1.2.4', true],
  ['1.9.0', '1.10.0', true],
  ['v2.0.0', '1.9.9', false],
  ['1.2.3-beta.1', '1.2.3', false],
  ['dev', '9.0.0', false],
  ['1.2.3', '', false],
  [undefined, '1.0.0', false],
  ['1.2', '1.3.0', false],
  ['V1.0.0', '2.0.0', false],
])('a runner at "%s" is behind release "%s": %s', (current, latest, outdated) => {
  expect(isVersionOutdated(current, latest)).toBe(outdated);
});

test('the list is filtered by name or description and status; the totals are those of all runners', () => {
  const runners = [
    runner({ id: 1, current_pods: 2 }),
    runner({ id: 2, description: 'The GPU machine', max_concurrent_pods: 2, status: 'offline' }),
    runner({ id: 3, current_pods: 1, status: 'busy' }),
  ];
  const ids = (search: string, status: 'all' | 'online' | 'offline') =>
    listedRunners(runners, search, status).map(({ id }) => id);
  // 'gpu' finds runner 2 by its description, in either case of letters, and 'online' then drops it
  // because it is offline. 'NODE' matches all three by their node_id, but 2 is offline and 3 is
  // busy, which leaves 1.
  expect([ids('gpu', 'all'), ids('GPU', 'online'), ids('', 'offline'), ids('NODE', 'online')]).toEqual([
    [2],
    [],
    [2],
    [1],
  ]);
  // Pods are 2 + 0 + 1 = 3 and capacity is 4 + 2 + 4 = 10. The busy runner doesn't count as
  // online.
  expect(runnerFigures(runners)).toEqual({ online: 1, pods: 3, capacity: 10 });
  // `map` also hands over the index and the array, so an optional second parameter added to this
  // function would receive the index here.
  expect(['12', 'abc', '', null].map(idInAddress)).toEqual([12, undefined, undefined, undefined]);
});

describe('this machine', () => {
  const registration = { nodeId: 'node-1', orgSlug: 'acme', otherServer: '' };
  const others = [runner({ id: 2, node_id: 'node-2' })];

  // The boolean says whether the grace period is over: the same missing runner is 'syncing' before
  // that and 'orphaned' after it. An empty list stays 'syncing' even then. Another organisation
  // decides the result even though 'node-1' is in the list.
  it.each([
    ['without a registration', null, others, true, 'none'],
    ['listed', registration, [...others, runner({})], false, 'runner'],
    ['not listed yet', registration, others, false, 'syncing'],
    ['not listed any more', registration, others, true, 'orphaned'],
    ['with a list that may not be known', registration, [], true, 'syncing'],
    ['of another organisation', { ...registration, orgSlug: 'other' }, [runner({})], true, 'elsewhere'],
    ['of another service', { ...registration, otherServer: 'https://x.example' }, others, true, 'elsewhere'],
    ['whose configuration names no organisation', { ...registration, orgSlug: '' }, others, true, 'orphaned'],
  ] as const)('%s', (_, given, runners, graceIsOver, kind) => {
    expect(machineStanding(given, 'acme', runners, graceIsOver).kind).toBe(kind);
  });
});

test('the commands contain the address as it was typed, without a double slash before the scripts', () => {
  const commands = runnerCommands('https://x.example/team/', 'secret');
  expect(commands.installOnUnix).toBe('curl -fsSL https://x.example/team/install.sh | sh');
  expect(commands.registerAndRun).toBe(
    'corvantile-runner register --server https://x.example/team/ --token secret\ncorvantile-runner run',
  );
});

test('a machine that reports nothing, or nonsense, still has readable facts', () => {
  const GIB = 1024 ** 3;
  expect(machineFacts({ cpu_cores: 8, arch: 'arm64', memory: 16 * GIB, os: 'linux' })).toEqual({
    cpu: '8 cores (arm64)',
    memory: '16.0 GB',
    os: 'linux',
  });
  // The cast gets values of the wrong type past the compiler. A number written as text, like '16',
  // counts as nonsense too.
  const nonsense = { cpu_cores: 'many', memory: '16', os: { name: 'linux' } } as never;
  expect(machineFacts(nonsense)).toEqual({ cpu: '-', memory: '-', os: '-' });
  expect(formatMoment('yesterday')).toBe('-');
  const agent_versions = [{ slug: 'b', version: '1.0' }];
  // Agents come back sorted by slug, not in the order reported. `toEqual` treats an undefined
  // property like a missing one, so it doesn't tell those two forms of agent a apart.
  expect(installedAgents(runner({ available_agents: ['b', 'a'], agent_versions }))).toEqual([
    { slug: 'a', version: undefined },
    { slug: 'b', version: '1.0' },
  ]);
});

test('sizes of logs', () => {
  // The unit changes at exactly 1024. Bytes have no decimals and larger units have one: 1536 /
  // 1024 gives 1.5 KB.
  expect([0, 1023, 1024, 1536, 1024 ** 2, 5 * 1024 ** 3].map(formatFileSize)).toEqual([
    '0 B',
    '1023 B',
    '1.0 KB',
    '1.5 KB',
    '1.0 MB',
    '5.0 GB',
  ]);
});

describe('what an ended pod left', () => {
  const pod = (fields: Partial<CachedPod>): CachedPod => ({
    id: 1,
    pod_key: 'p',
    status: 'failed',
    ...fields,
  });
  const sandbox = { exists: true, can_resume: true } as CachedSandboxStatus;

  // The state and the permission to resume are separate answers: a pod that another one has
  // already resumed still has the state 'canResume', yet can't be resumed again. A sandbox that
  // hasn't been reported leaves the state of an ended pod undefined.
  it.each([
    [pod({}), sandbox, 'canResume', true],
    [pod({}), { ...sandbox, can_resume: false }, 'exists', false],
    [pod({}), { ...sandbox, exists: false, can_resume: false }, 'notExists', false],
    [pod({}), undefined, undefined, false],
    [pod({ resumed_by_pod_key: 'q' }), sandbox, 'canResume', false],
    [pod({ status: 'running' }), undefined, 'active', false],
    [pod({ status: 'initializing' }), sandbox, undefined, false],
  ])('%j with %j is %s', (ended, left, state, resumable) => {
    expect([sandboxState(ended, left), canResume(ended, left)]).toEqual([state, resumable]);
  });

  it('is on the last page that there is', () => {
    // Pages hold 20 pods: 20 still fit on the first, the 21st opens the page at offset 20, and 45
    // end on the page at offset 40.
    expect([1, 20, 21, 45].map(lastPageOffset)).toEqual([0, 0, 20, 40]);
  });
});
