// Navigation by pointer and by keyboard; and everything is as it was after a restart.

import type { UpdaterSnapshot } from '@corvantile/host-contract/updater-snapshot.ts';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { pods } from '../tools/local-service/src/records/pods.ts';
import { type Application, startApplication } from './harness/application.ts';

/**
 * Later tests go on from what earlier ones left: the width of the side bar, the organisation and
 * the language. The restart puts a new page into `page`.
 */
let application: Application;
let page: Page;

beforeAll(async () => {
  application = await startApplication();
  page = await application.window();
  // A fixed size gives the pointer positions and widths below the same meaning on every machine.
  await page.setViewportSize({ width: 1280, height: 800 });
  await application.signIn(page);
  await page.waitForURL(/harbor-labs\/workspace$/);
});
afterAll(() => application?.end());

/**
 * The address within the application is the hash without its `#`: `…#/harbor-labs/tickets` gives
 * `/harbor-labs/tickets`.
 */
const route = () => new URL(page.url()).hash.slice(1);
const arrivesAt = (address: string) => expect.poll(route).toBe(address);
const activity = (name: string) => page.getByRole('navigation').first().getByRole('link', { name });
const panelTitle = () => page.getByRole('complementary').getByRole('heading').first().innerText();
const focused = () => page.evaluate(() => document.activeElement?.getAttribute('aria-label'));
/**
 * Gathers what a restart has to preserve, so that one comparison before it and one after it cover
 * everything.
 */
const look = async () => ({
  organization: await page.getByRole('navigation').getByRole('button').first().getAttribute('aria-label'),
  language: await page.locator('html').getAttribute('lang'),
  solarizedDark: await page.evaluate(() => document.documentElement.classList.contains('solarized-dark')),
  sideBar: (await page.getByRole('complementary').boundingBox())?.width,
});

/** Opens the palette, types without waiting for it, and takes the row that is chosen then. */
async function find(text: string, row: string | RegExp): Promise<void> {
  await page.keyboard.press('ControlOrMeta+k');
  await page.keyboard.type(text);
  // Enter takes the row that is selected at that moment, so the expected one has to be selected
  // first; otherwise an earlier result could be taken.
  await page.getByRole('option', { name: row, selected: true }).waitFor();
  await page.keyboard.press('Enter');
}

it('an activity brings its address, its panel and its title', async () => {
  for (const [name, address] of [
    ['Channels', '/harbor-labs/channels'],
    ['Loops', '/harbor-labs/loops/nightly-review'],
    ['Infra', '/harbor-labs/infra?tab=runners&id=1'],
    ['Tickets', '/harbor-labs/tickets'],
  ] as const) {
    await activity(name).click();
    await arrivesAt(address);
    await expect.poll(panelTitle).toBe(name);
  }
});

it('the palette leads to a command, a ticket and a pod, without the pointer', async () => {
  // 'kanban' isn't part of the label, so the palette has to find the command by more than what it
  // shows. 'summer rel' below is only a part of a title.
  await find('kanban', 'Go to Tickets');
  await arrivesAt('/harbor-labs/tickets');
  await find('summer rel', 'Plan the summer release');
  await arrivesAt('/harbor-labs/tickets/TASK-1');

  const pod = pods(application.service.backend.store).find(({ alias }) => alias === 'Seat map');
  // The first eight characters of the key are enough to find the pod, though the row shows its
  // alias.
  await find(pod?.podKey.slice(0, 8) ?? '', 'Seat map');
  await arrivesAt('/harbor-labs/workspace');
  await page.getByRole('main').getByText('Seat map').first().waitFor();
});

it('the side bar keeps within its limits, and after collapsing it by keyboard the focus is on the button that opens it again', async () => {
  const width = async () => (await page.getByRole('complementary').boundingBox())?.width;
  const grip = page.getByRole('separator', { name: 'Workspace' });
  // Where the pointer lets go, and the width that follows. 20 and 1200 lie beyond the limits and
  // stop at 200 and 400; 448 lies between them and gives 304, which is 144 less than the position
  // of the pointer.
  for (const [target, reached] of [
    [20, 200],
    [1200, 400],
    [448, 304],
  ] as const) {
    await grip.hover();
    await page.mouse.down();
    await page.mouse.move(target, 400, { steps: 3 });
    await page.mouse.up();
    expect(await width()).toBe(reached);
  }
  // One press adds 16 pixels: 304 becomes 320. The restart test below expects this width.
  await grip.press('ArrowRight');
  await expect.poll(width).toBe(320);
  await page.getByRole('button', { name: 'Collapse sidebar' }).focus();
  await page.keyboard.press('Enter');
  await expect.poll(focused).toBe('Expand sidebar');
  // Pressed without moving the focus, so it works only because the focus went to the button that
  // took the place of the other.
  await page.keyboard.press('Enter');
  await expect.poll(focused).toBe('Collapse sidebar');
});

it('a restart opens the same activity of the same organisation, in the same language, theme and width', async () => {
  await page.getByRole('button', { name: 'Harbor Labs' }).press('Enter');
  await page.getByRole('menuitem', { name: 'Paper Boats' }).press('Enter');
  await arrivesAt('/paper-boats/workspace');
  await activity('Settings').press('Enter');
  await page.getByRole('radio', { name: 'Solarized Dark' }).press(' ');
  await page.getByLabel('Display Language').selectOption('日本語');
  // The labels are Japanese from here on, but this one is still found as 'Loops'.
  await activity('Loops').press('Enter');
  await arrivesAt('/paper-boats/loops');
  const chosen = { organization: 'Paper Boats', language: 'ja', solarizedDark: true, sideBar: 320 };
  expect(await look()).toEqual(chosen);

  // Quitting can close the page before the key press is answered. The rejection is expected then,
  // and the next line checks that the application has really ended.
  await page.keyboard.press('ControlOrMeta+q').catch(() => {});
  await application.ended();
  await application.open();
  // The old page went with the old application. The tests that follow need the new one, and its
  // size has to be set again. Nobody signs in here: the session has to survive as well.
  page = await application.window();
  await page.setViewportSize({ width: 1280, height: 800 });
  await arrivesAt('/paper-boats/loops');
  expect(await look()).toEqual(chosen);
});

it('the window speaks a language as soon as it is chosen', async () => {
  // The language is still Japanese after the restart. The list is found by its element below,
  // because its label changes with each choice.
  await activity('設定').click();
  await page.locator('select').selectOption('Deutsch');
  await activity('Einstellungen').waitFor();
  await page.locator('select').selectOption('English');
  await activity('Settings').waitFor();
});

it('a downloaded update is offered until it is dismissed, and again when there is a newer one', async () => {
  // Such a script runs at each load from now on, hence the reload below. It wraps the bridge's
  // subscription to get hold of the page's own handler, through which the test can then announce
  // updates.
  await page.addInitScript(() => {
    // After the bridge, before the page's own code.
    document.addEventListener(
      'readystatechange',
      () => {
        const api = window.desktopApi;
        if (!api) return;
        const subscribe = api.onUpdaterSnapshot;
        api.onUpdaterSnapshot = (handler) => {
          // The handler is kept on the window for `push`, and also passed on, so that the page
          // gets the result of its subscription as usual.
          Object.assign(window, { pushSnapshot: handler });
          return subscribe(handler);
        };
      },
      { once: true },
    );
  });
  await page.reload();
  const push = (snapshot: UpdaterSnapshot) =>
    page.evaluate(
      (pushed) => (window as unknown as { pushSnapshot(s: UpdaterSnapshot): void }).pushSnapshot(pushed),
      snapshot,
    );
  const ready = (availableVersion: string) =>
    push({ state: 'ready', percent: 100, availableVersion, error: null });
  const offer = (version: string) =>
    page.getByRole('button', { name: `A new version (v${version}) is ready` });

  // The page has to be up again first; before that, there may be no `pushSnapshot` to call.
  await activity('Settings').waitFor();
  await ready('2.1.0');
  await offer('2.1.0').hover();
  await page.getByRole('button', { name: 'Dismiss', exact: true }).click();
  await offer('2.1.0').waitFor({ state: 'detached' });
  // Dismissing counts for one version: 2.1.0 is announced again and has to stay away, while 2.2.0
  // is offered. Waiting for the second offer gives the first one time to appear wrongly.
  await ready('2.1.0');
  await ready('2.2.0');
  await offer('2.2.0').waitFor();
  expect(await offer('2.1.0').count()).toBe(0);
});

it('below 768 pixels there are tabs instead of the activity bar', async () => {
  // The last width with tabs; 768 at the end is the first with the activity bar.
  await page.setViewportSize({ width: 767, height: 800 });
  const tabs = page.getByRole('navigation');
  // The whole list is compared, in its order. 'Infra' isn't in it and is reached through 'More'.
  await expect
    .poll(() => tabs.locator('a, button').allInnerTexts())
    .toEqual(['Channels', 'Mesh', 'Workspace', 'Tickets', 'More']);
  await tabs.getByRole('button', { name: 'More' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Infra' }).click();
  await arrivesAt('/paper-boats/infra?tab=runners');
  await page.setViewportSize({ width: 768, height: 800 });
  await activity('Infra').waitFor();
});
