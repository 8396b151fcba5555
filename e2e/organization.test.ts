// The life of an organisation: renamed, joined by a new member, opened to a script for a while, and deleted in the end.
// Meanwhile its owner asks the service's support for help.
import { InvitationService } from '@corvantile/schema/invitation';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { onPosix } from '../tools/local-service/src/testing/on-posix.ts';
import { TestClient } from '../tools/local-service/src/testing/test-client.ts';
import { type Application, startApplication } from './harness/application.ts';
import { SystemBrowser } from './harness/system-browser.ts';

/**
 * Set once in beforeAll and shared by the tests, which run in order in one window. A test begins
 * on the screen where the one before it ended: the invitation and the API key need the
 * Organization tab that the renaming opened. Run alone, they would look for their buttons in the
 * wrong place.
 */
let application: Application;
let page: Page;
const browser = new SystemBrowser();

beforeAll(async () => {
  // The environment ties the application to `browser`, so an address that it opens outside its
  // window can be read from there, as the download of an attachment is below.
  application = await startApplication({ environment: browser.environment });
  page = await application.window();
  await application.signIn(page);
  await page.getByRole('link', { name: 'Settings' }).click();
});
afterAll(async () => {
  // `application` is still undefined when the start itself failed; the `?.` keeps the teardown
  // from adding an error of its own.
  await application?.end();
  browser.end();
});

/**
 * These are functions because `page` has no value until beforeAll has run, which is after these
 * lines are evaluated.
 */
const main = () => page.getByRole('main');
const dialog = () => page.getByRole('dialog');
const open = (tab: string) => page.getByRole('navigation').getByRole('button', { name: tab }).click();

it('renames the organisation', async () => {
  await page.getByRole('tab', { name: 'Organization' }).click();
  await main().getByLabel('Organization Name').fill('Harbour');
  await page.keyboard.press('Enter');
  await page.getByText('Organization settings saved').waitFor();
  // A text is matched as a part and without regard to case by default; `exact` demands the whole
  // of it, so a longer text with the same word in it doesn't count.
  await page.getByRole('complementary').getByText('Harbour', { exact: true }).waitFor();
});

it('invites a user, who joins from the mail, becomes an admin and is removed', async () => {
  // The row is looked up anew at each use, so it is still found after the list has been drawn
  // again.
  const nora = () =>
    main().getByRole('list', { name: 'Members' }).getByRole('listitem').filter({ hasText: 'nora' });
  await open('Members');
  await main().getByRole('button', { name: 'Invite Member' }).click();
  // No field is clicked first: the keys go to whatever has the focus, so the dialog must have put
  // it on the address.
  await page.keyboard.type('lena@harbor.example');
  await page.keyboard.press('Enter');
  // The refusal must leave the dialog open, since the next address is filled into the same one.
  await dialog().getByText('This user is already a member').waitFor();
  await dialog().getByLabel('Email Address').fill('nora@sso.example');
  await page.keyboard.press('Enter');
  await main().getByText('Invitation sent to nora@sso.example').waitFor();

  // The message on the screen was awaited first, so the newest mail is the invitation. The token
  // is the last part of its route: from /a/b/xyz it takes xyz.
  const { route } = application.service.backend.mails.newestFirst()[0]!;
  const guest = await TestClient.signIn(application.service, 'nora@sso.example');
  await guest.calls(InvitationService).acceptInvitation({ token: route.split('/').at(-1)! });
  guest.dispose();
  // The guest accepted through a client of her own, not in this window. Leaving the tab and
  // returning makes the list appear afresh, with her in it.
  await open('General');
  await open('Members');
  await nora().getByRole('combobox').selectOption('admin');
  await nora().getByText('admin', { exact: true }).first().waitFor();
  await nora().getByRole('button', { name: 'Remove' }).click();
  await dialog().getByRole('button', { name: 'Remove' }).click();
  await nora().waitFor({ state: 'detached' });
});

it('makes a key with which a script starts a loop, until it is revoked', async () => {
  // The key in the header is all that identifies the caller, so the status depends on the key and
  // not on the window's session. The address still says harbor-labs, because the renaming changed
  // the name and not the slug.
  const trigger = async (key: string) => {
    const address = `${application.service.address}/api/v1/ext/orgs/harbor-labs/loops/nightly-review/trigger`;
    return (await fetch(address, { method: 'POST', headers: { 'X-API-Key': key } })).status;
  };
  await open('API Keys');
  await main().getByRole('button', { name: 'Create API Key' }).click();
  await page.keyboard.type('Night watch');
  await dialog().getByLabel('Expiration').selectOption('90 days');
  await dialog().getByText('Write Loops').click();
  await dialog().getByRole('button', { name: 'Create', exact: true }).click();
  // Read while the dialog is open: the page behind it doesn't show the key, as the last line of
  // the test checks.
  const key = await dialog().getByRole('group', { name: 'API Key Created' }).locator('code').innerText();
  await page.getByRole('button', { name: 'Done' }).click();
  expect(await trigger(key)).toBeLessThan(300);

  const card = main().getByRole('listitem').filter({ hasText: 'Night watch' });
  await card.getByRole('button', { name: 'Revoke API Key' }).click();
  await dialog().getByRole('button', { name: 'Revoke' }).click();
  // Waiting for the card to change ensures that the service has revoked the key before it is tried
  // again; otherwise the request could overtake the revocation.
  await card.getByText('Disabled').waitFor();
  expect(await trigger(key)).toBe(403);
  expect(await main().innerText()).not.toContain(key);
});

onPosix('asks for help with two files, gets an answer and replies', async () => {
  await page.getByRole('tab', { name: 'Personal' }).click();
  await open('Support Tickets');
  await main().getByRole('button', { name: 'New Ticket' }).click();
  await page.keyboard.type('The tide chart is upside down');
  await dialog().getByLabel('Description').fill('High water is low.');
  await dialog()
    .locator('input[type=file]')
    .evaluate((input: HTMLInputElement) => {
      // An input takes its files as a FileList, which has no constructor; a DataTransfer is the
      // way to build one in the page.
      const chosen = new DataTransfer();
      for (const name of ['chart.log', 'tide.txt']) chosen.items.add(new File(['low'], name));
      input.files = chosen.files;
      // Assigning `files` from a script fires no event, so the form would not notice the choice.
      // The event bubbles to reach listeners further up the tree as well.
      input.dispatchEvent(new Event('change', { bubbles: true }));
    });
  await dialog().getByRole('button', { name: 'Submit' }).click();
  await main().getByRole('button', { name: 'Download tide.txt' }).click();
  // The download is handed to the system's browser, so the test fetches the address that arrived
  // there and compares the content given to the file above.
  expect(await (await fetch(await browser.nextAddress())).text()).toBe('low');

  // The last part of the hash identifies the ticket: #/a/b/7 gives 7.
  const ticket = new URL(page.url()).hash.split('/').at(-1);
  const answer = new URLSearchParams({ content: 'Turn your screen around.' });
  // Support answers at the service, behind the window's back. The status isn't looked at; a failed
  // request would show in the wait for the answer's text.
  await fetch(`${application.service.address}/support/${ticket}`, { method: 'POST', body: answer });
  await main().getByPlaceholder('Type your reply...').fill('That helped.');
  await page.keyboard.press('ControlOrMeta+Enter');
  await main().getByRole('article').filter({ hasText: 'That helped.' }).waitFor();
  await main().getByRole('article').filter({ hasText: 'Turn your screen around.' }).waitFor();
  // Read once, without waiting, which is sound here because the reply is already in the
  // conversation.
  expect(await main().getByPlaceholder('Type your reply...').inputValue()).toBe('');
});

// Has to be the last test, since it removes the organisation that the others work in.
it('deletes the organisation and goes on in the next one', async () => {
  await page.getByRole('tab', { name: 'Organization' }).click();
  await main().getByRole('button', { name: 'Delete Organization' }).click();
  await dialog().getByRole('button', { name: 'Delete Organization' }).click();
  // The lookahead refuses the deleted organisation: #/harbor-labs/workspace doesn't match,
  // #/paper-boats/workspace does.
  await page.waitForURL(/#\/(?!harbor-labs)[\w-]+\/workspace/);
});
