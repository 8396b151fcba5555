// An organisation gets a plan, paid for in the system's browser, and sees what its agents consume.
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect } from 'vitest';
import { onPosix as it } from '../tools/local-service/src/testing/on-posix.ts';
import { type Application, startApplication } from './harness/application.ts';
import { SystemBrowser } from './harness/system-browser.ts';

const browser = new SystemBrowser();
let application: Application;
let page: Page;

beforeAll(async () => {
  application = await startApplication({ environment: browser.environment });
  page = await application.window();
  await application.signIn(page);
});

afterAll(async () => {
  await application?.end();
  browser.end();
});

const button = (name: string) => page.getByRole('main').getByRole('button', { name });
const openTab = async (name: string) => {
  await page.getByRole('link', { name: 'Settings' }).click();
  await page.getByRole('tab', { name: 'Organization' }).click();
  await page.getByRole('complementary').getByText(name, { exact: true }).click();
};

it('pays for a first plan outside, and finds it when it is back', async () => {
  await page.getByRole('navigation').getByRole('button', { name: 'Harbor Labs' }).click();
  await page.getByRole('menuitem', { name: 'Low Tide' }).click();
  await page.getByRole('button', { name: 'Low Tide' }).waitFor();
  await openTab('Billing');
  await button('Select a Plan').click();
  await page.getByRole('listitem', { name: 'Team' }).getByRole('button').click();
  await button('More seats').click();
  await button('Proceed to Payment').click();

  const payment = await fetch(await browser.nextAddress(), {
    method: 'POST',
    body: new URLSearchParams({ pay: 'yes' }),
  });
  expect(await payment.text()).toContain('Go back to the application');
  await page.evaluate(() => window.dispatchEvent(new Event('focus')));
  await page.getByText('Payment successful!').waitFor();
  await page.getByText('1 / 2', { exact: true }).waitFor();
});

it('shows what one agent has consumed', async () => {
  await page.getByRole('navigation').getByRole('button', { name: 'Low Tide' }).click();
  await page.getByRole('menuitem', { name: 'Harbor Labs' }).click();
  await page.getByRole('button', { name: 'Harbor Labs' }).waitFor();
  await openTab('Token Usage');
  const users = page.getByRole('table', { name: 'Usage by User' }).getByRole('row');
  await expect.poll(() => users.count()).toBe(8);
  await button('Agent: All Agents').click();
  await page.keyboard.type('codex');
  await page.keyboard.press('Enter');
  await expect.poll(() => users.count()).toBe(3);
  await page.getByRole('img', { name: 'Usage by Agent' }).getByText('codex-cli').waitFor();
});
