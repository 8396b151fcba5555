/*
 * Runs the core against a service on this machine whose answers each test can replace, and checks
 * sessions, relays, bridges, events and caches from the outside. Every test gets a new folder,
 * service and core, and nobody is signed in until `signIn` has run. The event tests add a setup of
 * their own that signs in and waits for one open connection, so their lists of states begin with
 * that connection. As retries are put off for a long time, a test brings a lost connection back
 * itself, by a nudge, by connecting or by a call that succeeds.
 */
import * as fs from 'node:fs/promises';
import * as os from 'node:os';
import * as path from 'node:path';
import { create, toBinary } from '@bufbuild/protobuf';
import {
  LoginRequestSchema,
  LoginResponseSchema,
  RefreshTokenRequestSchema,
  RefreshTokenResponseSchema,
} from '@corvantile/schema/auth';
import { ListMyOrgsRequestSchema, ListMyOrgsResponseSchema } from '@corvantile/schema/org';
import {
  GetPodConnectionRequestSchema,
  ListPodsResponseSchema,
  PodConnectionInfoSchema,
} from '@corvantile/schema/pod';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { AppState } from './app-state.ts';
import { CONNECT_BRIDGES } from './connect-bridges.ts';
import { LoopbackService } from './testing/loopback-service.ts';

/** A lost connection comes back only when something asks for it. */
vi.mock(import('@corvantile/state/service-error/retry-delay.ts'), () => ({ retryDelay: () => 60_000 }));

let service: LoopbackService;
let folder: string;
let core: AppState;

beforeEach(async () => {
  folder = await fs.mkdtemp(path.join(os.tmpdir(), 'core-'));
  service = await LoopbackService.start();
  service.answer('Login', LoginRequestSchema, LoginResponseSchema, ({ email }) => ({
    token: 'first',
    refreshToken: 'r',
    expiresIn: 3600n,
    user: { id: BigInt(email.length), email },
  }));
  // The other token tells a renewed session from one that has just signed in, which has `first`.
  service.answer('RefreshToken', RefreshTokenRequestSchema, RefreshTokenResponseSchema, () => ({
    token: 'second',
    expiresIn: 3600n,
  }));
  service.answer('ListMyOrgs', ListMyOrgsRequestSchema, ListMyOrgsResponseSchema, () => ({
    items: [
      { id: 1n, slug: 'acme' },
      { id: 2n, slug: 'beta' },
    ],
  }));
  core = new AppState(service.url, folder);
});
// The core goes first, while the service still runs and the folder it stores the session in still
// exists.
afterEach(async () => {
  await core.dispose();
  await service.stop();
  await fs.rm(folder, { recursive: true });
});

/**
 * Fetches the organisations as well, because events belong to one of them: after this, the service
 * sees clients of `acme`, the first in the list.
 */
async function signIn(email = 'ada@acme.example'): Promise<void> {
  await core.authLogin(email, 'pw');
  await core.authFetchOrganizations();
}

it("leaves this machine's relay for the cloud's when it doesn't answer, not when it wants a new token", async () => {
  await signIn();
  // Normally nothing listens on port 1, so a connection to this relay fails without any answer.
  let localRelayUrl = 'http://127.0.0.1:1/local';
  service.answer('GetPodConnection', GetPodConnectionRequestSchema, PodConnectionInfoSchema, () => ({
    relayUrl: `${service.url}/cloud`,
    token: 'cloud',
    localRelayUrl,
    localToken: 'local',
  }));
  // Refuses just the outdated token. The tokens handed out by `GetPodConnection` are accepted for
  // either relay.
  service.refuse = (url) => (url.searchParams.get('token') === 'old' ? 401 : undefined);
  const reached: string[] = [];
  service.onRelay = (_socket, url) => reached.push(`${url.pathname} ${url.searchParams.get('token')}`);
  const nothing = () => {};
  const open = (podKey: string) =>
    core.relaySubscribe(podKey, 'a', localRelayUrl, 'old', nothing, nothing, nothing, nothing, 'l');
  // The local relay can't be reached, so the pod's connection must turn up at the cloud's path
  // with the cloud's token.
  await open('silent');
  await expect.poll(() => reached).toEqual(['/cloud/browser/relay cloud']);
  // From here on the local relay is the running service. It answers the old token with 401, and
  // the core must come back to the same relay with the new one.
  localRelayUrl = `${service.url}/local`;
  await open('refusing');
  // The first entry belongs to the pod `silent`. A wrong change to the cloud would show here as a
  // second `/cloud` entry.
  await expect.poll(() => reached.slice(1)).toEqual(['/local/browser/relay local']);
});

it('has a bridge only to methods that the schema knows', async () => {
  for (const { name, service: typeName, method } of CONNECT_BRIDGES) {
    // `proto.user.v1.UserService`, for example, gives the family `user` and the service
    // `UserService`, to be looked up in `user/v1/user_pb.js`.
    const [, family, , serviceName] = typeName.split('.');
    const schema = await import(`../../schema/gen/${family}/v1/${family}_pb.js`);
    // A service the schema lacks leaves this undefined, which fails the expectation below under
    // the bridge's name.
    const known = schema[serviceName!]?.methods.map((known: { name: string }) => known.name);
    expect(known, name).toContain(method);
  }
});

it('calls the service in the name of the session, with bytes or lists of byte values', async () => {
  await signIn();
  // Sends the request back as the reply, so one comparison shows that the bytes arrive unchanged
  // in both directions.
  service.methods.set('SearchUsers', ({ body }) => body);
  expect([...(await core.userSearchUsersConnect([10, 1, 97]))]).toEqual([10, 1, 97]);
  expect(service.calls.at(-1)).toMatchObject({
    path: '/proto.user.v1.UserService/SearchUsers',
    token: 'first',
  });
});

describe('events', () => {
  const states: string[] = [];
  const texts: string[] = [];

  beforeEach(async () => {
    // The callbacks and all tests of this group share the two lists, so they are emptied in place
    // before each test.
    states.length = 0;
    texts.length = 0;
    // Listening starts before connecting, so that the first `connecting` is recorded too.
    core.eventsOnConnectionStateChange((_error, state) => states.push(state));
    core.eventsSubscribeAll((_error, text) => void texts.push(text));
    await signIn();
    core.eventsConnect();
    await expect.poll(() => service.eventClients.length).toBe(1);
  });

  it('reach the callback after the caches took them in, and malformed ones are dropped', async () => {
    const pods = create(ListPodsResponseSchema, { items: [{ id: 1n, podKey: 'p1', status: 'running' }] });
    core.appPodApplyFetchedPods(toBinary(ListPodsResponseSchema, pods));
    const seen: string[] = [];
    // Reads the cache at the moment the event is delivered. Seeing `paused` there shows that the
    // cache was changed before the callback ran.
    core.eventsSubscribeAll(() => void seen.push(JSON.parse(core.appGetPodJson('p1') ?? '{}').status));
    // Empty and cut-off text, JSON that is no object, a type that is no string and half a
    // surrogate pair: none of these seven may reach a callback.
    for (const broken of ['', '{"type":', '[]', 'null', '{"type":7}', '\ud800', '"pod:status_changed"'])
      service.publish(broken);
    service.publish({ type: 'pod:status_changed', data: { pod_key: 7 } });
    service.publish({ type: 'pod:status_changed' });
    service.publish({ type: 'pod:status_changed', data: { pod_key: 'p1', status: 'paused', newer: [1] } });
    // The two events with a proper type but unusable data are still passed on, and with the good
    // one that makes three. The unknown field `newer` does no harm.
    await expect.poll(() => texts.length).toBe(3);
    expect(seen.at(-1)).toBe('paused');
    expect(JSON.parse(texts[2]!)).toMatchObject({ type: 'pod:status_changed', data: { status: 'paused' } });
  });

  it('leave no gap in a conversation that no window had open while the connection was lost', async () => {
    const message = (id: number) => ({ type: 'channel:message', data: { channel_id: 3, message: { id } } });
    const known = () =>
      (JSON.parse(core.appChannelMessagesJson(3)).messages as { id: number }[]).map(({ id }) => id);
    service.publish(message(1));
    await expect.poll(known).toEqual([1]);
    service.cutAll();
    await expect.poll(() => states.at(-1)).toBe('reconnecting');
    core.eventsNudge();
    await expect.poll(() => states.at(-1)).toBe('connected');
    // Messages 2 to 4 may have been sent while the connection was down. The cache must therefore
    // hold only 5 afterwards, as 1 and 5 side by side would hide the gap.
    service.publish(message(5));
    await expect.poll(known).toEqual([5]);
  });

  it('come again after a lost connection, at once when nudged', async () => {
    service.cutAll();
    await expect.poll(() => states.at(-1)).toBe('reconnecting');
    core.eventsNudge();
    // The way back leads from `reconnecting` straight to `connected`; `connecting` belongs to the
    // first attempt.
    await expect.poll(() => states).toEqual(['connecting', 'connected', 'reconnecting', 'connected']);
    service.publish({ type: 'ticket:updated', data: {} });
    await expect.poll(() => texts.length).toBe(1);
  });

  it('come again at once when a window connects, and terminals with them', async () => {
    service.answer('GetPodConnection', GetPodConnectionRequestSchema, PodConnectionInfoSchema, () => ({
      relayUrl: service.url,
      token: 't',
    }));
    const nothing = () => {};
    await core.relaySubscribe('p1', 'a', service.url, 't', nothing, nothing, nothing, nothing, 'l');
    const relays: string[] = [];
    service.onRelay = (_socket, { pathname }) => relays.push(pathname);
    await expect.poll(() => relays.length).toBe(1);
    service.cutAll();
    await expect.poll(() => states.at(-1)).toBe('reconnecting');
    core.eventsConnect();
    // Two relay connections in total: the one before the cut and the one that returned with the
    // events.
    await expect.poll(() => [states.at(-1), relays.length]).toEqual(['connected', 2]);
  });

  it('follow the current organisation, and end with the session', async () => {
    await core.authSwitchOrg('beta');
    await expect.poll(() => service.eventClients.map((client) => client.org)).toEqual(['beta']);
    await core.authClearSession();
    await expect.poll(() => service.eventClients.length).toBe(0);
    expect(core.eventsGetConnectionState()).toBe('disconnected');
    // Nobody calls `eventsConnect` again. The earlier wish to be connected outlasts the end of the
    // session and applies to the next user.
    await signIn('grace@acme.example');
    await expect.poll(() => service.eventClients.map((client) => client.org)).toEqual(['acme']);
  });

  it('come again for a user who was removed from the organisation and has been added again', async () => {
    service.eventClients[0]!.socket.close(4403);
    // This close ends in `disconnected` instead of `reconnecting`, yet a nudge must still be able
    // to open a new connection.
    await expect.poll(() => states.at(-1)).toBe('disconnected');
    core.eventsNudge();
    await expect.poll(() => states.at(-1)).toBe('connected');
  });

  it('renew a session that the service no longer takes', async () => {
    // Only the renewed token is accepted now, so the connection can't return with the one from
    // signing in.
    service.refuse = (_url, token) => (token === 'second' ? undefined : 401);
    service.cutAll();
    await expect.poll(() => states.at(-1)).toBe('reconnecting');
    core.eventsNudge();
    await expect.poll(() => service.eventClients[0]?.token).toBe('second');
  });

  it('reconnect once calls succeed that failed because the session could not be renewed', async () => {
    const renew = service.methods.get('RefreshToken')!;
    service.methods.set('RefreshToken', () => ({ status: 503, body: 'Low tide' }));
    // The first token gets a 401, which makes the core renew the session. As that fails with 503,
    // the caller sees a network error with the service's text.
    service.methods.set('SearchUsers', ({ token, body }) => (token === 'second' ? body : { status: 401 }));
    await expect(core.userSearchUsersConnect([1])).rejects.toThrow(/"kind":"network".*Low tide/);
    expect(states).toEqual(['connecting', 'connected']);
    service.methods.set('RefreshToken', renew);
    expect([...(await core.userSearchUsersConnect([1]))]).toEqual([1]);
    // The second call renews the session and succeeds, and this alone brings the events back,
    // without a nudge.
    await expect.poll(() => states).toEqual(['connecting', 'connected', 'connecting', 'connected']);
  });
});

it('stores the session as soon as the disk takes its key', async () => {
  await fs.rm(folder, { recursive: true });
  // A file in the place of the folder makes every write into it fail. Signing in has to succeed
  // all the same.
  await fs.writeFile(folder, 'no folder');
  await core.authLogin('ada@acme.example', 'pw');
  await fs.rm(folder);
  await core.authFetchOrganizations();
  // A second core on the same folder knows only what the first one has written there, so it proves
  // that the session was stored.
  const restarted = new AppState(service.url, folder);
  expect(JSON.parse(await restarted.authBootstrap())).toMatchObject({ kind: 'authenticated' });
  await restarted.dispose();
});

it('drops its caches when another user signs in or another organisation becomes current', async () => {
  await signIn();
  const pods = toBinary(
    ListPodsResponseSchema,
    create(ListPodsResponseSchema, { items: [{ podKey: 'p1' }] }),
  );
  // The pods are put in again before each change, so each of the two has to empty the cache by
  // itself.
  for (const change of [() => signIn('another.user@acme.example'), () => core.authSwitchOrg('beta')]) {
    core.appPodApplyFetchedPods(pods);
    await change();
    expect(core.appPodsJson()).toBe('[]');
  }
});
