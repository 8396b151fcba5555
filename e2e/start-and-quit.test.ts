// The application from its start to its end, in windows on a display as users have them.

import { fileURLToPath } from 'node:url';
import { findBrowser } from '@corvantile/shell/find-browser.ts';
import { afterAll, beforeAll, expect } from 'vitest';
import { onPosix as it } from '../tools/local-service/src/testing/on-posix.ts';
import { type Application, startApplication } from './harness/application.ts';

/**
 * One application serves the whole file, and the tests build on each other in order: the second
 * opens a window that the third counts on, and the last one quits the application.
 */
let application: Application;

beforeAll(async () => {
  application = await startApplication({
    onDisplay: true,
    environment: {
      BROWSER_PATH: fileURLToPath(new URL('./harness/slow-browser.sh', import.meta.url)),
      REAL_BROWSER: findBrowser()!,
    },
  });
});
// If the start itself failed, nothing was assigned, and there is nothing to end.
afterAll(() => application?.end());

/**
 * Gives one entry per open window. A window without the desktop API yields undefined instead of an
 * error.
 */
const apiUrls = () =>
  Promise.all(application.windows().map((page) => page.evaluate(() => window.desktopApi?.apiUrl)));

it('shows its window on the chosen service', async () => {
  const page = await application.window();
  expect(await page.title()).toBe('Corvantile');
  await expect.poll(() => new URL(page.url()).hash).toContain('/login');
  expect(await apiUrls()).toEqual([application.service.address]);
  // Nothing of the browser's own, such as a warning, stands above the page.
  expect(await page.evaluate(() => innerHeight - outerHeight)).toBe(0);
});

it('opens a second window by the menu', async () => {
  const first = await application.window();
  const second = await application.windowOpenedBy(() => first.keyboard.press('ControlOrMeta+n'));
  expect(await second.evaluate(() => window.desktopApi?.ephemeralLayout)).toBe(true);
  expect(await second.evaluate(() => window.desktopApi?.invoke('window:isPrimary'))).toBe(false);
});

it('takes every window to another server, and back there when the browser has crashed', async () => {
  const page = await application.window();
  const customUrl = application.service.address.replace('127.0.0.1', 'localhost');
  // The window reloads while the call is under way, so its answer may never come.
  await page
    .evaluate(
      (url) => window.desktopApi?.serverConfig.set({ kind: 'custom', customLabel: 'Mine', customUrl: url }),
      customUrl,
    )
    .catch(() => {});
  // An evaluation fails while its page reloads. The empty list put in its place equals nothing
  // expected, so the poll goes on. Two entries are wanted because the test before left a second
  // window open.
  await expect.poll(() => apiUrls().catch(() => [])).toEqual([customUrl, customUrl]);
  await application.crashBrowser();
  await expect.poll(() => apiUrls().catch(() => [])).toEqual([customUrl, customUrl]);
});

it('delivers a link that the system hands to a second start', async () => {
  const page = await application.window();
  // The callback runs inside the page, out of the test's reach, so it writes the link into the
  // title, where the poll below can read it.
  await page.evaluate(() => {
    window.desktopApi?.onOAuthCallback((url) => {
      document.title = url;
    });
  });
  const link = 'corvantile://auth/callback?error=refused';
  await application.startAgain(link);
  await expect.poll(() => page.title()).toBe(link);
  // The link must reach the window, but its query must not end up in the log.
  expect(await application.log()).not.toContain('error=refused');
});

it('quits by its keys, with nothing left running', async () => {
  const page = await application.window();
  // The window may be gone before the key is up again.
  await page.keyboard.press('ControlOrMeta+q').catch(() => {});
  expect(await application.ended()).toBe(0);
});
