// Pods through the relay: real shells, resumption, flow control, and the scripted agent.

import { spawnSync } from 'node:child_process';
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { EnvBundleService } from '@corvantile/schema/env_bundle';
import { PodService } from '@corvantile/schema/pod';
import { MsgType } from '@corvantile/schema/relay-message-types.ts';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type LocalService, startLocalService } from './local-service.ts';
import { encodeFrame } from './pods/relay-frames.ts';
import { onPosix } from './testing/on-posix.ts';
import { type RelayTestConnection, TestClient } from './testing/test-client.ts';

const orgSlug = 'harbor-labs';
/**
 * All tests share this service and sign-in, but each makes its own pod, so no shell sees another
 * test's files or output.
 */
let service: LocalService;
let client: TestClient;
beforeAll(async () => {
  service = await startLocalService();
  client = await TestClient.signIn(service);
});
afterAll(async () => {
  client.dispose();
  await service.stop();
});

/**
 * Listens before it creates the pod, so that the status change cannot slip by unseen. The stream
 * is that of the whole organisation, hence the match on the pod's key; the first change of this
 * pod ends the wait, whatever its status.
 */
async function newPod(agentfileLayer = ''): Promise<string> {
  const events = await client.events(orgSlug);
  const { pod } = await client.calls(PodService).createPod({ orgSlug, agentSlug: 'quenby', agentfileLayer });
  await events.next(({ type, data }) => type === 'pod:status_changed' && data.pod_key === pod!.podKey);
  return pod!.podKey;
}

/**
 * `position` is the byte offset in the pod's output at which this connection starts, and `taken`
 * is how many inputs of this client the pod already has. A client needs both to go on without gaps
 * or repeats.
 */
interface Attached {
  type: string;
  stream: string;
  position: number;
  resumed: boolean;
  taken: number;
}

const attachment = (relay: RelayTestConnection) =>
  relay.json<Attached>(MsgType.Control, ({ type }) => type === 'attached');

onPosix('what is typed reaches a shell in the pod’s own folder, at the size of the client', async () => {
  process.env.CORVANTILE_SECRET = 'of the process that runs the service';
  const podKey = await newPod();
  const relay = await client.relay(orgSlug, podKey);
  // Two 16-bit numbers, high byte first: 101 columns, then 31 rows. `stty size` prints the rows
  // first, hence "31 101" below.
  relay.socket.send(encodeFrame(MsgType.Resize, Buffer.from([0, 101, 0, 31])));
  relay.type('stty size; pwd -P; echo "secret: $CORVANTILE_SECRET."\r');
  await relay.shows('31 101');
  await relay.shows(`${podKey}\r\n`);
  // Nothing stands between the colon and the full stop: the variable set above in the service's
  // own process must not reach the pod's shell.
  await relay.shows('secret: .');
  relay.socket.send(encodeFrame(MsgType.Ping, Buffer.from('7')));
  expect((await relay.frames.next(({ type }) => type === MsgType.Pong)).payload.toString()).toBe('7');
});

onPosix('a broken connection goes on where it was, without a lost or doubled byte', async () => {
  const podKey = await newPod();
  const first = await client.relay(orgSlug, podKey, { client: 'me' });
  const { stream, position, taken } = await attachment(first);
  expect(taken).toBe(0);
  // The shell echoes what is typed, quotes included, so `ALL HOME` without quotes can only come
  // from the finished loop. Other tests here split their words for the same reason.
  first.type('for i in $(seq 1 400); do echo "line $i of the crossing"; done; echo ALL "HOME"\r');
  await first.frames.until(() => first.frames.all.some(({ type }) => type === MsgType.Output), 'output');
  // Cuts the socket without a closing handshake, as soon as some output has come and probably
  // while more is under way.
  first.socket.terminate();
  // Joined as bytes, because the length is added to a byte position: with a start at 0 and 5000
  // bytes received, the new connection asks for byte 5000 onwards.
  const got = Buffer.concat(
    first.frames.all.filter(({ type }) => type === MsgType.Output).map(({ payload }) => payload),
  );

  const second = await client.relay(orgSlug, podKey, {
    client: 'me',
    stream,
    position: position + got.length,
  });
  // The one typed line had arrived before the break, so a client that reads `taken: 1` knows that
  // it need not send it again.
  expect(await attachment(second)).toMatchObject({ resumed: true, taken: 1 });
  await second.shows('ALL HOME');
  const whole = got.toString() + second.screen();
  const numbers = [...whole.matchAll(/line (\d+) of the crossing\r\n/g)].map((match) => Number(match[1]));
  // A lost byte would break a line or leave a number out, and a doubled one would repeat it; only
  // exactly 1 to 400 in order passes.
  expect(numbers).toEqual(Array.from({ length: 400 }, (_, index) => index + 1));

  // What the broken connection had under way is sent again on the new one: it counts once.
  const third = await client.relay(orgSlug, podKey, { client: 'me' });
  expect((await attachment(third)).taken).toBe(1);
  second.type('echo "late ""twin"\r');
  third.type('echo "late ""twin"; echo "AFT""ER"\r');
  // `AFTER` can only come from the line typed on `third`, which also prints "late twin" itself. A
  // count of one therefore means that the same input from `second` added nothing.
  await third.shows('AFTER');
  expect(third.screen().match(/late twin/g)).toHaveLength(1);

  // A position means nothing in a stream that the pod does not know. The client is then not
  // resumed but shown what the terminal holds, down to the last line.
  const stranger = await client.relay(orgSlug, podKey, { stream: 'another life', position: 5 });
  expect((await attachment(stranger)).resumed).toBe(false);
  await stranger.shows('line 400 of the crossing');
});

onPosix('a snapshot does not repeat what programs asked the terminal', async () => {
  const podKey = await newPod();
  const first = await client.relay(orgSlug, podKey);
  // Between the two words the program asks for the cursor position, the terminal's attributes and
  // its background colour. The first client gets these queries live; a replay to the second would
  // make its terminal answer a program that no longer waits.
  first.type("printf 'before\\033[6n\\033[c\\033]11;?\\007after\\n'\r");
  await first.shows('\u001b[6n');
  await first.shows('after\r\n');
  const second = await client.relay(orgSlug, podKey);
  await second.shows('beforeafter\r\n');
});

onPosix('a program that two clients answer hears the one who typed last, and keys from both', async () => {
  const podKey = await newPod();
  const [one, other] = [await client.relay(orgSlug, podKey), await client.relay(orgSlug, podKey)];
  // Raw mode hands each byte to `cat -v` at once and without echo, and `cat -v` prints Escape as
  // `^[`, so the screen shows exactly which answers reached the program.
  one.type("stty raw -echo; printf '\\033[6nasked'; cat -v\r");
  await other.shows('\x1b[6nasked');
  // `one` typed last, by starting the command, so its answers (those with a 3) count and these two
  // are dropped.
  other.type('\x1b[1;2R');
  other.type('\x1b[?1;2c');
  one.type('\x1b[1;3R');
  one.type('\x1b[?1;3c');
  // Two sockets have no order between them; the pause lets these inputs arrive before the next
  // ones.
  await wait(50);
  // Shift+F3, from a client that has given its answer.
  other.type('\x1b[1;2R');
  await wait(50);
  // The key press above made `other` the last to type. This answer from `one` is therefore
  // dropped, and the colour that `other` reports goes through.
  one.type('\x1b[?1;4c');
  other.type('\x1b]11;rgb:0/0/0\x07');
  await one.shows('^[[1;3R^[[?1;3c^[[1;2R^[]11;rgb:0/0/0^G');
});

onPosix('a large paste into a busy program stops nothing else and arrives whole', async () => {
  const relay = await client.relay(orgSlug, await newPod());
  const text = 'a copied sentence '.repeat(20_000);
  // `read` takes the full stop that marks the start, and `head` then takes the 360,000 characters
  // of the text and one byte more, the Ctrl+C.
  relay.type(`stty raw -echo; echo "be""gun"; read -n 1; head -c ${text.length + 1} | cksum; stty sane\r`);
  await relay.shows('begun');
  // Too large, so it is refused as a whole. Had even one "x" come through, `read` would have taken
  // it and the checksum below would be wrong.
  relay.type('x'.repeat(17_000_000));
  await relay.shows('Nothing was pasted');
  relay.type(`.${text}`);
  // A key like any other here, and therefore in its place.
  relay.type('\x03');
  // The same bytes summed outside the pod. `cksum` prints the length as well, so the match covers
  // both content and size.
  const { stdout } = spawnSync('cksum', { input: `${text}\x03`, encoding: 'utf8' });
  await relay.shows(stdout.trim());
});

onPosix('Ctrl+C ends a program that reads nothing of a large paste, and nothing of it runs', async () => {
  const relay = await client.relay(orgSlug, await newPod());
  relay.type('echo "be""gun"; sleep 100\r');
  await relay.shows('begun');
  // `sleep` reads none of these 20,000 lines. If Ctrl+C left some of them waiting, the shell would
  // run them as commands once `sleep` had ended.
  relay.type('echo "ran what was pas""ted"\n'.repeat(20_000));
  relay.type('\x03');
  relay.type('echo "typed $((1 + 1)) late"\r');
  // The shell has to work out the 2, so this shows a command that ran, not its echo. It was typed
  // after the paste, so leftover lines would have run before it and would be on the screen by now.
  await relay.shows('typed 2 late');
  expect(relay.screen()).not.toContain('ran what was pasted');
});

onPosix('a program that fills the screen draws it again for a client that connects later', async () => {
  const podKey = await newPod();
  const first = await client.relay(orgSlug, podKey);
  // Switches to the alternate screen, as full-screen editors do, and then prints 1.4 million
  // bytes. The trap stands for a program that redraws when it hears of a new window size.
  first.type(
    `trap 'echo "drawn for $(stty size)"' WINCH; printf '\\033[?1049h'; yes | head -n 700000; echo "fi""lled"\r`,
  );
  await first.shows('filled');
  const second = await client.relay(orgSlug, podKey);
  await second.shows('drawn for 24 80');
  // The redraw is for the newcomer's sake; the first client must not be told of any change of
  // size.
  const isSize = (payload: Buffer) => payload.toString().includes('"type":"size"');
  expect(first.frames.all.filter(({ type, payload }) => type === MsgType.Control && isSize(payload))).toEqual(
    [],
  );
});

onPosix('a client that does not read holds up the program', { timeout: 40_000 }, async () => {
  const podKey = await newPod();
  const { sandboxPath } = await client.calls(PodService).getPod({ orgSlug, podKey });
  const progress = () => Number(readFileSync(join(sandboxPath!, 'progress'), 'utf8'));
  const relay = await client.relay(orgSlug, podKey);
  // From here nothing is read from the socket, so the buffers on the way fill up until the shell's
  // writes block.
  relay.socket.pause();
  relay.type('for i in $(seq 150); do echo $i > progress; head -c 200000 /dev/zero | tr "\\0" x; done\r');
  await expect.poll(() => existsSync(join(sandboxPath!, 'progress'))).toBe(true);
  let stoppedAt = -1;
  // Two equal readings 300 ms apart count as a standstill; -1 makes sure of a first round.
  while (stoppedAt !== progress()) {
    stoppedAt = progress();
    await wait(300);
  }
  // Each round writes 200,000 bytes, so the program must have been stopped before 24 of its 30
  // million.
  expect(stoppedAt).toBeLessThan(120);

  relay.socket.resume();
  const received = () => relay.frames.all.reduce((sum, { payload }) => sum + payload.length, 0);
  // More than the flood itself, since the echo and the prompt count too: nothing that was held
  // back may be lost.
  await relay.frames.until(() => received() > 30_000_000, 'the whole flood', 30_000);
});

test('an ended pod closes its connections and accepts no new ones', async () => {
  const podKey = await newPod();
  const relay = await client.relay(orgSlug, podKey);
  const events = await client.events(orgSlug);
  relay.type('exit 3\r');
  await relay.frames.until(() => relay.frames.closed === 4410, 'the goodbye');
  // The message comes before the close, so a client can tell an ended pod from a broken
  // connection.
  expect(relay.frames.all.at(-1)?.payload.toString()).toBe('{"type":"ended"}');
  await events.next(({ data }) => data.pod_key === podKey && data.status === 'error');
  await expect(client.relay(orgSlug, podKey)).rejects.toThrow('pod is not active');
});

onPosix('a pod that ended is resumed once, in the same folder and with the same variables', async () => {
  const bundle = { agentSlug: 'quenby', name: 'Sea', kind: 'runtime', data: { TIDE: 'high' } };
  await client.calls(EnvBundleService).createEnvBundle(bundle);
  const podKey = await newPod('USE_ENV_BUNDLE "Sea"');
  const relay = await client.relay(orgSlug, podKey);
  // A bare `exit` passes on the status of `echo`, so this pod ends without an error, unlike the
  // one above.
  relay.type('echo kept > note; exit\r');
  await relay.frames.until(() => relay.frames.closed === 4410, 'the goodbye');
  const wish = { orgSlug, agentSlug: '', sourcePodKey: podKey, resumeAgentSession: true };
  const { pod } = await client.calls(PodService).createPod(wish);
  await expect(client.calls(PodService).createPod(wish)).rejects.toThrow('already been resumed');
  await expect
    .poll(async () => (await client.calls(PodService).getPod({ orgSlug, podKey: pod!.podKey })).status)
    .toBe('running');
  const again = await client.relay(orgSlug, pod!.podKey);
  // The relative path finds `note` only in the old folder, and `TIDE` is set only if the bundle
  // came along, though the wish names neither.
  again.type('echo "$(cat note) $TIDE"\r');
  await again.shows('kept high');
});

test('the agent plans, asks before it writes, and does what it was allowed', async () => {
  const podKey = await newPod('MODE acp');
  const relay = await client.relay(orgSlug, podKey);
  expect(await relay.json(MsgType.AcpSnapshot)).toMatchObject({ state: 'idle', messages: [] });
  relay.command({ type: 'prompt', prompt: 'Sort the fares' });
  const request = await relay.json(MsgType.AcpEvent, ({ type }) => type === 'permissionRequest');
  expect(request).toMatchObject({ toolName: 'Write' });

  // A client that joins now sees the same request; once it is answered elsewhere, it is gone there too.
  const late = await client.relay(orgSlug, podKey);
  const seen = await late.json<{ pendingPermissions: unknown[] }>(MsgType.AcpSnapshot);
  expect(seen.pendingPermissions).toHaveLength(1);
  relay.command({ type: 'permission_response', requestId: request.requestId, approved: true });
  await late.json<{ pendingPermissions: unknown[] }>(
    MsgType.AcpSnapshot,
    ({ pendingPermissions }) => pendingPermissions.length === 0,
  );
  // Splitting gives one piece more than there are matches, so three pieces are two results.
  await relay.frames.until(() => allAcp(relay).split('"type":"toolCallResult"').length === 3, 'two results');
  expect(allAcp(relay)).not.toContain('"success":false');
});

test('an interrupted agent stops and takes its question back', async () => {
  const relay = await client.relay(orgSlug, await newPod('MODE acp\nPROMPT "ask me something"'));
  await relay.json(MsgType.AcpSnapshot);
  await relay.frames.until(() => allAcp(relay).includes('AskUserQuestion'), 'the question');
  relay.command({ type: 'interrupt' });
  const last = await relay.json<{ state: string; pendingPermissions: unknown[] }>(
    MsgType.AcpSnapshot,
    ({ pendingPermissions, state }) => pendingPermissions.length === 0 && state !== 'idle',
  );
  expect(last.pendingPermissions).toEqual([]);
  await relay.json(MsgType.AcpEvent, ({ type, state }) => type === 'sessionState' && state === 'idle');
});

test('Stop ends the task at hand, and the agent goes on with the prompt behind it', async () => {
  // The open question keeps the agent busy, so the prompt sent next has to wait its turn.
  const relay = await client.relay(orgSlug, await newPod('MODE acp\nPROMPT "ask me something"'));
  await relay.frames.until(() => allAcp(relay).includes('AskUserQuestion'), 'the question');
  relay.command({ type: 'prompt', prompt: 'run `echo next`' });
  relay.command({ type: 'interrupt' });
  // The question that was interrupted is a permission request as well, hence the exclusion by tool
  // name.
  const next = await relay.json(MsgType.AcpEvent, ({ type, toolName }) => {
    return type === 'permissionRequest' && toolName !== 'AskUserQuestion';
  });
  expect(next).toMatchObject({ description: expect.stringContaining('echo next') });
});

/**
 * The raw text of what has arrived so far, for searches by substring. Something told in both an
 * event and a snapshot appears twice, and callers that wait must call it again each time.
 */
const allAcp = (relay: RelayTestConnection) =>
  relay.frames.all
    .filter(({ type }) => type === MsgType.AcpEvent || type === MsgType.AcpSnapshot)
    .map(({ payload }) => payload.toString())
    .join('\n');

onPosix('a program notifies the pod’s owner, and its progress reports don’t', async () => {
  const events = await client.events(orgSlug);
  const relay = await client.relay(orgSlug, await newPod());
  // A progress report of 50 percent, a notice without a title and one with a title, in this order.
  // Once the last has arrived, the progress report would have shown up too.
  relay.type("printf '\\e]9;4;1;50\\a\\e]9;Built\\a\\e]777;notify;Tests;2 failed\\a'\r");
  await events.next(({ type, data }) => type === 'notification' && data.body === '2 failed');
  const notices = events.all.filter(({ type }) => type === 'notification').map(({ data }) => data);
  // The lists must be equally long, so a third notice would fail. The one without a title carries
  // the agent's name.
  expect(notices).toMatchObject([
    { title: 'Quenby', body: 'Built' },
    { title: 'Tests', body: '2 failed' },
  ]);
});
