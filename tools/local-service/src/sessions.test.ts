// Signing in and staying signed in, through the service's real surface.
import { AuthService } from '@corvantile/schema/auth';
import { UserService } from '@corvantile/schema/user';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type LocalService, startLocalService } from './local-service.ts';
import { anonymousCalls, TestClient } from './testing/test-client.ts';

/**
 * Runs one local service for the whole file and talks to it over HTTP, both with typed clients and
 * with plain requests. The tests share its store and mailbox: accounts registered and passwords
 * changed in one test remain for those after it. Where time or mail is involved, they reach into
 * service.backend to expire tokens at once or to read the newest message.
 */
let service: LocalService;
beforeAll(async () => {
  service = await startLocalService();
});
afterAll(() => service.stop());

/**
 * A function, because the address is not known until beforeAll has started the service.
 */
const auth = () => anonymousCalls(service.address, AuthService);

/** Status, code and message of a refusal, as the application's host reads them. */
async function refusal(path: string, body: object, token?: string) {
  const response = await fetch(`${service.address}/${path}`, {
    method: 'POST',
    headers: { 'content-type': 'application/json', ...(token ? { authorization: `Bearer ${token}` } : {}) },
    body: JSON.stringify(body),
  });
  return { status: response.status, ...((await response.json()) as { code: string; message: string }) };
}

test('a wrong password and an unknown address get the same answer', async () => {
  const path = 'proto.auth.v1.AuthService/Login';
  const wrong = await refusal(path, { email: service.signIn.email, password: 'wrong' });
  expect(wrong).toEqual({ status: 401, code: 'unauthenticated', message: 'Invalid email or password' });
  // Comparing with the whole first refusal covers status, code and message together, so a
  // difference in any of them would fail here.
  expect(await refusal(path, { email: 'nobody@harbor.example', password: 'wrong' })).toEqual(wrong);
});

test('an access token ends; the refresh token brings a new one, and survives a lost reply', async () => {
  const client = await TestClient.signIn(service);
  service.backend.sessions.expireAccessTokens();
  await expect(client.calls(UserService).getMe({})).rejects.toThrow('Authentication required');

  // Both renewals send the same old refresh token. The second must succeed because nothing from
  // the first reply has been used yet.
  await auth().refreshToken({ refreshToken: client.refreshToken }); // this reply gets lost
  const second = await auth().refreshToken({ refreshToken: client.refreshToken });
  client.token = second.token;
  expect((await client.calls(UserService).getMe({})).email).toBe(service.signIn.email);
  // Now that the new pair was used, the old one is void.
  await expect(auth().refreshToken({ refreshToken: client.refreshToken })).rejects.toThrow('sign in again');
});

test('calls that are under way while the session is renewed still count', async () => {
  const client = await TestClient.signIn(service);
  const renewed = await auth().refreshToken({ refreshToken: client.refreshToken });
  // The client still holds the access token from before the renewal, and it must go on working.
  expect((await client.calls(UserService).getMe({})).email).toBe(service.signIn.email);
  const { token: oldToken } = client;
  client.token = renewed.token;
  // Logging out with the new pair must also end the old access token, which shows that both belong
  // to one session.
  await client.calls(AuthService).logout({ refreshToken: renewed.refreshToken });
  client.token = oldToken;
  await expect(client.calls(UserService).getMe({})).rejects.toThrow('Authentication required');
});

test('signing out ends the session even with an expired access token', async () => {
  const client = await TestClient.signIn(service);
  service.backend.sessions.expireAccessTokens();
  // The access token is already void here, so the session has to be found by the refresh token.
  await client.calls(AuthService).logout({ refreshToken: client.refreshToken });
  await expect(auth().refreshToken({ refreshToken: client.refreshToken })).rejects.toThrow('sign in again');
});

test('registration signs in at once, and the mail verifies the address once', async () => {
  const account = { email: 'New@Pier.example', username: 'newcomer', password: 'long enough', name: '' };
  const session = await auth().register(account);
  // The address comes back in lower case, and the username stands in for the name that was left
  // blank.
  expect(session.user).toMatchObject({ email: 'new@pier.example', name: 'newcomer', isEmailVerified: false });
  await expect(auth().register(account)).rejects.toThrow('already has an account');

  // The token is cut from the link in the newest mail, so nothing else may send mail between the
  // registration and this line.
  const token = service.backend.mails.newestFirst()[0]!.route.split('token=')[1]!;
  expect((await auth().verifyEmail({ token })).user?.isEmailVerified).toBe(true);
  await expect(auth().verifyEmail({ token })).rejects.toThrow('invalid or has expired');
});

test('a new password ends all other sessions', async () => {
  const email = 'tomas@harbor.example';
  const before = await TestClient.signIn(service, email);
  await auth().forgotPassword({ email });
  const token = service.backend.mails.newestFirst()[0]!.route.split('token=')[1]!;
  // The refused attempt must not use up the token, since the next line needs the same one.
  await expect(auth().resetPassword({ token, newPassword: 'short' })).rejects.toThrow('at least 8');
  await auth().resetPassword({ token, newPassword: 'quite another one' });
  // This client signed in before the reset and did nothing since, so its refusal comes from the
  // reset alone.
  await expect(before.calls(UserService).getMe({})).rejects.toThrow('Authentication required');
  expect((await auth().login({ email, password: 'quite another one' })).token).not.toBe('');
});

test('a sign-in in the browser returns to the application alone', async () => {
  const start = (redirect: string) =>
    fetch(`${service.address}/api/v1/auth/browser-sign-in`, {
      method: 'POST',
      body: new URLSearchParams({ provider: 'github', email: 'mira@harbor.example', redirect }),
    }).then((response) => response.text());

  const link = /href="(corvantile:[^"]+)"/.exec(await start('corvantile://oauth/callback'))![1]!;
  // In the page's HTML the ampersands are escaped. Left as they are, the # of the first one would
  // start the fragment, and the parameters after it would be lost.
  const query = new URL(link.replaceAll('&#38;', '&')).searchParams;
  const client = await TestClient.signIn(service);
  // The client's own token is replaced by the one from the link, so the username below proves whom
  // the browser signed in.
  client.token = query.get('token')!;
  expect((await client.calls(UserService).getMe({})).username).toBe('mira');
  expect(query.get('refresh_token')).toBeTruthy();

  // A redirect to a web address must not turn up anywhere in the page, not even as text.
  expect(await start('https://elsewhere.example/')).not.toContain('elsewhere.example');
});
