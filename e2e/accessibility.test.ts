// Every page as assistive technology finds it, in a light and in a dark theme, and with the system's contrast colours.

import { readFile } from 'node:fs/promises';
import { createRequire } from 'node:module';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { type Application, startApplication } from './harness/application.ts';

const PAGES = [
  'workspace',
  'channels',
  'tickets',
  'blocks',
  'loops',
  'mesh',
  'infra?tab=runners',
  'infra?tab=repositories',
  'settings',
  'settings?tab=git',
  'settings?tab=agents/claude-code',
  'settings?tab=agent-credentials',
  'settings?tab=notifications',
  'settings?scope=organization&tab=general',
  'settings?scope=organization&tab=members',
  'settings?scope=organization&tab=api-keys',
  'settings?tab=support',
  'settings?scope=organization&tab=billing',
  'settings?scope=organization&tab=usage',
];

let application: Application;
let page: Page;
let axe: string;

beforeAll(async () => {
  axe = await readFile(createRequire(import.meta.url).resolve('axe-core/axe.min.js'), 'utf8');
  application = await startApplication();
  page = await application.window();
  await page.setViewportSize({ width: 1280, height: 800 });
  await application.signIn(page);
  const pods = page.getByRole('complementary');
  await pods.getByRole('button', { name: 'Scratch' }).click();
  await pods.getByRole('button', { name: 'Refund bug' }).click();
  await page.getByRole('button', { name: 'Approve' }).waitFor();
});
afterAll(() => application?.end());

interface Axe {
  run(what: object): Promise<{ violations: { id: string; nodes: { html: string }[] }[] }>;
}

/** What is wrong with the page on show. What programs print in a terminal is theirs. */
async function faults(): Promise<string[]> {
  await page.evaluate(axe);
  return page.evaluate(async () => {
    const { violations } = await (window as unknown as { axe: Axe }).axe.run({ exclude: ['.xterm'] });
    return violations.flatMap(({ id, nodes }) => nodes.map(({ html }) => `${id}: ${html.slice(0, 200)}`));
  });
}

it.each(['light', 'dark'])('finds nothing wrong with any page in the %s theme', async (theme) => {
  await page.evaluate((chosen) => localStorage.setItem('corvantile-theme', chosen), theme);
  await page.reload();
  for (const address of PAGES) {
    await page.evaluate((route) => {
      window.location.hash = `#/harbor-labs/${route}`;
    }, address);
    await page.getByRole('heading', { level: 1 }).waitFor({ state: 'attached' });
    // The check is about the loaded page, not about its placeholders.
    await expect.poll(() => page.getByText('Loading...', { exact: true }).count()).toBe(0);
    await expect.poll(faults, { message: address, interval: 500 }).toEqual([]);
  }
});

it("draws icons and the mesh in the system's contrast colours, whatever the theme", async () => {
  await page.emulateMedia({ forcedColors: 'active', colorScheme: 'dark' });
  await page.evaluate(() => {
    localStorage.setItem('corvantile-theme', 'light');
    window.location.hash = '#/harbor-labs/mesh';
  });
  await page.reload();
  await page.locator('.react-flow__background').waitFor();
  const colours = await page.evaluate(() => {
    const styleOf = (selector: string) => getComputedStyle(document.querySelector(selector) as Element);
    return {
      text: styleOf('body').color,
      ground: styleOf('body').backgroundColor,
      icon: styleOf('header svg').color,
      mesh: styleOf('.react-flow__background').backgroundColor,
    };
  });
  expect(colours.text).not.toBe(colours.ground);
  expect(colours).toMatchObject({ icon: colours.text, mesh: colours.ground });
});
