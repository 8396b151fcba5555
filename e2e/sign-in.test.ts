// Every way into the application, from the first account to a restart that finds its user again.

import type { Page } from 'playwright-core';
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { type Application, startApplication } from './harness/application.ts';
import { SystemBrowser } from './harness/system-browser.ts';

/**
 * Created before the application, which is started with its environment; the sign-in through a
 * browser reads the opened addresses from here.
 */
const browser = new SystemBrowser();
let application: Application;
/**
 * Not constant during the run: the restart puts a new window here. The helpers below read it at
 * each call and so follow the change.
 */
let page: Page;

beforeAll(async () => {
  application = await startApplication({ environment: browser.environment });
  page = await application.window();
});
afterAll(async () => {
  await application?.end();
  browser.end();
});

/**
 * The application keeps its route in the hash; cutting off the first character turns #/login into
 * /login.
 */
const route = () => new URL(page.url()).hash.slice(1);
/**
 * Polls, because a route can change several times on the way. A string need only be contained in
 * the route, while a pattern can demand more, such as its beginning.
 */
const arrivesAt = (address: string | RegExp) => expect.poll(route, { timeout: 15_000 }).toMatch(address);
/**
 * With `exact`, 'Sign in' doesn't match 'Sign in with Strict Identity' as well.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
/** The sign-in page stays for a few milliseconds, and has a field for an address as well. */
const follows = async (link: string, action: string) => {
  await page.getByRole('link', { name: link }).click();
  await button(action).waitFor();
};
const sees = (text: string) => page.getByText(text).first().waitFor();

/**
 * Changes only the hash, so the application moves to another page without being loaded again. The
 * address is passed as an argument because the function runs in the page and can't see the
 * variables of the test.
 */
async function open(address: string): Promise<void> {
  await page.evaluate((to) => {
    window.location.hash = to;
  }, address);
}

/**
 * The default is evaluated at each call, by which time beforeAll has set `application`.
 */
async function signIn(email: string, password = application.service.signIn.password): Promise<void> {
  await page.getByLabel('Email').fill(email);
  await page.getByLabel('Password').fill(password);
  await button('Sign in').click();
}

async function signOut(): Promise<void> {
  await page.evaluate(() => window.desktopApi?.invoke('authLogout'));
  // The test signs out through the host, not on a screen of this window, which notices it after a reload.
  await page.reload();
  // The reload keeps the hash of the page that was open, so the way to the sign-in page is taken
  // explicitly. Waiting for its field lets the next step type at once.
  await open('/login');
  await page.getByLabel('Email').waitFor();
}

/** Where the link of the newest mail to this address leads in the application. */
function mailedRoute(email: string): string {
  // The mails come newest first, so the first match is the latest one to this address, even if
  // earlier ones were sent there too.
  const mail = application.service.backend.mails.newestFirst().find(({ to }) => to === email);
  if (!mail) throw new Error(`No mail was sent to ${email}.`);
  return mail.route;
}

describe('by password', () => {
  it('takes typing at once, and tells a wrong password from a service that fails', async () => {
    await page.getByLabel('Email').waitFor();
    // Typed without a click, which passes only if the page has put the focus on the address by
    // itself.
    await page.keyboard.type(application.service.signIn.email);
    await page.getByLabel('Password').fill('not this one');
    await page.keyboard.press('Enter');
    await sees('Invalid email or password');

    const { failures } = application.service.backend;
    // The password that follows is the right one, so the message can only stem from this failure.
    // Once it is cleared, Enter sends the unchanged form again and must succeed.
    failures.add({ path: 'AuthService/Login', failure: { kind: 'error', status: 503 } });
    await page.getByLabel('Password').fill(application.service.signIn.password);
    await page.keyboard.press('Enter');
    await sees('Service temporarily unavailable. Please try again later.');
    failures.clear();
    await page.keyboard.press('Enter');
    await arrivesAt('/harbor-labs/workspace');
  });

  it('takes the other windows along, past no page in between', async () => {
    await signOut();
    const other = await application.windowOpenedBy(() => page.keyboard.press('ControlOrMeta+n'));
    await other.getByLabel('Email').waitFor();
    // Collects each route that the other window takes from now on. The listener is added after the
    // sign-in page has appeared, so that page isn't in the list.
    const visited: string[] = [];
    other.on('framenavigated', () => visited.push(new URL(other.url()).hash));
    // The session is there before its organisations are.
    const { failures } = application.service.backend;
    // The delay widens the moment in which there is a session but no list of organisations. A
    // window that showed some page meanwhile would be caught.
    failures.add({ path: 'OrgService/ListMyOrgs', failure: { kind: 'delay', ms: 300 } });
    await signIn(application.service.signIn.email);
    // The list only grows, so one extra entry would keep it from ever being equal and the poll
    // would run out. The sign-in happens in the first window; the other must follow by itself.
    await expect.poll(() => visited, { timeout: 15_000 }).toEqual(['#/harbor-labs/workspace']);
    failures.clear();
    await other.close();
  });

  it('is still signed in after a restart', async () => {
    // The window may close before the key press has been answered, which rejects the call; that is
    // expected here and ignored.
    await page.keyboard.press('ControlOrMeta+q').catch(() => {});
    // The old process must have ended before the next one opens. The new window then replaces
    // `page`, as the old one can't be used any more.
    await application.ended();
    await application.open();
    page = await application.window();
    await arrivesAt('/harbor-labs/workspace');
  });

  it('shows the sign-in page, once, when the service has ended the session', async () => {
    const visited: string[] = [];
    // The reload counts as a navigation too and adds the old route, so the check below counts the
    // entries for /login alone.
    page.on('framenavigated', () => visited.push(route()));
    await page.evaluate(() => window.desktopApi?.invoke('authClearSession'));
    await page.reload();
    await arrivesAt('/login');
    await page.getByLabel('Email').waitFor();
    // Checked after the field has appeared; by then a second visit on the way there would be in
    // the list.
    expect(visited.filter((address) => address === '/login')).toHaveLength(1);
  });
});

// The three tests tell one story and need their order: the account, then its organisation, then a
// runner for that organisation.
describe('from the first account to the first runner', () => {
  // The plus sign is a trial in itself: in a query it is read as a blank unless it is encoded. The
  // address must appear unchanged on the page that receives it through its route.
  const email = 'ada+new@harbor.example';

  it('registers and verifies the address by the link in the mail', async () => {
    await follows('Sign up', 'Create account');
    await page.getByLabel('Email').fill(email);
    await page.getByLabel('Username').fill('ada_new');
    // 'Password' is also part of 'Confirm Password', so two fields match and the first in the page
    // is taken.
    await page.getByLabel('Password', { exact: false }).first().fill('correct horse');
    // Differs by one letter, house for horse, so the form has to compare the two and not just find
    // both filled.
    await page.getByLabel('Confirm Password').fill('correct house');
    await button('Create account').click();
    await sees('Passwords do not match');
    await page.getByLabel('Confirm Password').fill('correct horse');
    await button('Create account').click();
    await arrivesAt(/^\/verify-email\?email=/);
    await sees(email);
    // Stands for a click on the link in the mail; opening the route is what verifies the address.
    await open(mailedRoute(email));
    await arrivesAt('/onboarding');
  });

  it('creates an organisation for a team, with hyphens in its address as they are typed', async () => {
    await page.getByRole('link', { name: 'Create Team Workspace' }).click();
    await page.getByLabel('Workspace Name').fill('Lantern & Co.');
    const slug = page.getByLabel('URL Identifier');
    // Derived from the name: capitals become small, the blanks and the sign between the words
    // shrink to one hyphen, and the full stop at the end leaves none.
    expect(await slug.inputValue()).toBe('lantern-co');
    await slug.fill('');
    // Sent key by key, because the field may tidy its text after each one. If it cut hyphens off
    // the end, the one after lantern would vanish before the w was typed.
    await slug.pressSequentially('lantern-works-');
    // The field keeps the last hyphen, but the organisation doesn't: the address reached in the
    // next test is /lantern-works.
    expect(await slug.inputValue()).toBe('lantern-works-');
    await button('Create Workspace').click();
    await arrivesAt('/onboarding/setup-runner');
  });

  it('waits for the first runner and leads into the workspace', async () => {
    await page.getByRole('link', { name: 'Set Up Local Runner' }).click();
    // The lookahead passes over a command that has a placeholder in angle brackets and waits for
    // one with a real token. The next line takes the characters after --token up to the next
    // blank.
    const command = await page.getByText(/--token (?!<)/).innerText();
    const token = /--token (\S+)/.exec(command)?.[1];
    const { service } = application;
    // The test plays the runner and registers with the token from the screen. The page has to
    // learn of it from the service.
    await fetch(`${service.address}/proto.runner_api.v1.RunnerService/RegisterRunner`, {
      method: 'POST',
      headers: { 'content-type': 'application/json' },
      body: JSON.stringify({ token, nodeId: 'adas-desk' }),
    });
    await sees('Runner Connected!');
    await sees('adas-desk');
    await button('Go to Dashboard').click();
    await arrivesAt('/lantern-works/workspace');
  });
});

it('sets a new password by the link in the mail', async () => {
  await signOut();
  await follows('Forgot password?', 'Send reset link');
  await page.getByLabel('Email').fill('priya@harbor.example');
  await button('Send reset link').click();
  // Must come before the mail is looked up; the message tells that the request has been dealt
  // with.
  await sees('Check your email');
  await open(mailedRoute('priya@harbor.example'));
  await page.getByLabel('New password').fill('a new harbour');
  await page.getByLabel('Confirm password').fill('a new harbour');
  await button('Reset password').click();
  await sees('Password reset successful!');
  await arrivesAt('/login');
  // Signs in with the new password, which shows that the reset took effect and was not just
  // reported.
  await signIn('priya@harbor.example', 'a new harbour');
  await arrivesAt('/harbor-labs/workspace');
});

it('goes back to the invitation after the user has signed in', async () => {
  await signOut();
  // Opened while signed out. The detour through the sign-in must remember this route, since
  // nothing below opens it again.
  await open(mailedRoute('jonas@harbor.example'));
  await page.getByRole('link', { name: 'Sign In to Accept' }).click();
  await signIn('jonas@harbor.example');
  await sees('Signed in as jonas@harbor.example');
  await button('Accept Invitation').click();
  await arrivesAt('/paper-boats/workspace');
});

it('lets a waiting runner into the organisation that its user chooses', async () => {
  // The test asks in place of the runner and gets the route on which a user can approve it. No one
  // signs in here: the session of the test before is still there.
  const login = await fetch(`${application.service.address}/api/v1/runners/login`, {
    method: 'POST',
    body: JSON.stringify({ nodeId: 'pier-7' }),
  });
  const { route: authorization } = (await login.json()) as { route: string };
  await open(authorization);
  expect(await page.getByLabel('Runner Node ID').inputValue()).toBe('pier-7');
  // Chosen by its label. The user may belong to several organisations, so the page can't decide
  // this alone.
  await page.getByLabel('Select Organization').selectOption('Harbor Labs');
  await button('Authorize Runner').click();
  await sees('Runner Authorized!');
});

describe.skipIf(process.platform === 'win32')("through the system's browser", () => {
  // Holds the link of the latest sign-in through the browser, so that a later test can open it a
  // second time.
  let usedLink = '';
  const linkOn = (html: string) =>
    (/href="(corvantile:[^"]+)"/.exec(html)?.[1] ?? '').replaceAll('&#38;', '&');

  /** Chooses an account on the page that the application opened, and hands its link to the application. */
  async function finishInBrowser(choice: Record<string, string>): Promise<void> {
    const address = new URL(await browser.nextAddress());
    const html = await (await fetch(address)).text();
    // The page that the application opened names the provider in its form, so one function serves
    // them all.
    const provider = /name="provider" value="([^"]+)"/.exec(html)?.[1] ?? '';
    // Resolved against the opened address, so the answer goes to the same host. The choice is
    // spread last into the form: either an email, to sign in, or a cancellation.
    const answer = await fetch(new URL('/api/v1/auth/browser-sign-in', address), {
      method: 'POST',
      body: new URLSearchParams({
        provider,
        redirect: address.searchParams.get('redirect') ?? '',
        ...choice,
      }),
    });
    usedLink = linkOn(await answer.text());
    // The application gets the link as it would from the system, when a browser opens an address
    // with its scheme.
    await application.startAgain(usedLink);
  }

  it('says so when the browser does not open', async () => {
    await signOut();
    browser.isThere(false);
    await button('GitHub').click();
    await sees("Your browser didn't open. Please try again.");
    // Put back at once, because the tests that follow need the browser.
    browser.isThere(true);
  });

  it('signs in with an account elsewhere, or tells that its owner cancelled', async () => {
    await button('GitHub').click();
    await finishInBrowser({ cancel: '1' });
    await sees('You cancelled the authorization request.');
    // Leads back from the error to the ways to sign in, so the second attempt needs no reload.
    await page.getByRole('link', { name: 'Try again' }).click();
    await button('Google').click();
    await finishInBrowser({ email: 'lena@harbor.example' });
    await sees('Welcome!');
    // The welcome is shown on the callback page itself, before the application moves on; the route
    // is therefore read right after the text is seen.
    expect(route()).toBe('/auth/callback');
    await arrivesAt('/harbor-labs/workspace');
  });

  it('leaves a newer session alone when the browser restores its page and opens the old link again', async () => {
    await signOut();
    await signIn(application.service.signIn.email);
    await arrivesAt('/harbor-labs/workspace');
    // The used link belongs to lena, while the session is another user's. That the session stays
    // is confirmed in the next test, which finds the same user still signed in.
    await application.startAgain(usedLink);
    await sees('Welcome!');
    await arrivesAt('/harbor-labs/workspace');
  });

  it('lets a link that was not requested here replace no session before the user has confirmed it', async () => {
    const { service } = application;
    // Asks the service directly and sends no redirect, so the link doesn't belong to any request
    // from this application.
    const newLink = async () => {
      const answer = await fetch(`${service.address}/api/v1/auth/browser-sign-in`, {
        method: 'POST',
        body: new URLSearchParams({ provider: 'github', email: 'lena@harbor.example' }),
      });
      return linkOn(await answer.text());
    };
    const link = await newLink();
    // Asks the host and not the screen who is signed in. The answer is JSON text, so the checks
    // look for the address in it.
    const signedIn = () => page.evaluate(() => window.desktopApi?.invoke('authGetCurrentUserJson'));
    await application.startAgain('corvantile://oauth/callback?token=unknown');
    await sees('Sign in failed');
    // A link that fails must leave the session as it was, and the page must offer a way back to
    // it.
    expect(await signedIn()).toContain(service.signIn.email);
    await page.getByRole('link', { name: `Stay signed in as ${service.signIn.email}` }).click();
    await arrivesAt('/harbor-labs/workspace');

    await application.startAgain(link);
    await sees('Sign in as lena@harbor.example?');
    // The link carried a token, which must not remain in the address of the page while the
    // question is open.
    expect(page.url()).not.toContain('token');
    await button(`Stay signed in as ${service.signIn.email}`).click();
    // The choice must lead away from the question; only then is the user checked again.
    await expect.poll(route).not.toBe('/auth/callback');
    expect(await signedIn()).toContain(service.signIn.email);

    // The same link once more: refusing it has not used it up, so this time it can be accepted and
    // the user changes.
    await application.startAgain(link);
    await button('Sign in').click();
    await arrivesAt('/harbor-labs/workspace');
    expect(await signedIn()).toContain('lena@harbor.example');

    // The account that is signed in already is nothing to ask about.
    await application.startAgain(await newLink());
    await sees('Welcome!');
    await arrivesAt('/harbor-labs/workspace');
  });

  it("offers an address's own ways in, and no password where that is not allowed", async () => {
    await signOut();
    await page.getByLabel('Email').fill('emil@only-sso.example');
    // Leaving the field makes the page look up which ways in the address has.
    await page.keyboard.press('Tab');
    await button('Sign in with Strict Identity').waitFor();
    // `count` doesn't wait, so it is read after the button has appeared, when the page has adapted
    // to the address.
    expect(await page.getByLabel('Password').count()).toBe(0);
    await button('Sign in with Strict Identity').click();
    await finishInBrowser({ email: 'emil@only-sso.example' });
    await arrivesAt('/onboarding');
    await signOut();
    await page.getByLabel('Email').fill('nora@sso.example');
    await page.keyboard.press('Tab');
    await page.getByRole('button', { name: 'Sign in with Example Directory' }).click();
    // By keyboard alone, with a typing error.
    await page.keyboard.press('Tab');
    await page.keyboard.type('nora');
    // Tab leads from the name to the password and then to the button, where Enter submits; a
    // change in the order of the fields would break this.
    await page.keyboard.press('Tab');
    await page.keyboard.type('not this one');
    await page.keyboard.press('Tab');
    await page.keyboard.press('Enter');
    await sees('Invalid email or password');
    // Goes back from the button to the password. Entering a field by keyboard selects its content,
    // so the typing replaces the wrong password instead of adding to it.
    await page.keyboard.press('Shift+Tab');
    await page.keyboard.type(application.service.signIn.password);
    await page.keyboard.press('Enter');
    await arrivesAt('/onboarding');
  });
});
