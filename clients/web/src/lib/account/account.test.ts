// @vitest-environment jsdom
import { AuthService } from '@corvantile/schema/auth';
import { InvitationService } from '@corvantile/schema/invitation';
import { expect, it } from 'vitest';
import { openScriptedWindow } from '@/lib/session/testing/scripted-host.ts';
import { authApi } from './auth-api.ts';
import { invitationApi } from './invitation-api.ts';
import { getSSOAuthURL } from './sso-api.ts';

it('derives a new user’s name from the e-mail address when none was chosen', async () => {
  const host = await openScriptedWindow();
  host.answer(AuthService.method.register, { message: 'Check your mail' });
  const session = await authApi.register({ email: 'ada@example.com', password: 'x' });
  await authApi.register({ email: 'ada@example.com', username: 'lovelace', password: 'x' });
  // The requests come in the order in which they were sent: the first had no username and got the
  // part before the at-sign, the second kept its own.
  const sent = host.requests(AuthService.method.register).map(({ username }) => username);
  expect(sent).toEqual(['ada', 'lovelace']);
  // The scripted reply holds only a message, so the session gets the placeholder user with id 0
  // instead of an undefined one.
  expect(session).toMatchObject({ user: { id: 0, email: '', username: '' }, message: 'Check your mail' });
});

it('gives the organisation of an accepted invitation in the form that the session stores', async () => {
  const host = await openScriptedWindow();
  // Ids are 64-bit in messages, hence the bigint `3n`; the record expected below holds the number
  // 3.
  const organization = { id: 3n, name: 'Acme', slug: 'acme', role: 'member' };
  host.answer(InvitationService.method.acceptInvitation, { organization });
  expect((await invitationApi.accept('t')).organization).toMatchObject({
    id: 3,
    slug: 'acme',
    role: 'member',
  });
  // A reply without an organisation has to pass through as undefined and not reach the conversion.
  host.answer(InvitationService.method.acceptInvitation, {});
  expect((await invitationApi.accept('t')).organization).toBeUndefined();
});

// The redirect is percent-encoded and joined with "&" when the address already has a query,
// otherwise with "?". Without a redirect the address stays as it is, and without a provider
// address only the query is left.
it.each([
  [{}, undefined, ''],
  [{}, '/', '?redirect=%2F'],
  [{ provider_url: 'https://sso.example/start' }, '/a', 'https://sso.example/start?redirect=%2Fa'],
  [{ provider_url: 'https://sso.example/?org=1' }, '/a', 'https://sso.example/?org=1&redirect=%2Fa'],
])('single sign-on of %j back to %s starts at "%s"', (config, redirect, address) => {
  expect(getSSOAuthURL(config, redirect)).toBe(address);
});
