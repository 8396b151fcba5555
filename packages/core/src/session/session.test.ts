/*
 * Runs Session with SessionVault and sessionKey against a loopback service and a temporary folder,
 * so that signing in, renewing and storing are tested together. A restart is played by a second
 * Session over the same folder: only what was stored passes from one to the other. Sign-ins and
 * renewals number their tokens with one counter, so `access-1` comes from the first sign-in and
 * `access-2` from whichever grant is next. Tests steer the service by replacing its methods.
 */
import * as fs from 'node:fs/promises';
import * as os from 'node:os';
import * as path from 'node:path';
import {
  LoginRequestSchema,
  LoginResponseSchema,
  LogoutRequestSchema,
  LogoutResponseSchema,
  RefreshTokenRequestSchema,
  RefreshTokenResponseSchema,
} from '@corvantile/schema/auth';
import { ListMyOrgsRequestSchema, ListMyOrgsResponseSchema } from '@corvantile/schema/org';
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { callConnect } from '../connect-transport.ts';
import { clearDrafts } from '../durable-file.ts';
import { LoopbackService } from '../testing/loopback-service.ts';
import { Session } from './session.ts';
import { sessionKey } from './session-key.ts';
import { SessionVault } from './session-vault.ts';
import type { KeyStore } from './system-key-store.ts';

let service: LoopbackService;
let folder: string;
/**
 * Seconds that the token of a sign-in lasts. It is read when Login is answered, so a test sets it
 * before signing in; renewals give 3600 whatever it is.
 */
let lifetime: number;
/**
 * Counts the `ended` callbacks of all sessions in a test together.
 */
let ended: number;
const sessions: Session[] = [];
/**
 * Both calls reject, so sessionKey falls back to its file in the test's folder, where later starts
 * find the same key.
 */
const noStore: KeyStore = {
  name: 'keyring',
  read: () => Promise.reject(new Error('not there')),
  write: () => Promise.reject(new Error('not there')),
};

beforeEach(async () => {
  folder = await fs.mkdtemp(path.join(os.tmpdir(), 'core-session-'));
  service = await LoopbackService.start();
  lifetime = 3600;
  ended = 0;
  let given = 0;
  // The token is evaluated first, and its increment gives the refresh token the same number.
  service.answer('Login', LoginRequestSchema, LoginResponseSchema, ({ email }) => ({
    token: `access-${++given}`,
    refreshToken: `refresh-${given}`,
    expiresIn: BigInt(lifetime),
    user: { id: 7n, email, username: 'ada' },
  }));
  service.answer('RefreshToken', RefreshTokenRequestSchema, RefreshTokenResponseSchema, () => ({
    token: `access-${++given}`,
    refreshToken: `refresh-${given}`,
    expiresIn: 3600n,
  }));
  service.answer('Logout', LogoutRequestSchema, LogoutResponseSchema, () => ({}));
  service.answer('ListMyOrgs', ListMyOrgsRequestSchema, ListMyOrgsResponseSchema, () => ({
    items: [
      { id: 1n, slug: 'acme', name: 'Acme' },
      { id: 2n, slug: 'beta', name: 'Beta' },
    ],
  }));
});
afterEach(async () => {
  // Sessions go first, while the service and the folder they use are still there. The splice
  // empties the list for the next test.
  for (const session of sessions.splice(0)) await session.dispose();
  await service.stop();
  await fs.rm(folder, { recursive: true });
});

/** What a start of the application makes. */
function started(apiUrl = service.url): Session {
  // The vault gets a function, so the key is looked up anew at each load and save, as after a real
  // start.
  const session = new Session(apiUrl, new SessionVault(folder, apiUrl, () => sessionKey(folder, noStore)), {
    changed: () => {},
    ended: () => void ended++,
    recovered: () => {},
  });
  sessions.push(session);
  return session;
}

async function signedIn(): Promise<Session> {
  const session = started();
  await session.signIn('ada@acme.example', 'pw');
  await session.fetchOrganizations();
  return session;
}

describe('a restart', () => {
  it('finds user, organisation and token again, for the same service only', async () => {
    const before = await signedIn();
    await before.setCurrentOrg(before.organizations[1]!);

    const after = started();
    expect(await after.restore()).toEqual({ kind: 'authenticated' });
    // Still `access-1`: the token has most of its hour left, so restoring it took no renewal.
    expect([after.token, after.user?.username, after.currentOrg?.slug]).toEqual(['access-1', 'ada', 'beta']);
    expect(after.isSignedIn).toBe(true);

    const withSlash = started(`${service.url}/`);
    expect(await withSlash.restore()).toEqual({ kind: 'authenticated' });

    // Another address gives another file name, and there is no file under it.
    const elsewhere = started('http://127.0.0.1:1');
    expect(await elsewhere.restore()).toEqual({ kind: 'anonymous' });
    expect(elsewhere.token).toBe('');
  });

  it('renews an expired session before it is used', async () => {
    lifetime = 1;
    // Disposed of because a session renews by itself, and a renewed token in the file would spoil
    // the test. The wait of 1.1 seconds then outlasts the token's one second.
    await (await signedIn()).dispose();
    await new Promise((resolve) => setTimeout(resolve, 1100));
    const after = started();
    await after.restore();
    expect(after.token).toBe('access-2');
  });

  it('keeps an expired session while the service is away, and clears one that the service has ended', async () => {
    lifetime = 1;
    await (await signedIn()).dispose();
    await new Promise((resolve) => setTimeout(resolve, 1100));
    // A 503 doesn't tell whether the session is still good, so it is kept. The 401 further down
    // does, and the file goes with it: the start after that finds nothing.
    service.methods.set('RefreshToken', () => ({ status: 503 }));
    const offline = started();
    expect(await offline.restore()).toEqual({ kind: 'authenticated' });
    expect(offline.isSignedIn).toBe(true);

    service.methods.set('RefreshToken', () => ({ status: 401, body: '{"code":"unauthenticated"}' }));
    const ended = started();
    expect(await ended.restore()).toEqual({ kind: 'anonymous_after_cleanup', reason: 'ended' });
    expect(await started().restore()).toEqual({ kind: 'anonymous' });
  });

  it('deletes a damaged file and reports that once', async () => {
    await signedIn();
    const file = path.join(folder, 'sessions', (await fs.readdir(path.join(folder, 'sessions')))[0]!);
    const sealed = await fs.readFile(file);
    // The head of 40 bytes stays whole, so the file passes the checks of length and format and
    // fails only at the seal.
    await fs.writeFile(file, sealed.subarray(0, sealed.length - 9));
    const after = started();
    expect(await after.restore()).toEqual({ kind: 'anonymous_after_cleanup', reason: 'damaged' });
    expect(await after.restore()).toEqual({ kind: 'anonymous' });
  });
});

it('rests encrypted, readable for the user alone', async () => {
  await signedIn();
  // Takes in the key's file too, since without a system store it lies in the same folder.
  for (const name of await fs.readdir(folder, { recursive: true })) {
    const file = path.join(folder, name);
    const stat = await fs.stat(file);
    if (stat.isDirectory()) continue;
    // On Windows the user's folder has the permissions.
    if (process.platform !== 'win32') expect(stat.mode & 0o077, name).toBe(0);
    // In latin1 each byte becomes one character, so readable text would be found even between
    // binary bytes.
    expect((await fs.readFile(file)).toString('latin1'), name).not.toMatch(/access-|refresh-|ada/);
  }
});

it('renews once for callers that overlap', async () => {
  const session = await signedIn();
  // All three are called before the first can have an answer, so the later ones have to join the
  // renewal that is under way.
  const grants = await Promise.all([session.renew(), session.renew(), session.renew()]);
  expect(new Set(grants.map((grant) => grant.token))).toEqual(new Set(['access-2']));
  expect(service.callsOf('RefreshToken')).toHaveLength(1);
  // The renewal itself carries no access token.
  expect(service.callsOf('RefreshToken')[0]?.token).toBe('');
});

it('leaves nothing behind that a killed process had half written', async () => {
  await signedIn();
  const before = await fs.readdir(folder, { recursive: true });
  // Stands for a draft that was never renamed to its final name. The comparison with `before` also
  // shows that the stored session and the key's file survive the clearing.
  await fs.writeFile(path.join(folder, 'sessions', 'a.session.0123456789ab.new'), 'half');
  clearDrafts(folder);
  expect(await fs.readdir(folder, { recursive: true })).toEqual(before);
});

it('uses renewed tokens only once they are stored', async () => {
  const session = await signedIn();
  const renewal = session.renew();
  // Gives the event loop a turn between looks, and goes on as soon as the new token shows. If it
  // showed before it was stored, the next start would still read `access-1`.
  while (session.token === 'access-1') await new Promise(setImmediate);
  // The state that a process killed at this moment leaves behind.
  const after = started();
  await after.restore();
  expect(after.token).toBe('access-2');
  // Awaited so that the renewal is over before the folder is removed.
  await renewal;
});

it('renews by itself before the token ends', async () => {
  lifetime = 2;
  // No call is made after this, so the renewal has to come from the session itself.
  const session = await signedIn();
  await expect.poll(() => session.token).toBe('access-2');
});

it('sends calls once more with a new token when theirs has ended, however many they are', async () => {
  const session = await signedIn();
  const old = session.token;
  // Refuses the first token alone and otherwise sends the body back, so each answer shows which
  // call got through.
  service.methods.set('Create', ({ token, body }) => (token === old ? { status: 401 } : body));
  const target = {
    apiUrl: service.url,
    token: old,
    // Asked with the refused token, so the session can tell whether it has a newer one by now.
    renewed: (token: string) => session.replacementOf(token),
  };
  const create = (value: number) => callConnect(target, 's', 'Create', Uint8Array.of(value));
  expect([...Buffer.concat(await Promise.all([create(1), create(2)]))]).toEqual([1, 2]);
  // Sent before the renewal, refused after it.
  expect([...(await create(3))]).toEqual([3]);
  // One renewal serves three refused calls: the first two share it, and the third gets the
  // `access-2` that the session already has.
  expect(service.callsOf('RefreshToken')).toHaveLength(1);
  expect(ended).toBe(0);

  // A call of the former session must not use the token of the next user.
  await session.signIn('bob@acme.example', 'pw');
  // The session holds `access-3` now. The call is refused with `access-1` and gets no replacement,
  // so the 401 reaches the caller.
  await expect(create(4)).rejects.toThrow('401');
});

it('notices at the first refused call that the service has ended it, and reports that', async () => {
  const session = await signedIn();
  service.methods.set('RefreshToken', () => ({ status: 401 }));
  // Nothing can replace the token, and the refused renewal ends the session: one callback, and an
  // empty token.
  expect(await session.replacementOf(session.token)).toBeUndefined();
  expect([ended, session.token]).toEqual([1, '']);
});

describe('signing out', () => {
  it('revokes at the service, then clears', async () => {
    const session = await signedIn();
    await session.signOut();
    // The call still had its token, which shows that the session was cleared only afterwards.
    expect(service.callsOf('Logout')[0]?.token).toBe('access-1');
    expect(session.token).toBe('');
    expect(await started().restore()).toEqual({ kind: 'anonymous' });
  });

  it('clears although the service does not answer, and a late renewal brings nothing back', async () => {
    const session = await signedIn();
    service.methods.set('Logout', () => new Promise(() => {}));
    let finish = (_: { status: number }) => {};
    // Holds the renewal open until the test calls `finish`, which it does after the session was
    // cleared.
    service.methods.set('RefreshToken', () => new Promise((resolve) => (finish = resolve)));
    // The catch is attached at once, so that a rejection during the wait for clear counts as
    // handled, and the error can be looked at later.
    const renewal = session.renew().catch((error: Error) => error);
    await session.clear();
    finish({ status: 200 });
    expect(await renewal).toBeInstanceOf(Error);
    expect(session.token).toBe('');
    expect(await started().restore()).toEqual({ kind: 'anonymous' });
  });
});

it('is not made up from what windows write after a sign-out, nor ended by one that comes late', async () => {
  const session = await signedIn();
  let answer = (_: Uint8Array) => {};
  service.methods.set('Logout', () => new Promise((resolve) => (answer = resolve)));
  const late = session.signOut();
  // Until the service has the call, `answer` is still the empty function, and calling it would not
  // finish the sign-out.
  await expect.poll(() => service.callsOf('Logout').length).toBe(1);
  await session.clear();
  // Organisations alone make no session: the restore that follows must find nothing stored.
  await session.setOrganizations([{ id: 1, name: 'Acme', slug: 'acme' }]);
  expect(await session.restore()).toEqual({ kind: 'anonymous' });
  await session.signIn('grace@acme.example', 'pw');
  // The first user's sign-out is answered while the next one is signed in. Here `access-2` comes
  // from the second sign-in, and it has to stay.
  answer(new Uint8Array());
  await late;
  expect(session.token).toBe('access-2');
});

it('goes on without a place to store the session, and loses nothing that was stored', async () => {
  const session = await signedIn();
  const [file] = await fs.readdir(path.join(folder, 'sessions'));
  const stored = await fs.readFile(path.join(folder, 'sessions', file!));
  // As on a full disk, no new file can be made.
  await fs.rename(path.join(folder, 'sessions'), path.join(folder, 'away'));
  // A plain file where the folder should be makes every write below it fail.
  await fs.writeFile(path.join(folder, 'sessions'), '');
  // Must not reject: the choice holds in memory, while the file that was moved away keeps its
  // bytes.
  await session.setCurrentOrg(session.organizations[1]!);
  expect(session.currentOrg?.slug).toBe('beta');
  expect(await fs.readFile(path.join(folder, 'away', file!))).toEqual(stored);
  await fs.rm(path.join(folder, 'sessions'));
  await fs.rename(path.join(folder, 'away'), path.join(folder, 'sessions'));
});

describe('the key', () => {
  function workingStore(): KeyStore & { held?: Buffer } {
    return {
      name: 'keyring',
      // Gives undefined until something was written, as a store without a key does. It reads
      // `this`, so it has to be called on the store.
      async read() {
        return this.held;
      },
      async write(key) {
        this.held = key;
      },
    };
  }

  it('moves from its file into the system store once there is one', async () => {
    const fromFile = await sessionKey(folder, noStore);
    const store = workingStore();
    // The store is empty, so the file's key is taken over. A new one would leave sessions that
    // were sealed with the old key locked.
    expect(await sessionKey(folder, store)).toEqual(fromFile);
    expect(store.held).toEqual(fromFile);
    // The key's file was the only one here, and it is deleted once the store has given the key
    // back.
    expect(await fs.readdir(folder)).toEqual([]);
  });

  it('that is not at hand leaves the stored session alone', async () => {
    const store = workingStore();
    // Vaults made here share folder and address, and so the file; they differ only in where the
    // key comes from.
    const vault = (keys: KeyStore) => new SessionVault(folder, service.url, () => sessionKey(folder, keys));
    const session = {
      token: 't',
      refreshToken: 'r',
      expiresAt: 1,
      user: null,
      organizations: [],
      currentOrg: null,
    };
    await vault(store).save(session);
    // Without the store a new key is made in a file. Its mark differs from the one in the
    // session's file, which gives `locked` and not `damaged`.
    expect(await vault(noStore).load()).toEqual({ kind: 'locked' });
    // The store's key comes before the one that the last step left in a file, so the session opens
    // again.
    expect(await vault(store).load()).toEqual({ kind: 'session', session });
  });
});
