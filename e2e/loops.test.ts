// A loop's life: created, run by hand and by a script, followed to its pod, paused and deleted.
import { execFile } from 'node:child_process';
import { promisify } from 'node:util';
import { ApiKeyService } from '@corvantile/schema/apikey';
import { LoopService } from '@corvantile/schema/loop';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect } from 'vitest';
import { runDueLoops } from '../tools/local-service/src/services/loop.ts';
import { onPosix as it } from '../tools/local-service/src/testing/on-posix.ts';
import { TestClient } from '../tools/local-service/src/testing/test-client.ts';
import { type Application, startApplication } from './harness/application.ts';

/**
 * The tests share this one window and build on each other in order: the second runs the loop that
 * the first created, and the third cancels run 3, which the second leaves going, before it renames
 * and deletes the loop.
 */
let application: Application;
let page: Page;

beforeAll(async () => {
  application = await startApplication();
  page = await application.window();
  await application.signIn(page);
  await page.getByRole('link', { name: 'Loops' }).click();
});
// If starting fails, `application` is still undefined; the optional call then does nothing instead
// of adding a second error to the first.
afterAll(() => application?.end());

const main = () => page.getByRole('main');
const dialog = () => page.getByRole('dialog');
/**
 * Without `exact`, the name would match as a substring, and `#1` would also find `#10`.
 */
const run = (number: number) => main().getByRole('article', { name: `#${number}`, exact: true });

it('creates a loop, once its schedule makes sense', async () => {
  await main().getByRole('heading', { name: 'Nightly review' }).waitFor();
  await page.getByRole('button', { name: 'Create Loop' }).click();
  // Typed without clicking a field first, so the name arrives only if the dialog puts the focus
  // into its name field when it opens. The search for 'Tide watch' below fails otherwise.
  await page.keyboard.type('Tide watch');
  await dialog().getByRole('combobox', { name: 'Select Agent' }).click();
  await page.getByRole('option', { name: 'Claude Code' }).click();
  await dialog().getByLabel('Initial Prompt').fill('Ask me a question');
  await dialog().getByRole('combobox', { name: 'Execution Mode' }).click();
  await page.getByRole('option', { name: 'Direct' }).click();
  await dialog().getByLabel('Cron scheduling').click();
  // Not a cron expression: submitting it has to raise the alert and leave the dialog open, since
  // the same field is filled again. The five fields of '0 12 * * *', minute 0 of hour 12 on every
  // day, then pass.
  await dialog().getByLabel('Cron Expression').fill('at noon');
  await dialog().getByRole('button', { name: 'Create Loop' }).click();
  await dialog().getByRole('alert').waitFor();
  await dialog().getByLabel('Cron Expression').fill('0 12 * * *');
  await dialog().getByRole('button', { name: 'Create Loop' }).click();
  await page.getByRole('button', { name: 'Tide watch' }).click();
  await main().getByRole('heading', { name: 'Tide watch' }).waitFor();
});

it('shows runs as they start and end, started by hand or by a script', async () => {
  await main().getByRole('button', { name: 'Run now' }).click();
  await run(1).getByText('Running').waitFor();
  // Polled, because the button may change a moment after the text of the run does.
  await expect.poll(() => main().getByRole('button', { name: 'Run now' }).isDisabled()).toBe(true);
  await run(1).getByRole('button', { name: 'Cancel' }).click();
  await run(1).getByText('Cancelled').waitFor();

  // Calls the scheduler with a chosen time, so that nobody has to wait for noon. 12:00Z is minute
  // 0 of hour 12, which '0 12 * * *' matches when read in UTC. Nothing is clicked: run 2 has to
  // show up in the open page by itself.
  runDueLoops(application.service.backend, new Date('2027-03-05T12:00Z'));
  await run(2).getByText('Running').waitFor();
  await run(2).getByRole('button', { name: 'Cancel' }).click();
  await run(2).getByText('Cancelled').waitFor();

  await main().getByRole('tab', { name: 'Prompt & config' }).click();
  // Taken from the page, so that what runs below is the very text a user would copy.
  const command = await main().getByRole('group', { name: 'cURL Example' }).locator('code').innerText();
  const owner = await TestClient.signIn(application.service);
  // The key is made through a second client, and the window takes no part in it. Its one scope has
  // to be enough to start a run.
  const { rawKey } = await owner
    .calls(ApiKeyService)
    .createApiKey({ orgSlug: 'harbor-labs', name: 'Script', scopes: ['loops:write'] });
  // The command is a single string with its own quoting, so a shell has to take it apart. The
  // first word beginning with `cvk_` gives way to the real key. `execFile` rejects if the shell
  // exits with a status other than 0, which fails the test here.
  const { stdout } = await promisify(execFile)('sh', ['-c', command.replace(/cvk_\w+/, rawKey)]);
  owner.dispose();
  // Two runs came before, one by hand and one by schedule, so this is number 3. Other fields in
  // the answer don't matter to `toMatchObject`.
  expect(JSON.parse(stdout)).toMatchObject({ run_number: 3 });
  await main().getByRole('tab', { name: 'Runs' }).click();
  await run(3).getByRole('button', { name: 'Open' }).click();
  await page.getByText('Tide watch #3').first().waitFor();
});

it('edits, pauses and deletes it', async () => {
  await page.getByRole('link', { name: 'Loops' }).click();
  await page.getByRole('button', { name: 'Tide watch' }).click();
  // Run 3 was started by the script in the test before and never cancelled there.
  await run(3).getByRole('button', { name: 'Cancel' }).click();
  await main().getByRole('button', { name: 'Edit', exact: true }).click();
  await dialog().getByLabel('Name').fill('Tides');
  await page.keyboard.press('Enter');
  await main().getByRole('heading', { name: 'Tides' }).waitFor();
  await main().getByRole('button', { name: 'Disable' }).click();
  await main().getByText('Disabled').waitFor();
  await main().getByRole('button', { name: 'More' }).click();
  await page.getByRole('menuitem', { name: 'Delete' }).click();
  await dialog().getByRole('button', { name: 'Delete' }).click();
  // Once its loop is gone, the page shows another one. This wait has to come before the count
  // below, because `count` looks once and doesn't wait.
  await main().getByRole('heading', { name: 'Nightly review' }).waitFor();
  expect(await page.getByRole('button', { name: 'Tides' }).count()).toBe(0);
  // The next key belongs to the loop that stands there now.
  await expect.poll(() => page.evaluate(() => document.activeElement?.closest('main') !== null)).toBe(true);
});

it('shows what colleagues did to the loops when the user comes back to the window', async () => {
  const owner = await TestClient.signIn(application.service);
  const loops = owner.calls(LoopService);
  // Sends the event that a window gets when the user returns to it, without taking the real focus
  // away and giving it back.
  const comeBack = () => page.evaluate(() => window.dispatchEvent(new Event('focus')));
  const fields = {
    orgSlug: 'harbor-labs',
    name: 'Ebb watch',
    promptTemplate: 'Look',
    agentSlug: 'claude-code',
  };
  // The slug is kept from the answer, because both later calls find the loop by it, even after its
  // name has changed.
  const { slug: loopSlug } = await loops.createLoop(fields);
  await comeBack();
  await page.getByRole('button', { name: 'Ebb watch' }).click();
  await main().getByRole('heading', { name: 'Ebb watch' }).waitFor();
  await loops.updateLoop({ orgSlug: 'harbor-labs', loopSlug, name: 'Flood watch' });
  await comeBack();
  await main().getByRole('heading', { name: 'Flood watch' }).waitFor();
  await loops.deleteLoop({ orgSlug: 'harbor-labs', loopSlug });
  owner.dispose();
  await comeBack();
  await main().getByText("This loop doesn't exist, or was deleted").waitFor();
  expect(await page.getByRole('button', { name: 'Flood watch' }).count()).toBe(0);
});

it('keeps the draft of a loop that another user deletes while the connection is broken', async () => {
  await page.getByRole('button', { name: 'Keep packages fresh' }).click();
  await main().getByRole('heading', { name: 'Keep packages fresh' }).waitFor();
  await main().getByRole('button', { name: 'Edit', exact: true }).click();
  await dialog().getByLabel('Initial Prompt').fill('A long and careful prompt');
  const owner = await TestClient.signIn(application.service);
  await owner.calls(LoopService).deleteLoop({ orgSlug: 'harbor-labs', loopSlug: 'keep-packages-fresh' });
  owner.dispose();
  application.service.backend.events.cutAll();
  // 'attached' asks only that the message is in the document. The default would ask for it to be
  // visible as well, and the dialog with the draft is still open at this point.
  await page.getByText("This loop doesn't exist, or was deleted").waitFor({ state: 'attached' });
  expect(await dialog().getByLabel('Initial Prompt').inputValue()).toBe('A long and careful prompt');
});
