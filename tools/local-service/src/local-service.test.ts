// The service as a whole: failing on request, going on after a restart, and keeping strangers out.
import { execFile } from 'node:child_process';
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { request } from 'node:http';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';
import { promisify } from 'node:util';
import type { DescMessage, DescService } from '@bufbuild/protobuf';
import { ChannelService } from '@corvantile/schema/channel';
import { LoopService } from '@corvantile/schema/loop';
import { PodService } from '@corvantile/schema/pod';
import { RunnerService } from '@corvantile/schema/runner_api';
import { TicketService } from '@corvantile/schema/ticket';
import { UserService } from '@corvantile/schema/user';
import { afterEach, expect, test, vi } from 'vitest';
import { type LocalService, type LocalServiceOptions, startLocalService } from './local-service.ts';
import { ticketService } from './services/ticket.ts';
import { onPosix } from './testing/on-posix.ts';
import { TestClient } from './testing/test-client.ts';

// Whole services start here, also on a machine that is busy with other things.
vi.setConfig({ testTimeout: 30_000 });

const orgSlug = 'harbor-labs';
/**
 * What `afterEach` has to stop, so that a test that fails halfway doesn't leave its service
 * running. A test that stops a service to restart it takes it out first.
 */
const running = new Set<LocalService>();
afterEach(async () => {
  for (const service of running) await service.stop();
  running.clear();
});

async function start(options?: LocalServiceOptions) {
  const service = await startLocalService(options);
  // Registered before the sign-in, so that the service is stopped even when signing in fails.
  running.add(service);
  return { service, client: await TestClient.signIn(service) };
}

test('every method of the schema is answered', async () => {
  const { client } = await start();
  const unanswered: string[] = [];
  // The methods come from the schema's folders and generated modules, not from a list kept here,
  // so a method added to the schema is tested without a change to this test.
  for (const name of readdirSync(new URL('../../../packages/schema/proto', import.meta.url))) {
    const generated: Record<string, DescMessage | DescService> = await import(`@corvantile/schema/${name}`);
    // The modules export message descriptors and other values too; only services have methods to
    // call.
    for (const service of Object.values(generated).filter((value) => value.kind === 'service')) {
      for (const method of service.methods) {
        const response = await fetch(`${client.address}/${service.typeName}/${method.name}`, {
          method: 'POST',
          headers: { 'content-type': 'application/json', authorization: `Bearer ${client.token}` },
          body: '{}',
        });
        const answer = await response.text();
        // An empty request may well be refused, and a refusal such as 400 or 404 counts as an
        // answer. Only a server error or a reply that says "unimplemented" does not.
        if (response.status >= 500 || answer.includes('unimplemented')) {
          unanswered.push(`${service.typeName}/${method.name}: ${answer}`);
        }
      }
    }
  }
  expect(unanswered).toEqual([]);
});

onPosix('after a restart everything goes on: session, data, ids, pods, upgrades', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'corvantile-restart-'));
  const dataFile = join(folder, 'service.db');
  const first = await start({ dataFile });
  // The second start must listen on the same port, because the first client is used again and
  // keeps its address.
  const port = Number(new URL(first.service.address).port);
  const { id } = await first.client.calls(ChannelService).createChannel({ orgSlug, name: 'kept' });
  const { items } = await first.client.calls(PodService).listPods({ orgSlug, status: 'running' });
  const podKey = items.find((pod) => pod.alias === 'Scratch')!.podKey;
  await first.client.relay(orgSlug, podKey);
  const runners = first.client.calls(RunnerService);
  // Requested just before the stop and checked only after the restart. The target has a leading
  // "v", while the runner reports its version without one.
  await runners.upgradeRunner({ orgSlug, id: 1n, targetVersion: 'v9.1.0' });
  running.delete(first.service);
  await first.service.stop();

  // The client that this start signs in is ignored: going on with the first one shows that its
  // session, stored as hashes in the data file, still holds.
  await start({ dataFile, port });
  expect((await first.client.calls(ChannelService).getChannel({ orgSlug, id })).name).toBe('kept');
  const relay = await first.client.relay(orgSlug, podKey);
  // The shell has to work out the sum. The terminal's echo of the typed line contains no 42, so
  // seeing "42" proves that the command ran.
  relay.type('echo $((6*7))\r');
  await relay.shows('42\r\n');
  const upgraded = async () => (await runners.getRunner({ orgSlug, id: 1n })).runner;
  await expect
    .poll(upgraded, { timeout: 10_000 })
    .toMatchObject({ status: 'online', runnerVersion: '9.1.0' });

  running.clear();
  rmSync(folder, { recursive: true, force: true });
});

test('a first start that fails leaves no half of the demonstration data behind', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'corvantile-first-'));
  const dataFile = join(folder, 'service.db');
  // Makes the seeding break off partway, once. The spy replaces the method on the shared
  // `ticketService` object, so it works only while the service calls `seed` through that object.
  const full = vi.spyOn(ticketService, 'seed').mockImplementationOnce(() => {
    throw new Error('database or disk is full');
  });
  // Calls `startLocalService` directly, as there will be no service to register or sign in to.
  await expect(startLocalService({ dataFile })).rejects.toThrow('full');
  full.mockRestore();
  const { service, client } = await start({ dataFile });
  // The failed start added no tickets of its own, so finding some shows that the second start
  // seeded the same file again.
  expect((await client.calls(TicketService).listTickets({ orgSlug })).total).toBeGreaterThan(0);
  await service.stop();
  rmSync(folder, { recursive: true, force: true });
});

test('messages of an older version get the fields that they lack', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'corvantile-older-'));
  const dataFile = join(folder, 'service.db');
  const { service } = await start({ dataFile });
  running.delete(service);
  // The store locks its file exclusively, so the service has to stop before the test can open the
  // database itself.
  await service.stop();
  const database = new DatabaseSync(dataFile);
  // Taking a field out of the stored JSON imitates a record written before that field existed.
  // When records are read, `fromText` passes objects with a `$typeName` to `withDefaults`, which
  // is to fill the gap.
  database.exec(`update tickets set record = json_remove(record, '$.content')`);
  database.exec(`update loops set record = json_remove(record, '$.usedEnvBundles')`);
  // The missing field is inside a nested message here: defaults must reach `agent` too, not just
  // the pod around it.
  database.exec(`update pods set record = json_remove(record, '$.agent.name')`);
  database.close();

  const { service: later, client } = await start({ dataFile });
  const { items: tickets } = await client.calls(TicketService).listTickets({ orgSlug });
  // The title must still have text while the content is back as an empty string: filling in what
  // is missing must not overwrite what is there.
  expect(tickets[0]).toMatchObject({ title: expect.stringMatching(/./), content: '' });
  const { items: loops } = await client.calls(LoopService).listLoops({ orgSlug });
  expect(loops[0]).toMatchObject({ name: expect.stringMatching(/./), usedEnvBundles: [] });
  const { items: pods } = await client.calls(PodService).listPods({ orgSlug });
  expect(pods[0]?.agent).toMatchObject({ slug: expect.stringMatching(/./), name: '' });
  await later.stop();
  rmSync(folder, { recursive: true, force: true });
});

test('a damaged data file stays as it is, and the message names it', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'corvantile-damaged-'));
  const dataFile = join(folder, 'service.db');
  const content = 'no database'.repeat(100);
  writeFileSync(dataFile, content);
  // SQLite reports that this is not a database, and `unusable` turns that into a message with the
  // file's path.
  await expect(start({ dataFile })).rejects.toThrow(`${dataFile} is damaged`);
  expect(readFileSync(dataFile, 'utf8')).toBe(content);
  rmSync(folder, { recursive: true, force: true });
});

test('it fails on request, as often as requested', async () => {
  const { service, client } = await start();
  // A rule is sent as JSON with its content type, which `controlJson` insists on; DELETE goes
  // without a body.
  const control = (method: string, rule?: object) =>
    fetch(`${service.address}/_control/failures`, {
      method,
      headers: { 'content-type': 'application/json' },
      ...(rule ? { body: JSON.stringify(rule) } : {}),
    });
  const getMe = () => client.calls(UserService).getMe({});

  // With `times: 1` the rule is used up by the first call, so the second one succeeds without a
  // DELETE.
  await control('POST', {
    path: 'UserService/GetMe',
    failure: { kind: 'error', status: 503, code: 'unavailable', message: 'Low tide' },
    times: 1,
  });
  await expect(getMe()).rejects.toThrow('Low tide');
  expect((await getMe()).username).toBe('mira');

  await control('POST', { path: 'GetMe', failure: { kind: 'delay', ms: 300 } });
  const before = performance.now();
  await getMe();
  // 10 ms less than the delay asked for, as timers and clocks may differ slightly.
  expect(performance.now() - before).toBeGreaterThan(290);

  for (const failure of [{ kind: 'drop' }, { kind: 'cut', bytes: 5 }]) {
    // Clears the rule of the step before, first the delay and then the drop, so that the call can
    // fail only through the new one.
    await control('DELETE');
    await control('POST', { path: 'GetMe', failure });
    await expect(getMe()).rejects.toThrow();
  }
  await control('DELETE');
  expect((await getMe()).username).toBe('mira');
  // An unknown kind is refused when the rule is posted, not later when a request would meet it.
  expect((await control('POST', { failure: { kind: 'sink' } })).status).toBe(400);

  // The failures can be cleared even while the service answers no other request.
  await control('POST', { failure: { kind: 'drop' } });
  await expect(getMe()).rejects.toThrow();
  expect((await control('DELETE')).status).toBe(200);
  expect((await getMe()).username).toBe('mira');
});

test('requests that make no sense are refused, each with its own status', async () => {
  const { service } = await start();
  const headers = { 'content-type': 'application/json' };
  // Without a body this sends a GET, with one a POST marked as JSON.
  const statusOf = (path: string, body?: string) =>
    fetch(service.address + path, body === undefined ? {} : { method: 'POST', headers, body }).then(
      (response) => response.status,
    );
  // "%zz" is no valid percent escape, so decoding the path fails; that must be the client's error
  // and not a 500.
  expect(await statusOf('/files/%zz/name')).toBe(400);
  expect(await statusOf('/invite/unknown')).toBe(404);
  expect(await statusOf('/api/v1/runners/login', '{"nodeId":')).toBe(400);
  // `null` is valid JSON but no object, unlike the line above, where the JSON itself breaks off.
  expect(await statusOf('/_control/events', 'null')).toBe(400);
  expect(await statusOf('/_control/runners/nowhere', '{}')).toBe(404);
});

test('pages of other origins can neither steer it nor read it', async () => {
  const { service } = await start();
  const port = new URL(service.address).port;
  const status = await new Promise((resolve, reject) => {
    // The connection goes to this machine, but the Host header names another site, as in a browser
    // when a foreign name has been pointed at 127.0.0.1. The service must therefore check the name
    // too.
    request({ port, host: '127.0.0.1', path: '/mails', headers: { host: 'evil.example' } }, (response) => {
      // Discards the body; an unread response would keep its connection busy.
      response.resume();
      resolve(response.statusCode);
    })
      .on('error', reject)
      .end();
  });
  expect(status).toBe(421);
  // What a page may send elsewhere without asking first is no JSON.
  const plain = await fetch(`${service.address}/_control/failures`, { method: 'POST', body: '{}' });
  // The body is valid JSON, but fetch labels a plain string as text/plain, and `controlJson`
  // refuses it for that.
  expect(plain.status).toBe(400);
  expect(plain.headers.get('access-control-allow-origin')).toBeNull();
  // Browsers send such a form to other origins without asking first, so here the Origin header has
  // to decide.
  const signIn = (origin: string) =>
    fetch(`${service.address}/api/v1/auth/browser-sign-in`, {
      method: 'POST',
      headers: { origin },
      body: new URLSearchParams({ email: service.signIn.email }),
    }).then((response) => response.status);
  expect(await signIn('https://evil.example')).toBe(403);
  // Browsers send the word "null" as the origin of, for example, sandboxed frames. It must not
  // pass for a missing header.
  expect(await signIn('null')).toBe(403);
  expect(await signIn(service.address)).toBe(200);
});

// Only root can act as another user.
test.runIf(process.platform === 'linux' && process.getuid?.() === 0)(
  'other users of the machine get no answer',
  async () => {
    const { service } = await start();
    const ask = `fetch('${service.address}/support').then((answer) => console.log(answer.status))`;
    // A separate process is needed to ask under another user id. It starts in "/", since the other
    // user may not be allowed into the current folder.
    const statusFor = async (uid: number) =>
      (await promisify(execFile)(process.execPath, ['-e', ask], { uid, cwd: '/' })).stdout.trim();
    // The same script gets an answer as root, so the 403 below comes from the user id and not from
    // a broken script.
    expect(await statusFor(0)).toBe('200');
    expect(await statusFor(65_534)).toBe('403');
  },
);

test('ten thousand events arrive in order', async () => {
  const { service, client } = await start();
  // Subscribed before the first event is published, so that none can be missed.
  const events = await client.events(orgSlug);
  for (let number = 0; number < 10_000; number++) {
    // The loop never awaits, and the client runs in this same process, so it can't read anything
    // until the whole burst is published.
    service.backend.events.publishJson(1n, 'test', { number });
  }
  await events.until(() => events.all.length >= 10_000, 'all of them');
  const numbers = events.all.filter(({ type }) => type === 'test').map(({ data }) => data.number);
  // Compares with 0 to 9999 in full, so a lost, doubled or swapped event fails the test.
  expect(numbers).toEqual(Array.from({ length: 10_000 }, (_, index) => index));
});
