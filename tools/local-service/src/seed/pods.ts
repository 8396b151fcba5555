// Demonstration data: pods at work, pods that wait for an answer, and a history of those that have ended.
import { create } from '@bufbuild/protobuf';
import { PodBindingSchema } from '@corvantile/schema/binding';
import { PodAgentInfoSchema, PodCreatedByInfoSchema, PodRunnerInfoSchema } from '@corvantile/schema/pod';
import type { Backend } from '../backend.ts';
import type { NewPod } from '../pods/pod-host.ts';
import { prepareSandbox } from '../pods/sandbox.ts';
import type { OrganizationRecord, UserRecord } from '../records/accounts.ts';
import { agentNamed } from '../records/agents.ts';
import { bindings } from '../records/bindings.ts';
import type { PodRecord } from '../records/pods.ts';
import { podRepositoryInfo, repositoryBySlug } from '../records/repositories.ts';
import { runners } from '../records/runners.ts';
import { podTicketInfo, ticketBySlug } from '../records/tickets.ts';
import type { DemoWorld } from './demo-world.ts';

/**
 * What tells one demonstration pod from another. fieldsOf turns it into the fields that pods of
 * any state share; status and times are added by seedPods.
 */
interface Example {
  /**
   * A position in the people, read for the running pods. fieldsOf takes its user as an argument
   * and ignores this.
   */
  person: number;
  agent: string;
  mode: 'pty' | 'acp';
  /**
   * The nodeId of a runner that must already be in the store.
   */
  runner: string;
  alias?: string;
  title?: string;
  /**
   * The name without the organisation, which fieldsOf puts in front.
   */
  repository?: string;
  /**
   * Without it the pod takes the default branch of its repository, if it has one.
   */
  branch?: string;
  ticket?: string;
  prompt?: string;
  routine?: string;
  /**
   * Minutes since the pod started.
   */
  age: number;
}

/**
 * The bindings at the end of seedPods pick pods by their place in this list, so new entries belong
 * at the end. The channels find their pods by alias, so a renamed alias must change there too.
 */
const RUNNING: Example[] = [
  {
    person: 0,
    agent: 'claude-code',
    mode: 'pty',
    runner: 'harbor-build-01',
    alias: 'Seat map',
    repository: 'booking-web',
    branch: 'web-7-seat-map',
    ticket: 'WEB-7',
    routine: 'clear; cat README.md; ls src',
    age: 42,
  },
  {
    person: 0,
    agent: 'quenby',
    mode: 'acp',
    runner: 'harbor-build-01',
    alias: 'Refund bug',
    repository: 'fares-api',
    branch: 'api-4-refunds',
    ticket: 'API-4',
    prompt: 'Find out why refunds go to the account instead of the card',
    routine: 'Find out why refunds go to the account instead of the card',
    age: 18,
  },
  {
    person: 0,
    agent: 'codex-cli',
    mode: 'acp',
    runner: 'mira-laptop',
    title: 'Timetables offline',
    repository: 'booking-web',
    branch: 'web-11-timetable-cache',
    ticket: 'WEB-11',
    age: 130,
  },
  { person: 0, agent: 'claude-code', mode: 'pty', runner: 'mira-laptop', alias: 'Scratch', age: 300 },
  {
    person: 1,
    agent: 'aider',
    mode: 'pty',
    runner: 'harbor-build-01',
    alias: 'Repeated bookings',
    repository: 'fares-api',
    branch: 'api-8-idempotency',
    ticket: 'API-8',
    age: 75,
  },
  {
    person: 5,
    agent: 'gemini-cli',
    mode: 'acp',
    runner: 'harbor-build-01',
    title: 'Scanner without a network',
    repository: 'crew-app',
    branch: 'app-2-scanner',
    ticket: 'APP-2',
    age: 210,
  },
];

/**
 * Used in turn. The rule for failed pods below also repeats after seven, so those pods all bear
 * the sixth title. A longer or shorter list would mix them.
 */
const ENDED_TASKS = [
  'Round fares once, at the end',
  'Replace the date picker',
  'Explain the failing pipeline',
  'Write the release notes',
  'Remove the old checkout',
  'Update the dependencies',
  'Measure the search',
];

/**
 * Adds the running pods, the ended ones, one pod of the other organisation, and last the bindings,
 * which need the keys of the running pods. Runners, repositories and tickets have to be seeded
 * first.
 */
export function seedPods(backend: Backend, world: DemoWorld): void {
  const { org, otherOrg, people, colleague, minutesAgo } = world;
  // Keeps the order of RUNNING. The last activity is four minutes ago, or the start itself for a
  // younger pod, so it does not come before the start.
  const live = RUNNING.map((example) =>
    backend.pods.add({
      ...fieldsOf(backend, org, people[example.person]!, example),
      status: 'running',
      startedAt: minutesAgo(example.age),
      createdAt: minutesAgo(example.age + 1),
      lastActivity: minutesAgo(Math.min(example.age, 4)),
    }),
  );

  for (let number = 0; number < 34; number++) {
    const task = ENDED_TASKS[number % ENDED_TASKS.length]!;
    // The newest started 600 minutes ago, the oldest 14790, a little over ten days. Each ran for
    // 35 minutes.
    const age = 600 + number * 430;
    // The first rule that fits wins: number 4 is an error, although 4 % 3 is 1 as well. Number 5
    // failed, number 1 was terminated, number 0 completed.
    const status =
      number % 9 === 4
        ? 'error'
        : number % 7 === 5
          ? 'failed'
          : number % 3 === 1
            ? 'terminated'
            : 'completed';
    // Every fourth pod belongs to the third user, the rest to the owner; the person in the example
    // has no effect here. Agent and runner both go by three, so an agent stays with one runner.
    // Mode and repository likewise go together, by odd and even.
    const pod = backend.pods.add({
      ...fieldsOf(backend, org, people[number % 4 === 3 ? 2 : 0]!, {
        person: 0,
        agent: ['claude-code', 'codex-cli', 'quenby'][number % 3]!,
        mode: number % 2 ? 'acp' : 'pty',
        runner: ['harbor-build-01', 'mira-laptop', 'harbor-build-02'][number % 3]!,
        title: task,
        repository: number % 2 ? 'booking-web' : 'fares-api',
        prompt: task,
        age,
      }),
      status,
      startedAt: minutesAgo(age),
      createdAt: minutesAgo(age + 1),
      finishedAt: minutesAgo(age - 35),
      lastActivity: minutesAgo(age - 35),
      ...(status === 'error' ? { errorCode: 'EXIT', errorMessage: 'The program ended with code 1' } : {}),
      ...(status === 'failed'
        ? { errorCode: 'CLONE_FAILED', errorMessage: 'The repository could not be cloned' }
        : {}),
    });
    // The newest still have their folder, so they can be resumed.
    if (number < 6 && pod.sandboxPath) prepareSandbox(pod.sandboxPath, pod);
  }

  // Has no repository or ticket, and is not put into live, so the places used below do not shift.
  backend.pods.add({
    ...fieldsOf(backend, otherOrg, colleague, {
      person: 5,
      agent: 'claude-code',
      mode: 'pty',
      runner: 'paper-boats-vm',
      alias: 'Folding guide',
      age: 50,
    }),
    status: 'running',
    startedAt: minutesAgo(50),
    createdAt: minutesAgo(51),
  });

  // Two pods of the owner reach the pod for repeated bookings, one of them with the right to
  // write.
  bind(live[0]!, live[4]!, 'active', ['pod:read', 'pod:write']);
  bind(live[1]!, live[4]!, 'active', ['pod:read']);
  // A request still waiting for an answer: nothing is granted, and bind lists the wish to read as
  // pending.
  bind(live[5]!, live[2]!, 'pending', []);

  // A function declaration is hoisted, so the calls above it work. The binding is 16 minutes old,
  // younger than the youngest pod it joins, which started 18 minutes ago. Keep it below that age.
  function bind(source: PodRecord, target: PodRecord, status: string, grantedScopes: string[]): void {
    const binding = create(PodBindingSchema, {
      sourcePodKey: source.podKey,
      targetPodKey: target.podKey,
      status,
      grantedScopes,
      pendingScopes: status === 'pending' ? ['pod:read'] : [],
      createdAt: minutesAgo(16),
      updatedAt: minutesAgo(16),
    });
    bindings(backend.store).add({ ...binding, orgId: org.id });
  }
}

/**
 * Sets neither status nor times, which each caller adds after spreading the result.
 */
function fieldsOf({ store }: Backend, org: OrganizationRecord, user: UserRecord, example: Example): NewPod {
  const runner = runners(store).find((candidate) => candidate.nodeId === example.runner);
  // Stops the seeding at once, because the fields below need the runner's id and status.
  if (!runner) throw new Error(`No demonstration runner "${example.runner}"`);
  const repository = example.repository
    ? repositoryBySlug(store, org.id, `harbor-labs/${example.repository}`)
    : undefined;
  const ticket = example.ticket ? ticketBySlug(store, org.id, example.ticket) : undefined;
  // The runner's status and the user's names are taken from the records as they stand at this
  // moment.
  return {
    orgId: org.id,
    createdById: user.id,
    runnerId: runner.id,
    cols: 120,
    rows: 32,
    interactionMode: example.mode,
    agent: create(PodAgentInfoSchema, agentNamed(example.agent)),
    runner: create(PodRunnerInfoSchema, { id: runner.id, nodeId: runner.nodeId, status: runner.status }),
    createdBy: create(PodCreatedByInfoSchema, { id: user.id, username: user.username, name: user.name }),
    repository: repository ? podRepositoryInfo(repository) : undefined,
    ticket: ticket ? podTicketInfo(ticket) : undefined,
    branchName: example.branch ?? repository?.defaultBranch,
    alias: example.alias,
    title: example.title,
    prompt: example.prompt,
    routine: example.routine,
  };
}
