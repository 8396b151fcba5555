// The user's settings for git and for an agent are in the environment of the next pod.

import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { onPosix } from '../tools/local-service/src/testing/on-posix.ts';
import { type Application, startApplication } from './harness/application.ts';

/**
 * The first two tests store settings through this one window, and the last starts a pod that must
 * find them in its environment. It can't pass without the other two.
 */
let application: Application;
let page: Page;

beforeAll(async () => {
  application = await startApplication();
  page = await application.window();
  await page.setViewportSize({ width: 1280, height: 800 });
  await application.signIn(page);
  await page.getByRole('link', { name: 'Settings' }).click();
});
afterAll(() => application?.end());

/**
 * `exact` keeps an entry apart from others whose names contain its own.
 */
const entry = (name: string) => page.getByRole('complementary').getByRole('button', { name, exact: true });
const main = () => page.getByRole('main');
const dialog = () => page.getByRole('dialog');
/**
 * `count` answers at once, so it is polled until the dialog has closed. The tests wait for this
 * before they use the page behind it.
 */
const gone = () => expect.poll(() => dialog().count()).toBe(0);

it('stores a token for git and makes it the default', async () => {
  await entry('Git Settings').click();
  await main().getByRole('button', { name: 'Add Credential' }).click();
  // Typed without a click: the dialog must focus the name by itself, Tab must lead to the token
  // and Enter must submit.
  await page.keyboard.type('Work');
  await page.keyboard.press('Tab');
  await page.keyboard.type('ghp_work');
  await page.keyboard.press('Enter');
  await gone();
  const choice = main().getByRole('button', { name: 'Work' });
  await choice.click();
  await expect.poll(() => choice.getAttribute('aria-pressed')).toBe('true');
});

it('gives an agent credentials and variables of its own', async () => {
  await entry('Agent Config').click();
  await entry('Codex CLI').click();
  await main().getByRole('button', { name: 'Add Custom Credentials' }).click();
  await page.keyboard.type('Mine');
  // The blanks are intended. The last test expects sk-mine directly before a plus sign, which a
  // blank kept at the end would prevent.
  await dialog().getByLabel('OpenAI API Key').fill(' sk-mine ');
  await page.keyboard.press('Enter');
  await gone();
  const profile = main().getByRole('listitem', { name: 'Mine' });
  // The last test picks no credentials or variables when it creates its pod, so it depends on
  // these being the default.
  await profile.getByRole('button', { name: 'Set as default' }).click();
  await profile.getByText('Default', { exact: true }).waitFor();

  // Without `exact`, this would match the button for custom credentials too.
  await main().getByRole('button', { name: 'Add', exact: true }).click();
  await page.keyboard.type('Loud');
  // Entered in small letters and listed as LOG_LEVEL, so the form puts names into capitals.
  await dialog().getByLabel('ENV_NAME').fill('log_level');
  await dialog().getByLabel('Value', { exact: true }).fill('debug');
  await page.keyboard.press('Enter');
  await gone();
  const group = main().getByRole('listitem', { name: 'Loud' });
  await group.getByText('LOG_LEVEL=debug').waitFor();
  await group.getByRole('button', { name: 'Set as default' }).click();
  await group.getByText('Default', { exact: true }).waitFor();
});

onPosix('finds them in a new pod', async () => {
  await page.getByRole('link', { name: 'Workspace' }).click();
  await entry('New Pod').click();
  await dialog().getByRole('combobox', { name: 'Select Agent' }).click();
  await page.getByRole('option', { name: 'Codex CLI' }).click();
  await dialog().getByRole('button', { name: 'Create Pod' }).click();
  await gone();
  // The click gives the terminal the focus; otherwise the keys would go elsewhere.
  await main().locator('.xterm-screen').click();
  // The typed line shows the names of the variables, not their values. The expected text can
  // therefore come only from the shell that has replaced them, in the order key, level, token.
  await page.keyboard.type('echo "$OPENAI_API_KEY+$LOG_LEVEL+$CORVANTILE_GIT_TOKEN"');
  await page.keyboard.press('Enter');
  await expect.poll(() => main().locator('.xterm-rows').textContent()).toContain('sk-mine+debug+ghp_work');
});
