// Loops and autopilots: what runs by itself, and how users steer it.
import { existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { ApiKeyService } from '@corvantile/schema/apikey';
import { AutopilotControllerService } from '@corvantile/schema/autopilot';
import { type LoopRun, LoopService } from '@corvantile/schema/loop';
import { OrgService } from '@corvantile/schema/org';
import { PodService } from '@corvantile/schema/pod';
import { MsgType } from '@corvantile/schema/relay-message-types.ts';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type LocalService, startLocalService } from './local-service.ts';
import { loopRuns, loops } from './records/loops.ts';
import { pods } from './records/pods.ts';
import { repositories } from './records/repositories.ts';
import { runDueLoops } from './services/loop.ts';
import { onPosix } from './testing/on-posix.ts';
import { TestClient } from './testing/test-client.ts';

/**
 * The seeded organisation that the tests work in unless they name another one.
 */
const orgSlug = 'harbor-labs';
let service: LocalService;
let owner: TestClient;
// One service serves most tests here, so loops, pods and runs add up from test to test. That is
// why the checks below look for their own loop, run or pod id. Without a data file the records
// live in memory and the pod folders under a temporary directory, which goes when the service
// stops.
beforeAll(async () => {
  service = await startLocalService();
  owner = await TestClient.signIn(service);
});
afterAll(() => service.stop());

/**
 * The given fields come last in the spread, so they replace the defaults, even `orgSlug`. The
 * default prompt keeps its `{{what}}` as plain text unless variables fill it in.
 */
const createLoop = (fields: object) =>
  owner
    .calls(LoopService)
    .createLoop({ orgSlug, name: 'Tide watch', promptTemplate: 'Look at {{what}}', ...fields });

test('a run carries out its prompt in a pod and records the outcome', async () => {
  const loops = owner.calls(LoopService);
  // Listening starts before the trigger: with no start delay and a pause of 1 ms between words,
  // the run could be over before a later listener is attached.
  const events = await owner.events(orgSlug);
  const loop = await createLoop({ promptVariablesJson: '{"what":"the tide"}' });
  const { run } = await loops.triggerLoop({ orgSlug, loopSlug: loop.slug });
  expect(run).toMatchObject({ runNumber: 1n, triggerType: 'manual', resolvedPrompt: 'Look at the tide' });
  // Ids are bigints in the API answers but strings in the event data, hence `String(...)`.
  await events.next(({ type, data }) => type === 'loop_run:completed' && data.run_id === String(run!.id));
  const { items, total } = await loops.listRuns({ orgSlug, loopSlug: loop.slug });
  expect(total).toBe(1n);
  expect(items[0]).toMatchObject({ status: 'completed', exitSummary: expect.stringContaining('files') });
  expect(await loops.getLoop({ orgSlug, loopSlug: loop.slug })).toMatchObject({
    totalRuns: 1n,
    successfulRuns: 1n,
    activeRunCount: 0n,
  });
});

// Each row gives the policy, the statuses of all runs with the newest first, and whether the
// second trigger is skipped. With 'queue' the second run is the pending one; with 'replace' the
// second is running and the first cancelled; with 'skip' there is no second run in the list.
test.each([
  ['skip', ['running'], true],
  ['queue', ['pending', 'running'], false],
  ['replace', ['running', 'cancelled'], false],
])('a second trigger while a run is under way: %s', async (concurrencyPolicy, statuses, isSkipped) => {
  const loops = owner.calls(LoopService);
  const events = await owner.events(orgSlug);
  // The agent of this prompt waits for an answer, so the run stays under way.
  const loop = await createLoop({ concurrencyPolicy, promptTemplate: 'Ask me a question' });
  const target = { orgSlug, loopSlug: loop.slug };
  // Counts the start events of this loop among everything received so far, so a start that arrived
  // before the call counts too.
  const started = (count: number) => {
    const isOurs = ({ type, data }: { type: string; data: Record<string, unknown> }) =>
      type === 'loop_run:started' && data.loop_id === String(loop.id);
    return events.until(() => events.all.filter(isOurs).length === count, `${count} runs to start`);
  };
  await loops.triggerLoop(target);
  await started(1);
  const second = await loops.triggerLoop(target);
  expect(second.skipped).toBe(isSkipped);
  // Only 'replace' starts a second run. With 'queue' it stays pending behind a run that waits for
  // an answer, so waiting for two starts there would not end.
  if (concurrencyPolicy === 'replace') await started(2);
  const { items } = await loops.listRuns(target);
  expect(items.map(({ status }) => status)).toEqual(statuses);

  // A loop with runs under way can't be deleted, so the test has to cancel them first, which also
  // leaves nothing at work for the tests that follow.
  await expect(loops.deleteLoop(target)).rejects.toThrow('active runs');
  // The list has the newest run first; reversed, the running run of the 'queue' case is cancelled
  // before the one that waits behind it. The run that 'replace' has cancelled already is passed
  // over.
  for (const run of items.toReversed()) {
    if (run.status !== 'cancelled') await loops.cancelRun({ ...target, runId: run.id });
  }
  await loops.deleteLoop(target);
});

test('the schedule and an API key start runs as well', async () => {
  // `maxConcurrentRuns` leaves room for the API run, as the scheduled one may still be under way
  // when the key is used.
  const loop = await createLoop({ name: 'Buoys', cronExpression: '0 4 * * *', maxConcurrentRuns: 5 });
  runDueLoops(service.backend, new Date('2027-03-05T04:00Z'));
  // '0 4 * * *' is due at 04:00 but not at 04:01, so the two calls together give one scheduled
  // run.
  runDueLoops(service.backend, new Date('2027-03-05T04:01Z'));

  const keys = owner.calls(ApiKeyService);
  const trigger = (key: string) =>
    fetch(`${service.address}/api/v1/ext/orgs/${orgSlug}/loops/${loop.slug}/trigger`, {
      method: 'POST',
      headers: { 'x-api-key': key, 'content-type': 'application/json' },
      body: JSON.stringify({ variables: { what: 'the buoys' } }),
    });
  const reader = await keys.createApiKey({ orgSlug, name: 'Reader', scopes: ['loops:read'] });
  const writer = await keys.createApiKey({ orgSlug, name: 'Writer', scopes: ['loops:write'] });
  // An unknown key gets 401. A known key that may not do this gets 403, be it for its scope or
  // because it has been revoked.
  expect((await trigger('guessed')).status).toBe(401);
  expect((await trigger(reader.rawKey)).status).toBe(403);
  expect((await trigger(writer.rawKey)).status).toBe(202);
  await keys.revokeApiKey({ orgSlug, id: writer.apiKey!.id });
  expect((await trigger(writer.rawKey)).status).toBe(403);

  // The array must match in length as well, so this also shows that the three refused calls left
  // no run behind. The newest comes first. The scheduled run has no variables and keeps `{{what}}`
  // as it stands.
  const { items } = await owner.calls(LoopService).listRuns({ orgSlug, loopSlug: loop.slug });
  expect(items).toMatchObject([
    { triggerType: 'api', resolvedPrompt: 'Look at the buoys' },
    { triggerType: 'cron', resolvedPrompt: 'Look at {{what}}' },
  ]);
});

test('a schedule that makes no sense stops nothing else', async () => {
  const { store } = service.backend;
  // A schedule of blanks alone is stored as an empty one, which means no schedule, rather than
  // refused.
  const blank = await createLoop({ name: 'Blank', cronExpression: '  ' });
  expect(blank.cronExpression).toBe('');
  // As older versions kept them.
  loops(store).change(blank.id, { cronExpression: '  ' });
  // Written straight to the records, because `createLoop` refuses an expression that doesn't have
  // five fields.
  const odd = await createLoop({ name: 'Odd' });
  loops(store).change(odd.id, { cronExpression: 'at noon' });
  // The blanks around this expression are harmless: the loop still has to start at 05:00, although
  // two loops with unusable schedules are looked at in the same call.
  const good = await createLoop({ name: 'Good', cronExpression: ' 0 5 * * * ' });
  runDueLoops(service.backend, new Date('2027-03-05T05:00Z'));
  // Counted right after the call, without waiting: `runDueLoops` has to record the runs before it
  // returns.
  const started = [blank, odd, good].map(
    ({ id }) => loopRuns(store).filter((run) => run.loopId === id).length,
  );
  expect(started).toEqual([0, 0, 1]);
});

/** Triggers a loop and gives the run once it has ended. */
async function runOf(loopSlug: string): Promise<LoopRun> {
  // Use this only for prompts that end by themselves and for triggers that aren't skipped. A
  // direct run that waits for an answer gets no `completedAt` and would use up the ten seconds.
  const calls = owner.calls(LoopService);
  const { run } = await calls.triggerLoop({ orgSlug, loopSlug });
  const current = async () =>
    (await calls.listRuns({ orgSlug, loopSlug })).items.find(({ id }) => id === run!.id)!;
  // `completedAt` is an empty string while the run is under way. The run is then read once more,
  // so the caller gets its final status and texts and not those of the trigger's answer.
  await expect.poll(async () => (await current()).completedAt, { timeout: 10_000 }).not.toBe('');
  return current();
}

/**
 * Takes the folder from the pod's record, which is still there after the run has ended. It needs
 * just a pod key, so tests without a loop run can use it too.
 */
const folderOf = ({ podKey }: Pick<LoopRun, 'podKey'>) =>
  pods(service.backend.store).find((pod) => pod.podKey === podKey)!.sandboxPath!;

// Asking a question fails an autopilot run, whereas a direct run just stays under way. The last
// row guards the filling in of variables: `constructor` is a name that every plain object
// inherits, so a careless lookup would find a function there. No variable has that name, so the
// text must stay as it is.
test.each([
  [{ agentSlug: 'aider' }, 'failed', 'Aider works only in a terminal'],
  [{ agentSlug: 'cursor-cli', executionMode: 'autopilot' }, 'failed', 'Cursor CLI works only in a terminal'],
  [{ promptTemplate: 'Please fail' }, 'failed', 'The file is not there'],
  [{ promptTemplate: 'Run `exit 3`' }, 'failed', 'did not go through'],
  [{ promptTemplate: 'Run `ls`', permissionMode: 'plan' }, 'failed', "the loop's agent settings"],
  [{ promptTemplate: 'Ask me a question', executionMode: 'autopilot' }, 'failed', 'waits for an answer'],
  [{ promptTemplate: 'Run `echo {{constructor}}`' }, 'completed', '{{constructor}}'],
])('a run tells what became of its task: %o', async (fields, status, text) => {
  const run = await runOf((await createLoop(fields)).slug);
  // The computed key picks the field to look at: a failed run explains itself in `errorMessage`, a
  // completed one in `exitSummary`.
  expect(run).toMatchObject({
    status,
    [status === 'failed' ? 'errorMessage' : 'exitSummary']: expect.stringContaining(text),
  });
});

// The second value says whether the run may write. 'default' blocks writing when it is set as the
// loop's `permissionMode`, but not when it merely comes in the overrides; 'plan' in the overrides
// blocks it in both execution modes.
test.each([
  [{}, true],
  [{ executionMode: 'autopilot' }, true],
  [{ permissionMode: 'default' }, false],
  // What the form sends when nobody has chosen anything.
  [{ configOverridesJson: '{"model":"","permission_mode":"default"}', executionMode: 'autopilot' }, true],
  [{ agentSlug: 'codex-cli', configOverridesJson: '{"approval_mode":"suggest"}' }, true],
  [{ configOverridesJson: '{"permission_mode":"plan"}' }, false],
  [{ configOverridesJson: '{"permission_mode":"plan"}', executionMode: 'autopilot' }, false],
  [{ agentSlug: 'codex-cli', configOverridesJson: '{"approval_mode":"full-auto"}' }, true],
])('a run does only what its loop may do, and says what it may not: %o', async (fields, writes) => {
  const run = await runOf((await createLoop(fields)).slug);
  expect(run).toMatchObject(
    writes
      ? { status: 'completed', exitSummary: expect.stringContaining('looked at') }
      : { status: 'failed', errorMessage: expect.stringContaining("the loop's agent settings don't allow") },
  );
  // Looks at the disk as well as at the report: a run that says it was not allowed must not have
  // left the file.
  expect(existsSync(join(folderOf(run), 'TASK.md'))).toBe(writes);
});

/** Puts an autopilot on a pod; gives what its calls are addressed to. */
async function pilot(podKey: string, prompt: string): Promise<{ orgSlug: string; key: string }> {
  const autopilots = owner.calls(AutopilotControllerService);
  const { autopilotControllerKey: key } = await autopilots.createAutopilotController({
    orgSlug,
    podKey,
    prompt,
  });
  return { orgSlug, key };
}

/**
 * Asks the service anew at each call, which makes it fit for `expect.poll`.
 */
const phaseOf = async (target: { orgSlug: string; key: string }) =>
  (await owner.calls(AutopilotControllerService).getAutopilotController(target)).phase;

onPosix('an autopilot gives the agent its task once, and again on request after a failure', async () => {
  const autopilots = owner.calls(AutopilotControllerService);
  // With permissions bypassed the agent runs commands without asking, so the only stops in this
  // test are the ones it provokes. Every command appends a word to `times`, so the file shows how
  // often each task was carried out.
  const podKey = await podFor('Once', 'MODE acp\nCONFIG permission_mode = "bypassPermissions"');
  const times = () => readFileSync(join(folderOf({ podKey }), 'times'), 'utf8');

  const first = await pilot(podKey, 'run `echo one >> times`');
  await expect.poll(() => phaseOf(first)).toBe('completed');
  expect(times()).toBe('one\n');

  // The `echo` succeeds and `test -e there` fails, so the first attempt leaves one "two" and then
  // waits for the user. Once the file exists, the approval runs the whole command again, which
  // gives the second "two".
  const failing = await pilot(podKey, 'run `echo two >> times; test -e there`');
  await expect.poll(() => phaseOf(failing)).toBe('waiting_approval');
  writeFileSync(join(folderOf({ podKey }), 'there'), '');
  await autopilots.approveAutopilotController({ ...failing, continueExecution: true });
  await expect.poll(() => phaseOf(failing)).toBe('completed');
  expect(times()).toBe('one\ntwo\ntwo\n');

  // Taken over while the agent works, and handed back before or after it is done.
  const steered = await pilot(podKey, 'run `echo three >> times; sleep 0.3`');
  // The word is written before the `sleep`, so from here on the command has been started and about
  // 0.3 seconds remain to take over and hand back. One "three" at the end shows that handing back
  // doesn't give the task a second time.
  await expect.poll(times).toContain('three');
  await autopilots.takeoverAutopilotController(steered);
  await autopilots.handbackAutopilotController(steered);
  await expect.poll(() => phaseOf(steered)).toBe('completed');
  expect(times()).toBe('one\ntwo\ntwo\nthree\n');
});

onPosix('an autopilot that waits for a permission goes on by itself once it is given', async () => {
  // No permission mode is set here, so the agent asks before it runs the command.
  const podKey = await podFor('Asks', 'MODE acp');
  const target = await pilot(podKey, 'run `echo one >> times`');
  await expect.poll(() => phaseOf(target)).toBe('waiting_approval');
  const relay = await owner.relay(orgSlug, podKey);
  const { pendingPermissions } = await relay.json<{ pendingPermissions: { requestId: string }[] }>(
    MsgType.AcpSnapshot,
  );
  // The answer goes to the agent over the pod's relay and not to the autopilot, which has to
  // notice by itself that the work goes on.
  relay.command({ type: 'permission_response', requestId: pendingPermissions[0]!.requestId, approved: true });
  await expect.poll(() => phaseOf(target)).toBe('completed');
  expect(readFileSync(join(folderOf({ podKey }), 'times'), 'utf8')).toBe('one\n');
});

onPosix('in a terminal an autopilot types the command that its task names, and nothing else', async () => {
  // Without the `MODE acp` layer the pod is a terminal.
  const podKey = await podFor('Shell');
  const relay = await owner.relay(orgSlug, podKey);
  // The quotes tell the command from its output: the typed line shows `si""gnal`, and only the
  // shell's answer reads `signal`. Waiting for the latter proves that the command ran and was not
  // just typed.
  const named = await pilot(podKey, 'Please run `echo si""gnal`');
  await relay.shows('signal\r\n');
  await expect.poll(() => phaseOf(named)).toBe('completed');
  // This prompt names no command. Typing it would hand the shell a word to execute, so the
  // autopilot must stop and give its reason instead.
  const other = await pilot(podKey, 'Sail');
  await expect.poll(() => phaseOf(other)).toBe('waiting_approval');
  const { circuitBreaker } = await owner.calls(AutopilotControllerService).getAutopilotController(other);
  expect(circuitBreaker?.reason).toContain('only demonstrates');
  expect(relay.screen()).not.toContain('Sail');
});

onPosix('runs go on in the loop’s own folder and conversation, unless it is busy or moved', async () => {
  const [web, api] = repositories(service.backend.store).all();
  // Two runs at once are needed so that `beside` can run while another run holds the loop's
  // folder. The prompt changes in later steps; persistence and model stay with the loop.
  const { slug: loopSlug } = await createLoop({
    promptTemplate: 'Run `ls -A >> seen; cat README.md`',
    configOverridesJson: '{"model":"demo-small"}',
    repositoryId: web!.id,
    sessionPersistence: true,
    maxConcurrentRuns: 2,
  });
  const first = await runOf(loopSlug);
  const calls = owner.calls(LoopService);
  const events = await owner.events(orgSlug);
  await calls.updateLoop({ orgSlug, loopSlug, promptTemplate: 'Ask me a question' });
  // This run waits for an answer and so keeps the folder of the first run busy until it is
  // cancelled below.
  const { run: open } = await calls.triggerLoop({ orgSlug, loopSlug });
  await events.next(({ type, data }) => type === 'loop_run:started' && data.run_id === String(open!.id));
  const relay = await owner.relay(orgSlug, (await calls.listRuns({ orgSlug, loopSlug })).items[0]!.podKey);
  // The prompt and the answer of the first run stand before the new question, so the conversation
  // was continued and not begun anew.
  expect(await relay.json(MsgType.AcpSnapshot)).toMatchObject({
    messages: [
      { text: expect.stringContaining('Run `ls') },
      { role: 'assistant' },
      { text: 'Ask me a question' },
    ],
    configuration: { model: 'demo-small' },
  });

  await calls.updateLoop({ orgSlug, loopSlug, promptTemplate: 'Run `cat README.md`' });
  // The loop's folder is busy, so this run gets another one. After the cancellation `afterwards`
  // is back in the first folder.
  const beside = await runOf(loopSlug);
  await calls.cancelRun({ orgSlug, loopSlug, runId: open!.id });
  const afterwards = await runOf(loopSlug);
  await calls.updateLoop({ orgSlug, loopSlug, repositoryId: api!.id });
  // Run one after the other: the first run after the change of repository gets a new folder, and
  // the second must find that same folder again.
  const moved = [await runOf(loopSlug), await runOf(loopSlug)] as const;
  const home = folderOf(first);
  expect([beside, afterwards, ...moved].map((run) => folderOf(run) === home)).toEqual([
    false,
    true,
    false,
    false,
  ]);
  expect(folderOf(moved[0])).toBe(folderOf(moved[1]));
  expect(moved[0].exitSummary).toContain(`# ${api!.name}`);
});

test('nothing runs for an organisation that is gone', async () => {
  const orgs = owner.calls(OrgService);
  const { id, slug } = await orgs.createOrg({ name: 'Sand castle', slug: 'sand-castle' });
  // Due at every minute, so the real time below would start it if its organisation still existed.
  await createLoop({ orgSlug: slug, cronExpression: '* * * * *' });
  await orgs.deleteOrg({ orgSlug: slug });
  runDueLoops(service.backend, new Date());
  expect(loopRuns(service.backend.store).filter((run) => run.orgId === id)).toEqual([]);
});

// Several rows sit just past a rule: '[1]' is valid JSON but no object, and 1441 minutes is one
// more than a day.
test.each([
  [{ cronExpression: 'every day' }, 'five fields'],
  [{ promptTemplate: ' ' }, 'prompt'],
  [{ promptVariablesJson: '[1]' }, 'JSON objects'],
  [{ timeoutMinutes: 1441 }, '1 to 1440'],
  [{ maxConcurrentRuns: 25 }, '1 to 10'],
  [{ callbackUrl: 'file:///etc/passwd' }, 'https://'],
  [{ runnerId: 4711n }, 'Runner not found'],
  [{ agentSlug: 'gone' }, 'Agent "gone" not found'],
])('refuses a loop that could never run: %o', async (fields, reason) => {
  await expect(createLoop(fields)).rejects.toThrow(reason);
});

async function podFor(alias: string, agentfileLayer = ''): Promise<string> {
  // Listens before the pod is created, so the change to 'running' can't be missed. Callers get the
  // key only once the pod runs and can put an autopilot on it at once.
  const events = await owner.events(orgSlug);
  const wish = { orgSlug, agentSlug: 'claude-code', alias, agentfileLayer };
  const { pod } = await owner.calls(PodService).createPod(wish);
  const podKey = pod!.podKey;
  await events.next(
    ({ type, data }) => type === 'pod:status_changed' && data.pod_key === podKey && data.status === 'running',
  );
  return podKey;
}

test('an autopilot that gets nowhere waits for a user, who lets it go on or ends it', async () => {
  const autopilots = owner.calls(AutopilotControllerService);
  const podKey = await podFor('Stuck');
  const events = await owner.events(orgSlug);
  const { autopilotControllerKey: key } = await autopilots.createAutopilotController({
    orgSlug,
    podKey,
    prompt: 'Get stuck',
    noProgressThreshold: 2,
  });
  // `from` is the number of events to pass over. Without it the second wait for 'waiting_approval'
  // would be met at once by the event of the first.
  const phase = (wanted: string, from = 0) =>
    events.until(
      () =>
        events.all
          .slice(from)
          .some(({ data }) => (data.controller as { phase?: string } | undefined)?.phase === wanted),
      `phase ${wanted}`,
    );
  await phase('waiting_approval');
  const tripped = await autopilots.getAutopilotController({ orgSlug, key });
  expect(tripped.circuitBreaker).toMatchObject({ state: 'open', reason: expect.stringContaining('No file') });
  // A waiting autopilot still holds its pod, so a second one is refused.
  await expect(autopilots.createAutopilotController({ orgSlug, podKey })).rejects.toThrow('already');

  const seen = events.all.length;
  await autopilots.approveAutopilotController({
    orgSlug,
    key,
    continueExecution: true,
    additionalIterations: 5,
  });
  // The additional iterations are added to the limit in force: 10 + 5 = 15.
  expect(await autopilots.getAutopilotController({ orgSlug, key })).toMatchObject({ maxIterations: 15 });
  await phase('waiting_approval', seen);
  await autopilots.approveAutopilotController({ orgSlug, key, continueExecution: false });
  expect((await autopilots.getAutopilotController({ orgSlug, key })).phase).toBe('stopped');
  // Two iterations without progress open the breaker, as the threshold says. After the approval a
  // single further one is enough to make it wait again, and the numbering goes on: 1, 2, 3.
  const { items } = await autopilots.getIterations({ orgSlug, key });
  expect(items.map(({ iterationNumber }) => iterationNumber)).toEqual([1, 2, 3]);
});

test('nothing happens in a pod while a user has taken it over', async () => {
  const autopilots = owner.calls(AutopilotControllerService);
  const podKey = await podFor('Taken over');
  const created = await autopilots.createAutopilotController({ orgSlug, podKey, prompt: 'run `ls`' });
  const target = { orgSlug, key: created.autopilotControllerKey };
  expect(await autopilots.takeoverAutopilotController(target)).toMatchObject({ status: 'user_takeover' });
  // An iteration may have begun before the takeover, so the test compares with this count and not
  // with zero.
  const before = await autopilots.getIterations(target);
  // At a pause of 1 ms between words, 200 ms is ample time for an iteration to show if the
  // takeover didn't hold.
  await new Promise((resolve) => setTimeout(resolve, 200));
  expect((await autopilots.getIterations(target)).items).toHaveLength(before.items.length);

  const events = await owner.events(orgSlug);
  await autopilots.handbackAutopilotController(target);
  await events.next(({ type, data }) => type === 'autopilot:terminated' && data.pod_key === podKey);
  expect((await autopilots.getAutopilotController(target)).phase).toBe('completed');
});

test('after a restart an autopilot goes on, a run at work has failed, and the next one gets its turn', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'corvantile-loops-'));
  const dataFile = join(folder, 'service.db');
  const before = await startLocalService({ dataFile, agentPaceMs: 5 });
  const client = await TestClient.signIn(before);
  // The second service gets the same port, because the client and its `loops` calls keep using the
  // first address.
  const port = Number(new URL(before.address).port);
  const loops = client.calls(LoopService);
  const { slug: loopSlug } = await loops.createLoop({
    orgSlug,
    name: 'Asks',
    promptTemplate: 'Ask me a question',
    concurrencyPolicy: 'queue',
  });
  const events = await client.events(orgSlug);
  await loops.triggerLoop({ orgSlug, loopSlug });
  await events.next(({ type }) => type === 'loop_run:started');
  // Under the 'queue' policy this run stays pending, since the first one waits for an answer. It
  // is the one that must get its turn after the restart.
  await loops.triggerLoop({ orgSlug, loopSlug });
  const { items: autopilots } = await client
    .calls(AutopilotControllerService)
    .listAutopilotControllers({ orgSlug });
  // The test creates no autopilot itself; it takes the first one listed and resumes it before the
  // service stops.
  const target = { orgSlug, key: autopilots[0]!.autopilotControllerKey };
  await client.calls(AutopilotControllerService).resumeAutopilotController(target);
  // Has to finish before the next start, which needs both the port and the data file.
  await before.stop();

  // Slow enough for the client to be back before anything happens.
  const after = await startLocalService({ dataFile, port, podStartMs: 500, agentPaceMs: 10 });
  // Stopping ended the old connection, so the client needs a new one to hear the second service.
  const again = await client.events(orgSlug);
  await again.next(({ type }) => type === 'loop_run:started');
  const { items } = await loops.listRuns({ orgSlug, loopSlug });
  expect(items.map(({ runNumber, status }) => [runNumber, status])).toEqual([
    [2n, 'running'],
    [1n, 'failed'],
  ]);
  // The second entry is run 1. Its pod must have ended along with it and not be started again.
  const interrupted = await client.calls(PodService).getPod({ orgSlug, podKey: items[1]!.podKey });
  expect(interrupted.status).toBe('terminated');
  await again.next(
    ({ type, data }) => type === 'autopilot:iteration' && data.autopilot_controller_key === target.key,
  );
  client.dispose();
  await after.stop();
  // A service with a data file leaves its files in place when it stops. The pod folder
  // `service.db-pods` lies beside the data file, so this removes both.
  rmSync(folder, { recursive: true, force: true });
});
