// A pod from its creation by keyboard alone to its end: named, shared, looked at, terminated.

import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { type Application, startApplication } from './harness/application.ts';

let application: Application;
let page: Page;

beforeAll(async () => {
  application = await startApplication();
  page = await application.window();
  // The rows are looked for in the side panel of the wide layout. Tests that make the window
  // narrow set this size again before they end.
  await page.setViewportSize({ width: 1280, height: 800 });
  await application.signIn(page);
});
afterAll(() => application?.end());

/**
 * These are functions because the page exists only after the setup. Each call builds a locator on
 * the page of that moment.
 */
const row = (name: string) => page.getByRole('complementary').getByRole('button', { name });
const panel = () => page.getByRole('main').locator('section').last();
const terminal = () => page.getByRole('main').locator('.xterm-rows, .xterm-screen').first();

/** Moves on by keyboard until the control has the focus. */
async function tabTo(role: 'button' | 'combobox' | 'textbox', name: string): Promise<void> {
  const control = page.getByRole('dialog').getByRole(role, { name, exact: true });
  // The focus is checked before each press, so a control that has it already costs no Tab. At most
  // 39 presses can lead to a hit; after that the test fails with the name of the control. A check
  // that throws counts as "not yet".
  for (let presses = 0; presses < 40; presses++) {
    if (await control.evaluate((element) => element === document.activeElement).catch(() => false)) return;
    await page.keyboard.press('Tab');
  }
  throw new Error(`The keyboard never reaches "${name}".`);
}

/** Opens the drop-down that has the focus and goes to the option by its first letters. */
async function choose(option: string): Promise<void> {
  await page.keyboard.press('Enter');
  const target = page.getByRole('option', { name: option });
  for (let presses = 0; presses < 20; presses++) {
    // The focus stays where it is while the list is open, and the attribute names the highlighted
    // option. ArrowDown is pressed until that id is the id of the wanted option, and Enter then
    // takes it.
    const id = await page.evaluate(() => document.activeElement?.getAttribute('aria-activedescendant'));
    if (id === (await target.getAttribute('id'))) break;
    await page.keyboard.press('ArrowDown');
  }
  await page.keyboard.press('Enter');
}

it('creates a pod from agent, runner, repository and branch, by keyboard alone', async () => {
  // The focus is set directly, without a click, so that the pointer plays no part in this test.
  await row('New Pod').focus();
  await page.keyboard.press('Enter');
  await page.getByRole('combobox', { name: 'Select Agent' }).waitFor();
  await tabTo('combobox', 'Select Agent');
  await choose('Claude Code');
  await tabTo('textbox', 'Initial Prompt');
  await page.keyboard.type('Sort the fares');
  await tabTo('button', 'Advanced Options');
  // This opens the section with runner, repository and branch, which the next steps reach by Tab.
  await page.keyboard.press('Enter');
  await tabTo('combobox', 'Select Runner');
  await choose('mira-laptop');
  await tabTo('combobox', 'Select Repository');
  await choose('harbor-labs/fares-api');
  await tabTo('textbox', 'Branch');
  // Selecting everything first makes the typed name replace whatever the field holds instead of
  // being added to it.
  await page.keyboard.press('ControlOrMeta+a');
  await page.keyboard.type('sort-fares');
  await tabTo('button', 'Create Pod');
  await page.keyboard.press('Enter');

  await expect.poll(() => page.getByRole('dialog').count()).toBe(0);
  // A user who types at once must not press "New Pod" again.
  await page.keyboard.press('Space');
  await terminal().waitFor();
  // The count doesn't wait for anything. Checked after the terminal has appeared, it also covers a
  // dialog that Space would have opened in the meantime.
  expect(await page.getByRole('dialog').count()).toBe(0);
  await panel().getByRole('button', { name: 'Info' }).click();
  const details = panel();
  await details.getByText('sort-fares').waitFor();
  await details.getByText('harbor-labs/fares-api').waitFor();
  await details.getByText('mira-laptop').waitFor();
});

it('names the pod and shares it, from its menu', async () => {
  const menuItem = (name: string) => page.getByRole('menuitem', { name });
  // The pod still goes by the name of its agent here. From the rename on, this test and the last
  // one find it as "Fares in order".
  await row('Claude Code').first().click({ button: 'right' });
  await menuItem('Rename').click();
  // The keys go to whatever has the focus, so choosing "Rename" must have put it into the name
  // field.
  await page.keyboard.type('  Fares in order ');
  await page.keyboard.press('Enter');
  await row('Fares in order').click({ button: 'right' });

  await menuItem('Share').click();
  const dialog = page.getByRole('dialog', { name: 'Share' });
  await dialog.getByRole('combobox', { name: 'User' }).click();
  await dialog.getByRole('option', { name: 'Jonas' }).click();
  await dialog.getByRole('button', { name: 'Share', exact: true }).click();
  await dialog.getByRole('listitem').filter({ hasText: 'jonas@harbor.example' }).waitFor();
  await dialog.getByRole('combobox', { name: 'User' }).click();
  // Someone who has the pod already must not be offered again. The list item above shows that the
  // sharing is done before the options are counted.
  expect(await dialog.getByRole('option', { name: 'Jonas' }).count()).toBe(0);
  // The first Escape closes the list of users, the second one the dialog.
  await page.keyboard.press('Escape');
  await page.keyboard.press('Escape');
  await expect.poll(() => dialog.count()).toBe(0);
  // The next key lands in the terminal again, in which the user was working.
  const focused = () => page.evaluate(() => document.activeElement?.getAttribute('aria-label'));
  await expect.poll(focused).toBe('Terminal input');
});

it('says why a pod could not be created, and keeps what was chosen', async () => {
  // Only one request fails, with the message that the alert has to show further down. Later
  // requests to create a pod would get through.
  application.service.backend.failures.add({
    path: 'PodService/CreatePod',
    failure: { kind: 'error', status: 429, code: 'RESOURCE_EXHAUSTED', message: 'Every runner is full' },
    times: 1,
  });
  await row('New Pod').click();
  // The agent of the last pod is chosen already, and its task comes next.
  const prompt = page.getByRole('textbox', { name: 'Initial Prompt' });
  const hasFocus = () => prompt.evaluate((element) => element === document.activeElement);
  // The focus moves some time after the click, so it is polled. Typing earlier could send the
  // first letters elsewhere.
  await expect.poll(hasFocus).toBe(true);
  await page.keyboard.type('Once more');
  await page.getByRole('button', { name: 'Create Pod' }).click();
  await page.getByRole('alert').getByText('Every runner is full').waitFor();
  expect(await prompt.inputValue()).toBe('Once more');
  // A narrow window has another frame; what was written stays in the dialog.
  await page.setViewportSize({ width: 700, height: 800 });
  // "More" in the navigation is the sign that the narrow layout is there. Without this wait the
  // next check could still be looking at the wide one.
  await page.getByRole('navigation').getByText('More').waitFor();
  expect(await prompt.inputValue()).toBe('Once more');
  await page.setViewportSize({ width: 1280, height: 800 });
  // One key doesn't take it away, and the question gives the focus back.
  await prompt.focus();
  // The caret goes to the end so that the words typed after the question are added there: "Once
  // more" becomes "Once more, please".
  await page.keyboard.press('End');
  // With text in the dialog, Escape brings up a question instead of closing it. The first round
  // answers "Keep editing", the second one "Discard".
  await page.keyboard.press('Escape');
  await page.getByRole('button', { name: 'Keep editing' }).click();
  await expect.poll(hasFocus).toBe(true);
  await page.keyboard.type(', please');
  expect(await prompt.inputValue()).toBe('Once more, please');
  await page.keyboard.press('Escape');
  await page.getByRole('button', { name: 'Discard' }).click();
  await expect.poll(() => page.getByRole('dialog').count()).toBe(0);
});

it('keeps what was written for a new pod while the window shows another organisation', async () => {
  const prompt = page.getByRole('textbox', { name: 'Initial Prompt' });
  const goTo = (organization: string) =>
    page.evaluate((slug) => {
      // Changing only the hash moves within the running page. Nothing is reloaded, so the text has
      // to outlast the switch, not a restart.
      window.location.hash = `#/${slug}/workspace`;
    }, organization);
  await row('New Pod').click();
  await prompt.fill('Half a task');
  await goTo('paper-boats');
  // The button with the organisation's name shows that the switch has happened. Only then does a
  // count of zero dialogs mean something.
  await page.getByRole('button', { name: 'Paper Boats' }).waitFor();
  expect(await page.getByRole('dialog').count()).toBe(0);
  await goTo('harbor-labs');
  await page.getByRole('button', { name: 'Harbor Labs' }).waitFor();
  await row('New Pod').click();
  expect(await prompt.inputValue()).toBe('Half a task');
  await page.getByRole('button', { name: 'Cancel' }).click();
});

it('stays open for screen readers too when the window in which it was opened gets wide and narrow again', async () => {
  await page.setViewportSize({ width: 700, height: 800 });
  // In the narrow layout "New Pod" is reached through this panel, so the dialog is opened from a
  // part that the wide layout replaces.
  await page.getByRole('button', { name: 'Workspace Panel' }).click();
  await page.getByRole('button', { name: 'New Pod' }).click();
  const dialog = page.getByRole('dialog', { name: 'Create New Pod' });
  await dialog.waitFor();
  await page.setViewportSize({ width: 1280, height: 800 });
  // An open dialog hides the rest of the page from screen readers, and a search by role skips what
  // is hidden. The navigation is therefore asked for with hidden elements included.
  await page.getByRole('navigation', { includeHidden: true }).getByText('Blocks').waitFor();
  await page.setViewportSize({ width: 700, height: 800 });
  await page.getByRole('navigation', { includeHidden: true }).getByText('More').waitFor();
  // Here hidden elements are left out on purpose of the check: if the dialog itself were hidden
  // from screen readers after the two changes, this button would not be found.
  await dialog.getByRole('button', { name: 'Cancel' }).click();
  await page.setViewportSize({ width: 1280, height: 800 });
});

it('terminates the pod and closes its pane', async () => {
  await row('Fares in order').click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Terminate' }).click();
  // The menu item only asks. The button of the same name in the dialog confirms, and the row and
  // the terminal must then both go.
  await page.getByRole('dialog').getByRole('button', { name: 'Terminate' }).click();
  await expect.poll(() => row('Fares in order').count()).toBe(0);
  await expect.poll(() => terminal().count()).toBe(0);
});
