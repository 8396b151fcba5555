// No draft is lost: with two windows open, without a connection, and when everything ends at once.

import { TicketService } from '@corvantile/schema/ticket';
import type { Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, expect, it } from 'vitest';
import { TestClient } from '../tools/local-service/src/testing/test-client.ts';
import { type Application, startApplication } from './harness/application.ts';

/**
 * The keys that move the caret to the end of a text differ on macOS.
 */
const END_OF_TEXT = process.platform === 'darwin' ? 'Meta+ArrowDown' : 'Control+End';

let application: Application;
let first: Page;
let second: Page;

// Both windows belong to one application and one user, so they share their drafts. Tests that
// crash or quit the application have to fetch their windows anew.
beforeAll(async () => {
  application = await startApplication();
  first = await application.window();
  await application.signIn(first);
  second = await application.openAnother(first);
});
// A test that stops halfway would otherwise leave its delays and errors to the next one.
afterEach(() => application.service.backend.failures.clear());
afterAll(() => application?.end());

/** These requests get no answer, and no failure either. */
const silence = (path: string) =>
  application.service.backend.failures.add({ path, failure: { kind: 'delay', ms: 600_000 } });
/** The service does what it is asked, and the answer is lost. */
const loseAnswer = (path: string) =>
  application.service.backend.failures.add({ path, failure: { kind: 'cut', bytes: 0 }, times: 1 });

const go = async (page: Page, path: string) =>
  page.evaluate((to) => {
    window.location.hash = `#/harbor-labs/${to}`;
  }, path);
const composer = (page: Page) => page.getByRole('textbox', { name: 'Message #fares-api' });
const title = (page: Page) => page.getByRole('textbox', { name: 'Title', exact: true });
const comment = (page: Page) => page.getByRole('textbox', { name: 'Add a comment...' });
const description = (page: Page) => page.getByRole('textbox', { name: 'Content' });

/**
 * Each "x" is one byte, so the size is the length of the file in bytes: 3e6 makes a file of 3 MB.
 */
const attach = (page: Page, name: string, size: number) =>
  page
    .locator('input[type=file]')
    .first()
    .setInputFiles({ name, mimeType: 'text/plain', buffer: Buffer.from('x'.repeat(size)) });

async function openChannel(page: Page): Promise<void> {
  await page.getByRole('link', { name: 'Channels' }).click();
  await page.locator('button[data-channel]', { hasText: 'fares-api' }).click();
  await composer(page).waitFor();
}

it('a file that arrives in one window leaves what is typed in the other', async () => {
  for (const page of [first, second]) await openChannel(page);
  await attach(first, 'plan.txt', 3e6);
  // The typing starts without waiting for the file to show in this window. The file's arrival must
  // not put back an older text.
  await composer(second).pressSequentially('Look at this');
  await second.getByText('plan.txt').waitFor();
  // What is typed in one window reaches the other a moment later.
  for (const page of [first, second]) {
    await expect.poll(() => composer(page).inputValue()).toBe('Look at this');
  }
});

it('a message whose answer is lost is sent once, and its file with it', async () => {
  loseAnswer('SendChannelMessage');
  await composer(second).press('Enter');
  // This also checks that there is just one: with two such messages the locator would have two
  // matches, and the wait would fail. Only the first answer is cut, so a second attempt gets
  // through.
  await second.getByRole('article').filter({ hasText: 'Look at this' }).waitFor();
  for (const page of [first, second]) {
    await expect.poll(() => composer(page).inputValue()).toBe('');
    expect(await page.getByRole('button', { name: 'Remove' }).count()).toBe(0);
  }
});

it('what a crashed page could not save goes on in the window that is left', async () => {
  for (const page of [first, second]) {
    await go(page, 'tickets/API-8');
    await description(page).waitFor();
  }
  const { failures } = application.service.backend;
  // No number of times is given, so each attempt to save fails until the failures are cleared.
  failures.add({ path: 'UpdateTicket', failure: { kind: 'error', status: 400 } });
  await description(second).click();
  await second.keyboard.press(END_OF_TEXT);
  await second.keyboard.type('Half a thought');
  // The button shows that saving has failed, so the text exists only on this side when the page
  // goes away.
  await second.getByRole('button', { name: 'Retry' }).waitFor();
  // Without a goodbye: pages that are closed by their user save first.
  await second.close();
  // This has to follow the closing. If the service recovered earlier, the second window could save
  // the text itself and the first would have nothing to take over.
  failures.clear();
  await expect
    .poll(async () => {
      // Each round tells the window that it has got the focus, which gives it a new occasion to
      // pick up what the closed one left.
      await first.evaluate(() => window.dispatchEvent(new Event('focus')));
      return description(first).innerText();
    })
    .toContain('Half a thought');
  await go(first, 'workspace');
  // The next test needs two windows again, the first in the channel and the second free for a
  // ticket.
  second = await application.openAnother(first);
  await openChannel(first);
});

it('all that was on its way is there again after a crash', async () => {
  await go(second, 'tickets/API-4');
  await comment(second).waitFor();
  // The silence begins only when both windows show their pages, because loading them takes answers
  // from the service.
  silence('');
  await composer(first).pressSequentially('On its way');
  await composer(first).press('Enter');
  // This is typed while the message before it is still waiting for its answer. After the crash
  // both are back in the field, one line each: "On its way" and "and on".
  await composer(first).pressSequentially('and on');
  await attach(first, 'late.txt', 1);
  await comment(second).pressSequentially('Reproduced');
  // Enter starts a new line in this field and sends nothing, hence the line break at the end of
  // the text expected below.
  await comment(second).press('Enter');
  // The title is a button until it is clicked, and then becomes the text field that is filled
  // next.
  await second
    .getByRole('main')
    .getByRole('button', { name: /refund/i })
    .first()
    .click();
  await title(second).fill('Refunds');
  await description(second).click();
  await second.keyboard.press(END_OF_TEXT);
  await second.keyboard.type(' Last words.');
  // Saving to the disk goes on behind the screen and shows no sign when it is done, so the crash
  // waits a moment.
  await new Promise((resolve) => setTimeout(resolve, 1500));
  await application.crash();

  // The failures belong to the service, which outlives the crash. Left in place, they would keep
  // the restarted application waiting too.
  application.service.backend.failures.clear();
  await application.open();
  first = await application.window();
  await openChannel(first);
  await expect.poll(() => composer(first).inputValue()).toBe('On its way\nand on');
  await first.getByRole('button', { name: 'Remove' }).waitFor();
  await first.getByText('late.txt').waitFor();
  await go(first, 'tickets/API-4');
  await expect.poll(() => comment(first).inputValue()).toBe('Reproduced\n');
  await first.getByText('Last words.').waitFor();
  await first.getByRole('main').getByRole('button', { name: 'Refunds', exact: true }).waitFor();
});

it('a support reply whose answer was lost gets its file after a crash, and stands there once', async () => {
  const reply = () => first.getByRole('textbox', { name: 'Type your reply...' });
  const openTicket = () =>
    first.evaluate(() => {
      window.location.hash = '#/support/3';
    });
  await openTicket();
  await reply().fill('See the log');
  await attach(first, 'crash.log', 7);
  // The service stores the reply, but the window sees a failure. With the ticket's own request
  // silenced as well, it can't find out before the crash that the reply has arrived.
  loseAnswer('AddSupportTicketMessage');
  silence('GetSupportTicket');
  await reply().press('ControlOrMeta+Enter');
  await first.getByText('Failed to send message').waitFor();
  // What was chosen is written to the disk behind the screen.
  await new Promise((resolve) => setTimeout(resolve, 500));
  await application.crash();

  application.service.backend.failures.clear();
  await application.open();
  first = await application.window();
  await openTicket();
  // The file was still missing when the application crashed. Its button shows that it was added
  // after the restart, and the count below that the reply was not sent a second time.
  await first.getByRole('button', { name: 'Download crash.log' }).waitFor();
  expect(await first.getByText('See the log').count()).toBe(1);
  expect(await reply().inputValue()).toBe('');
});

it('what was written on a ticket can be copied after a restart when a colleague has deleted the ticket', async () => {
  await go(first, 'tickets/API-8');
  await comment(first).fill('Seen twice today');
  await new Promise((resolve) => setTimeout(resolve, 500));
  // Only the application ends here. Its service goes on running, so the colleague can delete the
  // ticket in the meantime.
  await application.quit();
  const colleague = await TestClient.signIn(application.service, 'jonas@harbor.example');
  await colleague.calls(TicketService).deleteTicket({ orgSlug: 'harbor-labs', ticketSlug: 'API-8' });
  colleague.dispose();

  await application.open();
  first = await application.window();
  // The ticket is gone, so the text can't return to its field. It is shown in a region of its own
  // until the user closes it.
  const left = first.getByRole('region', { name: 'API-8 was deleted while you were writing this' });
  await left.getByText('Seen twice today').waitFor();
  await left.getByRole('button', { name: 'Close' }).click();
  await first.getByText('Seen twice today').waitFor({ state: 'detached' });
});

it('a draft for which the browser has no room is in all windows, and there after a restart', async () => {
  await go(first, 'workspace');
  second = await application.openAnother(first);
  await first.evaluate(() => {
    // This fills the storage to the last character. The size is halved only when a piece no longer
    // fits. With room for 5,000,000 characters, one piece of 4,194,304 fits, the next two sizes
    // fail, then 524,288 fits, and so on. When not even one character fits, the size becomes 0 and
    // the loop ends.
    for (let size = 2 ** 22, count = 0; size >= 1; ) {
      try {
        localStorage.setItem(`filler ${count}`, 'x'.repeat(size));
        count += 1;
      } catch {
        size = Math.floor(size / 2);
      }
    }
  });
  for (const page of [first, second]) await openChannel(page);
  // The channel still holds the 17 characters of the earlier draft. This text has 49, so it can't
  // simply take the place of the old one in the full storage.
  const text = 'A thought that is much longer than the one before';
  await composer(first).fill(text);
  // The other window has to get the text although the storage that both share can't take it.
  await expect.poll(() => composer(second).inputValue()).toBe(text);
  await new Promise((resolve) => setTimeout(resolve, 500));
  await application.crash();

  await application.open();
  first = await application.window();
  await openChannel(first);
  await expect.poll(() => composer(first).inputValue()).toBe(text);
});
