/*
 * Runs the window's session service against a fake host that plays the core, and checks what the
 * window's copy holds afterwards. Tests set the host's answer for a channel, call an operation and
 * then read `auth`. Some answers hold expectations themselves: these run while the core is being
 * called, and so pin whether the window changes before or after the core. Time comes from `now`,
 * which stands still unless a test moves it.
 */
import { encodeApplySession, encodeSetCurrentOrg } from '@corvantile/state/session/session-records.ts';
import { beforeEach, expect, it, vi } from 'vitest';
import { DesktopAuthService } from './auth-service.ts';
import { type FakeHost, openFakeHost } from './testing/fake-host.ts';

const USER = { id: 7, email: 'ada@example.com', username: 'ada', name: 'Ada' };
const ACME = { id: 1, name: 'Acme', slug: 'acme', role: 'owner' };

let host: FakeHost;
let now: number;
let auth: DesktopAuthService;
beforeEach(() => {
  host = openFakeHost();
  // Milliseconds, while expiry times are in seconds: this is second 1000, from which the expected
  // values are counted. The service reads the variable through a closure, so assigning it moves
  // the clock.
  now = 1_000_000;
  auth = new DesktopAuthService('', () => now);
});

const signIn = (payload: object) => {
  host.answer('authLogin', () => JSON.stringify(payload));
  return auth.login('ada@example.com', 'secret');
};

it('shows the restored session after a restart', async () => {
  host.answer('authBootstrap', () =>
    JSON.stringify({ kind: 'authenticated', user: USER, current_org: ACME }),
  );
  // The bootstrap answer carries only the user and the organisation; token, expiry and list come
  // over channels of their own.
  host.answer('authGetToken', () => 'token');
  host.answer('authGetExpiresAt', () => 2000);
  host.answer('authGetOrganizationsJson', () => JSON.stringify([ACME]));
  await auth.bootstrap();
  expect(auth.is_authenticated()).toBe(true);
  expect(auth.cache.currentUser).toEqual(USER);
  expect(JSON.parse(auth.get_current_org_json() ?? '')).toEqual(ACME);
  expect(auth.cache.organizations).toEqual([ACME]);

  now = 2_000_000; // The very second in which the token expires.
  expect(auth.is_authenticated()).toBe(false);
});

it('is signed out when the core discarded the stored session', async () => {
  // Valid until second 1060, so only clearing the cache can end this session below.
  await signIn({ token: 'old', expires_in: 60, user: USER });
  host.answer('authBootstrap', () => '{"kind":"anonymous_after_cleanup","reason":"revoked"}');
  expect(JSON.parse(await auth.bootstrap())).toMatchObject({ reason: 'revoked' });
  expect(auth.is_authenticated()).toBe(false);
  expect(auth.get_current_user_json()).toBeNull();
});

it('changes nothing when a sign-in fails', async () => {
  await signIn({ token: 'token', refresh_token: 'refresh', expires_in: 60, user: USER });
  // `login` rejects before it touches the cache, so the earlier session stays whole.
  host.refuse('authLogin', 'wrong password');
  await expect(auth.login('eve@example.com', 'guess')).rejects.toThrow('wrong password');
  expect(auth.cache.currentUser).toEqual(USER);
  expect(auth.is_authenticated()).toBe(true);
});

it('takes an hour when the service names no lifetime, and none when it names 0', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => undefined);
  await signIn({ token: 'token', user: USER });
  expect(auth.expires_at()).toBe(1000 + 3600);
  expect(warn).toHaveBeenCalledOnce();
  // A named 0 is not replaced by the default: the expiry is second 1000, which has already come.
  await signIn({ token: 'token', user: USER, expires_in: 0 });
  expect(auth.is_authenticated()).toBe(false);
  warn.mockRestore();
});

it('hands a session to the core before the window shows it, and keeps the refresh token when none comes', async () => {
  await signIn({ token: 'first', refresh_token: 'refresh', expires_in: 60, user: USER });
  // Still the old token while the core is being told: the cache follows only once that call
  // succeeds.
  host.answer('authApplySessionProto', () => expect(auth.cache.token).toBe('first'));
  await auth.apply_session(encodeApplySession('second', { ...USER, name: 'Ada L.' }));
  expect(auth.cache).toMatchObject({ token: 'second', refreshToken: 'refresh', expiresAt: 1000 + 3600 });
  expect(auth.cache.currentUser?.name).toBe('Ada L.');

  host.refuse('authApplySessionProto', 'disk full');
  await expect(auth.apply_session(encodeApplySession('third', USER))).rejects.toThrow('disk full');
  expect(auth.cache.token).toBe('second');
});

it('is in the chosen organisation before the core is, and in none when none is given', async () => {
  host.answer('authSetCurrentOrgProto', () => expect(auth.cache.currentOrganization?.slug).toBe('acme'));
  await auth.set_current_org(encodeSetCurrentOrg(ACME));
  // Replaces the answer above, whose expectation of "acme" would not hold for the next request.
  host.answer('authSetCurrentOrgProto', () => {});
  await auth.set_current_org(encodeSetCurrentOrg(null));
  expect(auth.get_current_org_json()).toBeNull();
});

it('has no token after a renewal that brought none', async () => {
  await signIn({ token: 'token', expires_in: 60, user: USER });
  // The renewed lifetime still runs, so it is the missing token that ends the session.
  host.answer('authRefreshToken', () => '{"expires_in":60}');
  await auth.refresh_token();
  expect(auth.is_authenticated()).toBe(false);
});
