// Sign-in pages for the browser. They stand in for other providers and for an organisation's single sign-on, and they
// are what the links in mails open. Each ends by handing the new session to the application.
import { accept, describe, invitationByToken } from '../accounts/invitations.ts';
import { createAccount, isUsernameTaken, resetPassword, verifyEmail } from '../accounts/registration.ts';
import { signIn } from '../accounts/signed-in.ts';
import type { Backend, Service } from '../backend.ts';
import { escapeHtml, formOf, formPage, htmlPage } from '../frame/web-route.ts';
import { identities, type UserRecord, userByEmail, users } from '../records/accounts.ts';
import { SSO_CONFIGS } from '../records/sso.ts';

/**
 * Where the browser is sent when a page was opened without a redirect, or with one of another
 * scheme.
 */
const APPLICATION = 'corvantile://oauth/callback';
/**
 * Maps the name in the address to the one shown on the page. Providers not listed here get the 404
 * page.
 */
const PROVIDERS: ReadonlyMap<string, string> = new Map([
  ['github', 'GitHub'],
  ['google', 'Google'],
  ['gitlab', 'GitLab'],
  ['gitee', 'Gitee'],
]);

/**
 * The two choice pages only collect a provider, a redirect and a reply mode in hidden fields; the
 * POST to browser-sign-in does the work for both. Pages opened from mails come in pairs on one
 * path: GET shows, POST acts.
 */
export const browserSignIn: Service = {
  web: (backend) => [
    {
      method: 'GET',
      path: '/api/v1/auth/oauth/:provider',
      answer: ({ params, url }) => {
        const provider = params.provider ?? '';
        const name = PROVIDERS.get(provider);
        if (!name)
          return htmlPage(
            'Unknown provider',
            `<p>This service offers no sign-in with “${escapeHtml(provider)}”.</p>`,
            404,
          );
        // Offers the first six users as buttons; others can still type their address into the
        // field for somebody new.
        return choicePage(`Sign in with ${name}`, url, { provider }, users(backend.store).all().slice(0, 6));
      },
    },
    {
      method: 'GET',
      path: '/api/v1/auth/sso/:domain/:protocol',
      answer: ({ params, url }) => {
        const config = SSO_CONFIGS.find(
          ({ domain, protocol }) => domain === params.domain && protocol === params.protocol,
        );
        if (!config) return htmlPage('Unknown domain', '<p>This domain has no single sign-on.</p>', 404);
        // The @ belongs to the suffix, so a longer domain that merely ends in the same letters
        // does not match.
        const people = users(backend.store).filter((user) => user.email.endsWith(`@${config.domain}`));
        // The prefix keeps these identities apart from those of the providers above, since
        // rememberIdentity compares the provider text.
        return choicePage(config.name, url, { provider: `sso:${config.domain}` }, people);
      },
    },
    {
      method: 'POST',
      path: '/api/v1/auth/browser-sign-in',
      answer: async (request) => {
        const form = await formOf(request);
        // choicePage copies the redirect from the query as it came; it is held to the
        // application's scheme only here.
        const redirect = redirectOf(form.get('redirect'));
        // Checked before the address is read, so cancelling creates no account and stores no
        // identity.
        if (form.get('cancel')) return handOver(redirect, { error: 'access_denied' });
        const provider = form.get('provider') ?? '';
        const email = form.get('email') ?? '';
        // An address without an account gets one on the spot, so signing in and signing up are the
        // same step here.
        const user = userByEmail(backend.store, email) ?? (await newcomer(backend, email));
        rememberIdentity(backend, user, provider);
        // A page opened with reply=code gets a code to exchange, along with the provider's name;
        // otherwise the session's tokens are handed over directly.
        if (form.get('reply') === 'code') {
          return handOver(redirect, { code: backend.tokens.issue('oauth_code', user.id, 1), provider });
        }
        return handOverSession(backend, user, redirect);
      },
    },
    {
      method: 'GET',
      path: '/verify-email',
      // Opening the link changes nothing; only the button's POST uses the token. That handler
      // reads the token from its own address, so the form must be sent back to this page's address
      // with its query.
      answer: () => formPage('Verify your e-mail address', '', 'Verify and open Corvantile'),
    },
    {
      method: 'POST',
      path: '/verify-email',
      answer: ({ url }) =>
        handOverSession(backend, verifyEmail(backend, url.searchParams.get('token') ?? '')),
    },
    {
      method: 'GET',
      path: '/reset-password',
      answer: () =>
        formPage(
          'Choose a new password',
          '<label>New password<br><input type="password" name="password" minlength="8" required autofocus></label>',
          'Set password',
        ),
    },
    {
      method: 'POST',
      path: '/reset-password',
      answer: async (request) => {
        const password = (await formOf(request)).get('password') ?? '';
        // Awaited before the answer, so success is shown only once the password has been changed.
        // Unlike the other mail pages this one opens no session; the user signs in afterwards.
        await resetPassword(backend, request.url.searchParams.get('token') ?? '', password);
        return htmlPage('Your password has been changed', '<p>Sign in with it in the application.</p>');
      },
    },
    {
      method: 'GET',
      path: '/invite/:token',
      answer: ({ params }) => {
        const invitation = invitationByToken(backend.store, params.token ?? '');
        const { organizationName, inviterName, role } = describe(backend.store, invitation);
        const text = `<p>${escapeHtml(inviterName)} invites ${escapeHtml(invitation.email)} to join as ${role}.</p>`;
        // Only somebody who already has an account is offered the button. Others get the text
        // alone and come back to the same link after creating one.
        return userByEmail(backend.store, invitation.email)
          ? formPage(`Join ${organizationName}`, text, 'Accept and open Corvantile')
          : htmlPage(
              `Join ${organizationName}`,
              `${text}<p>Create an account with this address in the application first, then open this link again.</p>`,
            );
      },
    },
    {
      method: 'POST',
      path: '/invite/:token',
      answer: ({ params }) => {
        const token = params.token ?? '';
        // The link was sent by mail, so the holder has proved that the address is theirs.
        const user = userByEmail(backend.store, invitationByToken(backend.store, token).email);
        // Asked again here because the POST can arrive without the page having shown a button, and
        // accept needs a user to add.
        if (!user)
          return htmlPage('No account yet', '<p>Create an account in the application first.</p>', 409);
        accept(backend, token, user);
        return handOverSession(backend, user);
      },
    },
  ],
};

/**
 * Builds three forms, and each repeats the hidden fields because a browser sends only the form
 * that was submitted. Keeping them apart also matters for the required address field, which would
 * otherwise block the buttons for existing users and for cancelling.
 */
function choicePage(
  title: string,
  url: URL,
  fields: Record<string, string>,
  people: readonly UserRecord[],
): Response {
  const hidden = Object.entries({
    ...fields,
    redirect: url.searchParams.get('redirect') ?? APPLICATION,
    reply: url.searchParams.get('reply') ?? '',
  }).map(([name, value]) => `<input type="hidden" name="${name}" value="${escapeHtml(value)}">`);
  // A browser sends only the button that was pressed, so its value arrives as the email field,
  // just as the typed address does.
  const choices = people.map(
    ({ email, name }) =>
      `<p><button name="email" value="${escapeHtml(email)}">${escapeHtml(name)} · ${escapeHtml(email)}</button></p>`,
  );
  const form = (content: string) =>
    `<form method="post" action="/api/v1/auth/browser-sign-in">${hidden.join('')}${content}</form>`;
  return htmlPage(
    title,
    `<p>This page stands in for the provider. Who is signing in?</p>${form(choices.join(''))}
    ${form('<label>Somebody new<br><input type="email" name="email" required> <button class="button">Sign in</button></label>')}
    ${form('<button name="cancel" value="1">Cancel</button>')}`,
  );
}

/** Sessions are handed to the application alone. */
function redirectOf(wanted: string | null): string {
  return wanted?.startsWith('corvantile://') ? wanted : APPLICATION;
}

/**
 * The verification and invitation pages pass no redirect, so their sessions go to the default
 * address of the application.
 */
function handOverSession(backend: Backend, user: UserRecord, redirect = APPLICATION): Response {
  const { token, refreshToken } = signIn(backend, user);
  return handOver(redirect, { token, refresh_token: refreshToken });
}

function handOver(redirect: string, result: Record<string, string>): Response {
  // Appends the result to a query that may already exist: after a plain address comes
  // ?code=abc&provider=github, after one ending in ?x=1 comes &code=abc&provider=github.
  // URLSearchParams encodes the values; escapeHtml then makes the whole fit for an attribute.
  const target = escapeHtml(`${redirect}${redirect.includes('?') ? '&' : '?'}${new URLSearchParams(result)}`);
  return htmlPage(
    'Back to Corvantile',
    `<meta http-equiv="refresh" content="0;url=${target}"><p><a class="button" href="${target}">Open Corvantile</a></p>`,
  );
}

async function newcomer(backend: Backend, email: string): Promise<UserRecord> {
  // Makes a username from the part before the @. "jo.li" becomes "jo_li", a single "a" is padded
  // to "a__", and anything longer than 40 characters is cut.
  const local = (email.split('@')[0] ?? '').replace(/\W/g, '_').slice(0, 40).padEnd(3, '_');
  let username = local;
  // Counts up from 2 until a name is free: ann, then ann_2, then ann_3.
  for (let number = 2; isUsernameTaken(backend, username); number++) username = `${local}_${number}`;
  return createAccount(backend, { email, username, name: local, password: '', isEmailVerified: true });
}

function rememberIdentity({ store }: Backend, user: UserRecord, provider: string): void {
  // Keeps one identity for each user and provider, so signing in again leaves the first record as
  // it is.
  if (identities(store).find((identity) => identity.userId === user.id && identity.provider === provider))
    return;
  // The provider's user id is derived from the user's own, so it stays different for different
  // users: user 7 gets "1007".
  identities(store).add({
    userId: user.id,
    provider,
    providerUserId: String(1000n + user.id),
    providerUsername: user.username,
    createdAt: new Date().toISOString(),
  });
}
