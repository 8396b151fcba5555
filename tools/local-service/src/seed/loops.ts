// Loops of the demonstration organisation, with the runs of their last weeks.
import { create, type MessageInitShape } from '@bufbuild/protobuf';
import { LoopRunSchema, LoopSchema } from '@corvantile/schema/loop';
import type { Backend } from '../backend.ts';
import { loopRuns, loops } from '../records/loops.ts';
import { repositoryBySlug } from '../records/repositories.ts';
import type { DemoWorld } from './demo-world.ts';

/**
 * A loop and the recipe for its past. The fields in loop go into the record as they are; from the
 * others seedLoops works out the totals, the creator and the single runs.
 */
interface Example {
  loop: MessageInitShape<typeof LoopSchema>;
  /**
   * The full slug with the organisation in front. Left out, the loop has no repository.
   */
  repository?: string;
  /**
   * A position in the people of the demonstration; that user becomes the creator.
   */
  person: number;
  runs: number;
  /** Minutes between two runs. */
  every: number;
  /**
   * Stored with each completed run. Failed runs get an empty summary and an error message instead.
   */
  summary: string;
  /** Every so many runs one fails. */
  failsEvery?: number;
}

/**
 * The spacing of the runs is not derived from cronExpression, so whoever changes one has to think
 * of the other.
 */
const EXAMPLES: Example[] = [
  {
    loop: {
      name: 'Nightly review',
      slug: 'nightly-review',
      description: 'Reads what was merged during the day',
      agentSlug: 'claude-code',
      promptTemplate:
        'Review everything that was merged since {{since}}.\n\nWrite one paragraph a change, risks first, and open a ticket for what cannot wait.',
      promptVariablesJson: '{"since":"yesterday"}',
      executionMode: 'direct',
      cronExpression: '30 3 * * 1-5',
      concurrencyPolicy: 'skip',
      timeoutMinutes: 45,
      usedEnvBundles: ['Team key', 'Staging'],
    },
    repository: 'harbor-labs/booking-web',
    person: 0,
    runs: 26,
    every: 1440,
    summary: 'Six changes read, one ticket opened: the fare cache never expires.',
    failsEvery: 9,
  },
  {
    loop: {
      name: 'Keep packages fresh',
      slug: 'keep-packages-fresh',
      description: 'One upgrade a week, with its notes read',
      agentSlug: 'codex-cli',
      promptTemplate: 'Upgrade the package that is furthest behind. Run the tests. Open a merge request.',
      executionMode: 'autopilot',
      autopilotConfigJson: '{"max_iterations":8}',
      cronExpression: '15 6 * * 1',
      concurrencyPolicy: 'queue',
      timeoutMinutes: 120,
    },
    repository: 'harbor-labs/fares-api',
    person: 1,
    runs: 9,
    every: 7 * 1440,
    summary: 'Upgraded the HTTP client by one major version; all 412 tests pass.',
    failsEvery: 4,
  },
  {
    loop: {
      name: 'Triage new tickets',
      slug: 'triage-new-tickets',
      description: 'Labels, priority, and a question when something is missing',
      agentSlug: 'quenby',
      promptTemplate: 'Look at the tickets without a label and give each one a label and a priority.',
      executionMode: 'direct',
      concurrencyPolicy: 'replace',
      maxConcurrentRuns: 2,
      timeoutMinutes: 15,
    },
    person: 0,
    runs: 4,
    every: 3_000,
    summary: 'Four tickets sorted, one question asked.',
  },
  {
    loop: {
      name: 'Measure the start page',
      slug: 'measure-the-start-page',
      description: 'Paused until the new hosting is there',
      agentSlug: 'gemini-cli',
      promptTemplate: 'Measure how long the start page takes and compare with last week.',
      executionMode: 'direct',
      cronExpression: '0 5 * * *',
      status: 'disabled',
      timeoutMinutes: 20,
    },
    repository: 'harbor-labs/booking-web',
    person: 4,
    runs: 0,
    every: 1440,
    summary: '',
  },
];

/**
 * Stores each loop with its totals and then its runs. Totals and runs are computed apart from each
 * other, so the rules for both have to agree. Repositories must be there before.
 */
export function seedLoops({ store }: Backend, { org, people, minutesAgo }: DemoWorld): void {
  // The default of 1000 is larger than any number of runs above, so such a loop has no failures.
  for (const { loop: fields, repository, person, runs, every, summary, failsEvery = 1000 } of EXAMPLES) {
    // Must equal the number of runs marked as failed below. With 26 runs and every ninth failing
    // it is 2: runs 9 and 18.
    const failed = Math.floor(runs / failsEvery);
    // The order matters: the defaults come before the loop's own fields, so an example can replace
    // them, as the disabled one does. The counts and times come after and win. The creation time
    // lies before the first run: 41440 minutes ago against 36200 for the nightly loop.
    const message = create(LoopSchema, {
      status: 'enabled',
      sandboxStrategy: 'persistent',
      maxConcurrentRuns: 1,
      maxRetainedRuns: 50,
      ...fields,
      repositoryId: repository ? repositoryBySlug(store, org.id, repository)?.id : undefined,
      totalRuns: BigInt(runs),
      successfulRuns: BigInt(runs - failed),
      failedRuns: BigInt(failed),
      avgDurationSec: runs ? 412 : undefined,
      lastRunAt: runs ? minutesAgo(200) : '',
      createdAt: minutesAgo(runs * every + 4000),
      updatedAt: minutesAgo(6000),
    });
    // Stored before its runs, because each of them carries the id of the stored loop.
    // lastRunNumber matches the highest number given out below.
    const loop = loops(store).add({
      ...message,
      orgId: org.id,
      createdById: people[person]!.id,
      lastRunNumber: runs,
    });
    // Numbers start at 1, oldest first. A loop with 0 runs skips this altogether.
    for (let number = 1; number <= runs; number++) {
      // The last run is 200 minutes old, the same as lastRunAt above, and each earlier one lies
      // one interval further back. A change to 200 belongs in both places.
      const age = (runs - number) * every + 200;
      const isFailed = number % failsEvery === 0;
      // Varied but repeatable, from 240 to 579 seconds: run 1 takes 337, run 4 takes 288.
      const durationSec = 240 + ((number * 97) % 340);
      // The end lies less than ten minutes after the start, so even the newest run finished in the
      // past. Loops with a schedule show runs 5, 11, 17 and so on as started by hand, the others
      // as cron; without a schedule the trigger is api. The prompt has its variable filled in with
      // the same word as in promptVariablesJson, and a prompt without it stays unchanged.
      loopRuns(store).add({
        ...create(LoopRunSchema, {
          loopId: loop.id,
          runNumber: BigInt(number),
          status: isFailed ? 'failed' : 'completed',
          startedAt: minutesAgo(age),
          completedAt: minutesAgo(age - durationSec / 60),
          createdAt: minutesAgo(age),
          errorMessage: isFailed ? 'The runner went offline during the run' : '',
          triggerType: loop.cronExpression ? (number % 6 === 5 ? 'manual' : 'cron') : 'api',
          durationSec,
          exitSummary: isFailed ? '' : summary,
          resolvedPrompt: loop.promptTemplate.replace('{{since}}', 'yesterday'),
        }),
        orgId: org.id,
      });
    }
  }
}
