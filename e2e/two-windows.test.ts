// Two windows of one user: they share the session and the organisation, and one of them is the primary window.

import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { type Application, startApplication } from './harness/application.ts';

/**
 * The tests run in order and share both windows. The last one closes the first window, so anything
 * that needs both has to come before it.
 */
let application: Application;
let first: Page;
let second: Page;

beforeAll(async () => {
  application = await startApplication();
  first = await application.window();
  await application.signIn(first);
  second = await application.openAnother(first);
});
afterAll(() => application?.end());

/**
 * The route without its "#": an address that ends in "#/login" gives "/login".
 */
const routes = (pages: Page[]) => pages.map((page) => new URL(page.url()).hash.slice(1));
/**
 * An evaluation takes a single argument, so the channel and its arguments travel as a pair and are
 * spread again inside the page. They have to be values that can be serialised.
 */
const invoke = (page: Page, channel: string, ...args: unknown[]) =>
  page.evaluate(([name, rest]) => window.desktopApi?.invoke(name, ...rest), [channel, args] as const);

it('an event of the service reaches both, and the state that it changed comes after it', async () => {
  // Both windows must be listening before the pod is created, or its first events would be missed.
  for (const page of [first, second]) {
    await page.evaluate(() => {
      const heard: string[] = [];
      // Kept on the window object, so that a later evaluation finds the same list. Events and
      // state changes go into one list, which therefore records their order.
      Object.assign(window, { heard });
      window.desktopApi?.onRealtimeEvent((json) => heard.push(JSON.parse(json).type));
      window.desktopApi?.onRealtimeStateSync((json) => heard.push(JSON.parse(json).domain));
    });
  }
  const [runner] = JSON.parse((await invoke(first, 'runnerFetchRunners')) as string).runners;
  const request = { runnerId: runner.id, agentSlug: runner.available_agents[0] };
  await invoke(first, 'podCreatePod', JSON.stringify(request));
  // Joined by spaces, the list contains "pod:status_changed pod" only where the change of the
  // domain "pod" comes directly after the event.
  for (const page of [first, second]) {
    await expect
      .poll(() => page.evaluate(() => (window as unknown as { heard: string[] }).heard.join(' ')))
      .toContain('pod:status_changed pod');
  }
});

it('the other window follows to another organisation, and both stay there', async () => {
  await first.getByRole('button', { name: 'Harbor Labs' }).click();
  await first.getByRole('menuitem', { name: 'Paper Boats' }).click();
  const both = ['/paper-boats/workspace', '/paper-boats/workspace'];
  await expect.poll(() => routes([first, second])).toEqual(both);
  const current = await invoke(first, 'authGetCurrentOrgJson');
  // Long enough for a window to fall back, or for the two to keep pulling each other to and fro,
  // which a check made at once would miss.
  await new Promise((resolve) => setTimeout(resolve, 1500));
  expect(routes([first, second])).toEqual(both);
  // Read from the first window before the wait and from the second after it, so one comparison
  // shows that both agree and that nothing changed meanwhile.
  expect(await invoke(second, 'authGetCurrentOrgJson')).toBe(current);
});

it('the primary window comes back from its minimised state when the application is started once more', async () => {
  // A page does not tell whether its window is minimised, so the state is set and read through the
  // DevTools protocol, by the id of the window.
  const browser = await first.context().newCDPSession(first);
  const { windowId } = await browser.send('Browser.getWindowForTarget');
  const state = async () => (await browser.send('Browser.getWindowBounds', { windowId })).bounds.windowState;
  await browser.send('Browser.setWindowBounds', { windowId, bounds: { windowState: 'minimized' } });
  // The minimised state must be reached before the second start; otherwise "normal" could be read
  // from before.
  await expect.poll(state).toBe('minimized');
  await application.startAgain();
  await expect.poll(state).toBe('normal');
});

it('the second window becomes the primary one when the first closes, and is signed out with it', async () => {
  expect(await invoke(second, 'window:isPrimary')).toBe(false);
  await invoke(first, 'authLogout');
  // The logout is called in the first window alone, and the second has to arrive at the login by
  // itself.
  await expect.poll(() => routes([second])).toEqual(['/login']);
  await first.close();
  // Polled, because the role passes on only after the first window has closed.
  await expect.poll(() => invoke(second, 'window:isPrimary')).toBe(true);
});
