// Conversations with agents: what survives a restart of the service, and how users take part in a terminal.
import { appendFileSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { PodService } from '@corvantile/schema/pod';
import { MsgType } from '@corvantile/schema/relay-message-types.ts';
import { expect, onTestFinished, test } from 'vitest';
import { type LocalServiceOptions, startLocalService } from './local-service.ts';
import { onPosix } from './testing/on-posix.ts';
import { type RelayTestConnection, TestClient } from './testing/test-client.ts';

const orgSlug = 'harbor-labs';

/**
 * The close hook is registered for the end of the test, but the restart test also calls `close`
 * itself. For that service it runs twice, so `dispose` and `stop` have to bear a second call.
 */
async function open(options: LocalServiceOptions = {}) {
  const service = await startLocalService(options);
  const client = await TestClient.signIn(service);
  const close = async () => {
    client.dispose();
    await service.stop();
  };
  onTestFinished(close);
  return { client, close };
}

/**
 * The event stream is opened before `createPod`, so the pod's status change can't pass by before
 * somebody listens. Waiting for that change keeps a test from talking to a pod that has only just
 * been asked for. `fields` comes last and so can override the defaults.
 */
async function newAgent(client: TestClient, fields = {}): Promise<string> {
  const events = await client.events(orgSlug);
  const wish = { orgSlug, agentSlug: 'quenby', agentfileLayer: 'MODE acp', ...fields };
  const podKey = (await client.calls(PodService).createPod(wish)).pod!.podKey;
  await events.next(({ type, data }) => type === 'pod:status_changed' && data.pod_key === podKey);
  return podKey;
}

interface Snapshot {
  state: string;
  messages: { role: string; text: string }[];
  logs: { message: string }[];
  configuration: { permissionMode: string };
  pendingPermissions: { requestId: string; toolName: string }[];
}
const snapshot = (relay: RelayTestConnection, fits?: (snapshot: Snapshot) => boolean) =>
  relay.json<Snapshot>(MsgType.AcpSnapshot, fits);
/**
 * Other events arrive under the same message type without a description, hence the `?? false`. A
 * test needs the `requestId` found here to answer with `permission_response`.
 */
const request = (relay: RelayTestConnection, description: string) =>
  relay.json<{ requestId: string; description: string }>(
    MsgType.AcpEvent,
    (event) => event.description?.includes(description) ?? false,
  );

onPosix('an agent goes on after a restart: with what was said, a question and prompts', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'corvantile-agents-'));
  // Vitest runs these hooks in reverse order, so the folder, registered first, is removed only
  // after both services have stopped.
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  const dataFile = join(folder, 'service.db');
  const before = await open({ dataFile });
  const asked = await newAgent(before.client);
  const talking = await newAgent(before.client);
  const relay = await before.client.relay(orgSlug, asked);
  relay.command({ type: 'prompt', prompt: 'run `echo first`' });
  const { requestId } = await request(relay, 'echo first');
  relay.command({ type: 'permission_response', requestId, approved: true });
  // This prompt leaves a question open, so the one after it has to queue. The test stops the
  // service in just that state.
  relay.command({ type: 'prompt', prompt: 'ask me something' });
  // The shell joins the two quoted parts, so "second" can reach the screen only as output of the
  // command, not as an echo of the prompt.
  relay.command({ type: 'prompt', prompt: 'run `echo "sec""ond"`' });
  await request(relay, 'Which part');
  const other = await before.client.relay(orgSlug, talking);
  other.command({ type: 'prompt', prompt: 'a long answer' });
  await other.shows('A longer answer');
  await before.close();
  // As if it had been killed while it wrote.
  appendFileSync(join(`${dataFile}-pods`, '.conversations', talking), '\n{"at":1,"eve');

  const { client } = await open({ dataFile });
  const again = await client.relay(orgSlug, asked);
  const texts = (await snapshot(again)).messages.map(({ text }) => text);
  // The queued third prompt is missing here, because it joins the conversation only when its turn
  // comes.
  expect(texts).toEqual([
    'run `echo first`',
    expect.stringContaining('It printed 1 line'),
    'ask me something',
  ]);
  await again.shows('Which part should I begin with?');
  // The first question is answered by number, the next by a mix of name and number: "speed, 1"
  // comes back as "Speed, Errors", so case doesn't matter and 1 stood for Errors.
  again.type('2\r');
  await again.shows('What should the tests cover?');
  again.type('speed, 1\r');
  await again.shows('Speed, Errors');
  // Only with both questions answered does the queued prompt run and ask for its permission, which
  // shows that it survived the restart.
  await request(again, 'sec""ond');
  again.type('y\r');
  await again.shows('second');

  const stopped = await snapshot(await client.relay(orgSlug, talking));
  // The broken half line at the end of the conversation file must not cost the messages before it:
  // the begun answer is still there, and a log line says that it was stopped.
  expect(stopped).toMatchObject({ state: 'idle', logs: [{ message: expect.stringContaining('stopped') }] });
  expect(stopped.messages[1]?.text).toContain('A longer answer');
});

onPosix('a resumed agent knows the conversation, and has none of the permissions given in it', async () => {
  const { client } = await open();
  const podKey = await newAgent(client);
  const relay = await client.relay(orgSlug, podKey);
  relay.command({ type: 'set_permission_mode', mode: 'bypassPermissions' });
  relay.command({ type: 'prompt', prompt: 'run `echo "he""re"`' });
  // The output appears without any permission being answered, which proves that the bypass was in
  // force before the pod ended.
  await relay.shows('here');
  relay.command({ type: 'prompt', prompt: 'ask me something' });
  relay.command({ type: 'prompt', prompt: 'run `echo later`' });
  await request(relay, 'Which part');
  await client.calls(PodService).terminatePod({ orgSlug, podKey });

  const resumed = await newAgent(client, { sourcePodKey: podKey, resumeAgentSession: true });
  const { messages, state, configuration } = await snapshot(await client.relay(orgSlug, resumed));
  // Exactly three messages: the first prompt, its reply and the prompt that asked for a question.
  // The queued `echo later` isn't carried over, and the open question doesn't keep the new agent
  // from being idle.
  expect(messages.map(({ text }) => text)).toEqual([
    expect.anything(),
    expect.anything(),
    'ask me something',
  ]);
  expect({ state, mode: configuration.permissionMode }).toEqual({ state: 'idle', mode: 'default' });
});

// Each row holds the answer, the text that follows it, whether a second task asks again, and the
// keys that erase the wrong word: five deletes for the five letters of "maybe", or Ctrl-U for the
// whole line.
test.each([
  ['yes', 'wrote the task down', true, '\x7f'.repeat(5)],
  ['always', 'wrote the task down', false, '\x15'],
  ['no', 'left everything as it is', true, '\x15'],
])('a permission is given or refused in the terminal: %s', async (answer, outcome, asksAgain, erase) => {
  const { client } = await open();
  const podKey = await newAgent(client);
  const relay = await client.relay(orgSlug, podKey);
  const panel = await client.relay(orgSlug, podKey);
  relay.type('Sort the fares\r');
  await relay.shows('Write TASK.md');
  // Neither an arrow key nor a wrong word is an answer.
  relay.type('\x1b[Amaybe\r');
  // The refused word stays on the input line, so it has to be erased before the real answer is
  // typed.
  await relay.shows('Type yes, always or no.\x1b[0m\r\n\x1b[1m> maybe');
  relay.type(`${erase}${answer}\r`);
  // All windows of an application share a connection: one may show the panel, another the terminal.
  for (const each of [relay, panel]) {
    await snapshot(
      each,
      ({ pendingPermissions, messages }) => pendingPermissions.length === 0 && messages.length > 0,
    );
  }
  await relay.shows(outcome);

  relay.type('Sort them again\r');
  // Splitting gives one piece more than there are matches: two matches make three pieces, less one
  // is 2.
  const times = (text: string) => relay.screen().split(text).length - 1;
  // The first task left one question and one outcome, together 2. The third is either a new
  // question or, after "always", an outcome without one; the count of questions then tells which.
  await relay.frames.until(() => times('May it do that') + times(outcome) > 2, 'a question or an answer');
  expect(times('May it do that') > 1).toBe(asksAgain);
});

test('an answer in the agent panel closes the question in the terminal, and leaves what was typed before', async () => {
  const { client } = await open();
  const podKey = await newAgent(client);
  const terminal = await client.relay(orgSlug, podKey);
  const panel = await client.relay(orgSlug, podKey);
  terminal.type('run `echo "o""ne"`\r');
  // Left without a return on purpose. The rest is typed after the panel has answered, and the
  // description "Run echo two" shows that both halves were joined.
  terminal.type('run `echo tw');
  const { requestId } = await request(panel, 'ne"');
  panel.command({ type: 'permission_response', requestId, approved: true });
  await terminal.shows('Allowed');
  await terminal.shows('one');
  terminal.type('o`\r');
  expect((await request(panel, 'echo two')).description).toBe('Run echo two');
});

test('a task typed while the agent talks goes as it was pasted, and takes nothing from the answer', async () => {
  const { client } = await open({ agentPaceMs: 2 });
  const podKey = await newAgent(client);
  const terminal = await client.relay(orgSlug, podKey);
  terminal.type('a long answer\r');
  await terminal.shows('2. A longer');
  // The pieces break in awkward places, even within a word. Between the bracketed paste marks
  // `\x1b[200~` and `\x1b[201~` a return is a line break and doesn't send, so the command becomes
  // `cat <<E`, a tab with "a", and `E`.
  for (const piece of ['run `cat <<', 'E\x1b[200~\r\ta\r\x1b[201~', 'E`']) {
    terminal.type(piece);
    // The pause lets the agent print between the pieces, so that typing and answer really
    // interleave.
    await new Promise((resolve) => setTimeout(resolve, 10));
  }
  terminal.type('\r');
  const { description } = await request(await client.relay(orgSlug, podKey), 'cat');
  expect(description).toBe('Run cat <<E\n\ta\nE');
  // A line break may fall inside the text that is looked for, so all are taken out first.
  const spoken = terminal.screen().replace(/\r\n/g, '');
  for (let paragraph = 1; paragraph <= 40; paragraph++) {
    expect(spoken).toContain(`${paragraph}. A longer answer`);
  }
});
