// A repository is imported and gets what agents need in it, or can't be cloned; the code host reports a merge request to a pod's panel.
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { type Application, startApplication } from './harness/application.ts';

/**
 * One application serves the three tests in order. The first two start in the list of repositories
 * that beforeAll opened; the second ends in the workspace, so the third finds its own way back.
 */
let application: Application;
let page: Page;

beforeAll(async () => {
  application = await startApplication();
  page = await application.window();
  await application.signIn(page);
  await page.getByRole('link', { name: 'Infra' }).click();
  await page.getByRole('tab', { name: 'Repositories' }).click();
});
// If the start failed there is nothing to end, and `application` is undefined.
afterAll(() => application?.end());

const main = () => page.getByRole('main');
const dialog = () => page.getByRole('dialog');
/**
 * The heading of the first level names the repository whose details are shown, so waiting for it
 * tells that a selection has taken effect.
 */
const title = (name: string) => main().getByRole('heading', { name, level: 1 });

it('imports a repository, gives it a skill and an MCP server, and deletes it', async () => {
  // Shown without a click. The same repository is expected again after the deletion, when the
  // selected one is gone.
  await title('booking-web').waitFor();
  await page.getByRole('button', { name: 'Import Repository' }).click();
  await dialog().getByRole('button', { name: 'Harbor on GitHub' }).click();
  await dialog().getByRole('button', { name: 'harbor-labs/tide-tables' }).click();
  await dialog().getByLabel('Ticket Prefix').fill('tide');
  await page.keyboard.press('Enter');
  // The name may be part of a longer one, such as harbor-labs/tide-tables, and may match several
  // buttons; a click on more than one match would throw, hence `first`.
  await page.getByRole('button', { name: 'tide-tables', exact: false }).first().click();
  await title('tide-tables').waitFor();
  // Typed as tide, shown as TIDE: with `exact` the case counts, so this proves that the prefix was
  // put into capitals.
  await main().getByText('TIDE', { exact: true }).waitFor();

  await main().getByRole('tab', { name: 'Extensions' }).click();
  await main().getByRole('button', { name: 'Add: Organization Installed' }).click();
  await dialog().getByRole('button', { name: 'Install: Write tests' }).click();
  await main().getByRole('listitem', { name: 'write-tests' }).waitFor();

  await main().getByRole('tab', { name: 'MCP Servers' }).click();
  await main().getByRole('button', { name: 'Add: My Installations' }).click();
  await dialog().getByRole('button', { name: 'Select: SQL database' }).click();
  // Checked before the required field is filled, since the connection string is what makes the
  // installation possible. After that, Enter submits the form.
  expect(await dialog().getByRole('button', { name: 'Install' }).isDisabled()).toBe(true);
  await dialog().getByLabel('Connection string').fill('postgres://tides');
  await page.keyboard.press('Enter');
  const server = main().getByRole('listitem', { name: 'SQL database' });
  await server.getByRole('switch').click();
  // `isChecked` reads the state once, so it is polled until the click has taken effect. One click
  // must end in off, which means that a new server starts switched on.
  await expect.poll(() => server.getByRole('switch').isChecked()).toBe(false);

  await main().getByRole('button', { name: 'Delete', exact: true }).click();
  await dialog().getByRole('button', { name: 'Delete' }).click();
  await title('booking-web').waitFor();
  // `count` doesn't wait either. The title can change before the list does, so the list is polled
  // until the entry has left it.
  await expect.poll(() => page.getByRole('button', { name: 'harbor-labs/tide-tables' }).count()).toBe(0);
});

it('sets up a webhook by hand, and a merge request arrives on the panel of its pod', async () => {
  await page.getByRole('button', { name: 'harbor-labs/fares-api' }).click();
  await main().getByRole('button', { name: 'Show Webhook Configuration' }).click();
  // Finds the value by the label of its group. Address and secret are read from the screen, so the
  // request further down uses just what a user would copy into the code host.
  const textIn = (label: string) => main().getByRole('group', { name: label }).locator('code').innerText();
  const [address, secret] = [await textIn('Webhook URL'), await textIn('Secret')];
  await main().getByRole('button', { name: "I've configured it" }).click();
  await main().getByText('Registered', { exact: true }).first().waitFor();

  await page.getByRole('link', { name: 'Workspace' }).click();
  await page.getByRole('button', { name: 'Refund bug' }).click();
  await page.getByRole('button', { name: 'Delivery' }).click();
  // The panel is open and filled before the request is sent. The merge request therefore has to
  // reach a panel that is already on the screen.
  await main().getByText('API-4: Refund to the card that paid').waitFor();
  // The branch starts with the key of the pod's ticket in small letters, api-4 for API-4. Nothing
  // else in the body refers to the ticket or the pod.
  const delivery = { iid: 977, title: 'Refund twice, charge once', source_branch: 'api-4-refunds' };
  const { status } = await fetch(address, {
    method: 'POST',
    headers: { 'content-type': 'application/json', 'x-webhook-token': secret },
    body: JSON.stringify(delivery),
  });
  // Checked first, so that a refused request fails here with its status and not later as a wait
  // that runs out.
  expect(status).toBe(204);
  await main().getByText('Refund twice, charge once').waitFor();
});

it('tells why the repository of a pod could not be cloned', async () => {
  await page.getByRole('link', { name: 'Infra' }).click();
  await page.getByRole('tab', { name: 'Repositories' }).click();
  await page.getByRole('button', { name: 'Import Repository' }).click();
  await dialog().getByRole('button', { name: 'Enter Manually' }).click();
  // A path that doesn't exist makes git fail at once and without a network. The import itself
  // succeeds, as the entry in the list shows; the failure comes when a pod needs the clone.
  await dialog().getByLabel('Clone URL').fill('file:///no/such/project');
  await dialog().getByLabel('Repository Name').fill('engine');
  await dialog().getByLabel('Slug').fill('ada/engine');
  await dialog().getByRole('button', { name: 'Continue' }).click();
  await dialog().getByRole('button', { name: 'Import Repository' }).click();
  await page.getByRole('button', { name: 'ada/engine' }).waitFor();

  await page.getByRole('link', { name: 'Workspace' }).click();
  await page.getByRole('button', { name: 'New Pod' }).first().click();
  await dialog().getByRole('combobox', { name: 'Select Agent' }).click();
  await page.getByRole('option', { name: 'Claude Code' }).click();
  await dialog().getByRole('button', { name: 'Advanced Options' }).click();
  // The choice of a repository lies under the advanced options, which must be unfolded first.
  await dialog().getByRole('combobox', { name: 'Select Repository' }).click();
  await page.getByRole('option', { name: 'ada/engine' }).click();
  await dialog().getByRole('button', { name: 'Create Pod' }).click();
  // The notification names the repository, engine, and not the slug ada/engine.
  await page.getByText('engine could not be cloned').waitFor();
  // The pod's pane has closed; the notification opens it again.
  await page.getByRole('button', { name: '→' }).click();
  await main()
    .getByRole('alert')
    .getByText("'/no/such/project' does not appear to be a git repository")
    .waitFor();
});
