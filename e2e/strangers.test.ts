// A user's work is safe from content that others have written, and from the next user of this machine.

import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect } from 'vitest';
import { onPosix as it } from '../tools/local-service/src/testing/on-posix.ts';
import { type Application, startApplication } from './harness/application.ts';
import { SystemBrowser } from './harness/system-browser.ts';

/**
 * Stands in for the browser of the system. Its environment has to be handed over when the
 * application starts, so it is made first.
 */
const browser = new SystemBrowser();
/**
 * All tests share this application and this page, in order: the terminal opened by the first test
 * is the one in which the second types.
 */
let application: Application;
let page: Page;
/** A server of an attacker, and the requests that it got. */
let stranger: Server;
/**
 * The path and query of each request to the stranger, from the start of the file on. It has to be
 * still empty once the picture's link is shown.
 */
const asked: string[] = [];

beforeAll(async () => {
  stranger = createServer((request, response) => {
    asked.push(request.url ?? '');
    response.end();
  }).listen(0, '127.0.0.1');
  application = await startApplication({ environment: browser.environment });
  page = await application.window();
  await page.setViewportSize({ width: 1280, height: 800 });
  await application.signIn(page);
});
afterAll(async () => {
  await application?.end();
  browser.end();
  stranger.close();
});

const openPod = (name: string) => page.getByRole('complementary').getByRole('button', { name }).click();
const prompt = () => page.getByPlaceholder('Send instruction...');
/**
 * Reads the rows as drawn. The locator is strict, so this needs exactly one terminal in the page.
 */
const terminal = async () => (await page.locator('.xterm-rows').textContent()) ?? '';

it('runs nothing that is only pasted', async () => {
  await openPod('Scratch');
  await expect.poll(terminal).toContain('$');
  await page.locator('.xterm-helper-textarea').evaluate((field) => {
    const clipboardData = new DataTransfer();
    // The text carries the end mark of a bracketed paste and a Control+C, then a whole command
    // with its line break. Passed on as it is, it would leave the paste early and run the command.
    // The sum tells the two outcomes apart: the bare text shows "$((40 + 2))", a command that ran
    // shows "ran 42".
    clipboardData.setData('text/plain', 'echo\x1b[201~\x03\necho "ran $((40 + 2))"\n');
    field.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }));
  });
  // Waits until the paste has arrived; without this, the check for a missing "ran 42" could pass
  // merely by being early.
  await expect.poll(terminal).toContain('$((40 + 2))');
  await page.keyboard.press('Control+c');
  await page.keyboard.type('echo "typed $((1 + 1))"\n');
  // This output comes after anything that the paste could have started, so the next line can look
  // for "ran 42" once, without polling.
  await expect.poll(terminal).toContain('typed 2');
  expect(await terminal()).not.toContain('ran 42');
});

it('keeps its terminals when something wants to lead the window elsewhere', async () => {
  await page.evaluate(() => window.location.assign('https://example.com/'));
  // The address goes to the system's browser instead of the window.
  expect(await browser.nextAddress()).toBe('https://example.com/');
  // Typed without a click: the terminal must have kept both its shell and the focus. "still 4" is
  // not in the typed line, so it proves that the shell answered.
  await page.keyboard.type('echo "still $((2 + 2))"\n');
  await expect.poll(terminal).toContain('still 4');
});

it("loads no picture that stands in an agent's answer", async () => {
  // The stranger listens on a port that the system picked, so the address can be put together only
  // now.
  const picture = `http://127.0.0.1:${(stranger.address() as AddressInfo).port}/?all=said`;
  await openPod('Refund bug');
  await page.getByRole('button', { name: 'Approve' }).click();
  await page.getByRole('button', { name: 'Send' }).waitFor();
  // After the template literal, printf receives \n and \140, the octal code of a backtick. Written
  // out, a backtick would end the inline code of the prompt. The output is thus a line of three
  // backticks, which can close a fenced block, and then a Markdown picture that would stand
  // outside of it.
  await prompt().fill(`run \`printf '\\n\\140\\140\\140\\n![the plan](${picture})\\n'\``);
  await prompt().press('Enter');
  await page.getByRole('button', { name: 'Approve' }).click();
  const link = page.getByLabel('Conversation').getByRole('link', { name: 'the plan' });
  // The picture has become a link that bears its alternative text. Reading the attribute waits for
  // the link, so the list of requests is looked at only after the answer was rendered.
  expect(await link.getAttribute('href')).toBe(picture);
  expect(asked).toEqual([]);
});

it('shows what nests quotes by the thousand as it was printed, also after the window was loaded anew', async () => {
  // Prints a fence like the one above, then 3000 zero bytes turned into ">" signs. In Markdown
  // each of them opens one more quote inside the last, so a parser would face 3000 levels.
  await prompt().fill("run `printf '\\n\\140\\140\\140\\n'; head -c 3000 /dev/zero | tr '\\0' '>'`");
  await prompt().press('Enter');
  await page.getByRole('button', { name: 'Approve' }).click();
  const quotes = page.getByLabel('Conversation').getByText('>'.repeat(3000));
  await quotes.waitFor();
  await page.reload();
  // A locator is resolved anew at each use, so the same one finds the text again in the reloaded
  // page, where it has to be rendered a second time.
  await quotes.waitFor();
  await prompt().fill('');
});

/**
 * Changes the user behind the page without the login form; the accounts used here share one
 * password. Organisations are fetched after the login, so they are those of the new user. Where
 * the page itself must show the change, the caller reloads it.
 */
const signInAs = (email: string) =>
  page.evaluate(
    async ([name, password]) => {
      await window.desktopApi?.invoke('authLogin', name, password);
      await window.desktopApi?.invoke('authFetchOrganizations');
    },
    [email, application.service.signIn.password],
  );

it('shows drafts to no other user', async () => {
  await prompt().fill('between us');
  await signInAs('jonas@harbor.example');
  await page.reload();
  await page.getByRole('complementary').getByRole('radio', { name: 'Org' }).check();
  await openPod('Refund bug');
  expect(await prompt().inputValue()).toBe('');
  // Back to the first user: the draft must have been kept for its owner, not merely dropped at the
  // change.
  await signInAs(application.service.signIn.email);
  await page.reload();
  await openPod('Refund bug');
  expect(await prompt().inputValue()).toBe('between us');
});

it('shows a private channel in a window of its own to no other user', async () => {
  await page.getByRole('link', { name: 'Channels' }).click();
  await page.locator('button[data-channel]', { hasText: 'on-call' }).click({ button: 'right' });
  const popOut = await application.windowOpenedBy(() =>
    page.getByRole('menuitem', { name: 'Open in New Window' }).click(),
  );
  // The message has to be on show first, or its absence at the end would prove nothing.
  await popOut.getByText('Ticket for an alarm').waitFor();
  await signInAs('lena@harbor.example');
  // count() does not wait, so the notice of the failed loading must be there before the names are
  // counted.
  await popOut.getByText('The messages could not be loaded').waitFor();
  expect(await popOut.getByText(/on-call|alarm/).count()).toBe(0);
});
