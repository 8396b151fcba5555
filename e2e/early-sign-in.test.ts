// The sign-in form takes typing before the application's code is there. Here the code loads when the test lets it.

import { readFile } from 'node:fs/promises';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { extname } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest';
import { type Application, startApplication } from './harness/application.ts';

/**
 * The built web client is served from disk, so it has to be built before these tests run.
 */
const PAGES = new URL('../clients/web/dist', import.meta.url);
const TYPES: Record<string, string> = { '.html': 'text/html', '.js': 'text/javascript', '.css': 'text/css' };

/** The application's own code waits for this. */
let code = Promise.withResolvers<void>();
/**
 * A request for a script such as `/index-abc.js` is held until `code` resolves; all else is
 * answered at once. The variable is read when the request arrives, so a promise put there later
 * holds the next load.
 */
const server = createServer(async ({ url = '' }, response) => {
  if (/\/index-[^/]*\.js$/.test(url)) await code.promise;
  const path = url === '/' ? '/index.html' : url;
  response.setHeader('content-type', TYPES[extname(path)] ?? 'application/octet-stream');
  response.end(await readFile(PAGES.pathname + path).catch(() => ''));
});

let application: Application;
let page: Page;

beforeAll(async () => {
  // Port 0 lets the system pick a free one. It must be known before the application starts,
  // because its address goes into the environment.
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  const { port } = server.address() as AddressInfo;
  // The very first load is not held; `beforeEach` waits for a living page before it holds
  // anything.
  code.resolve();
  const environment = { CORVANTILE_PAGES_URL: `http://127.0.0.1:${port}/` };
  application = await startApplication({ environment });
  page = await application.window();
  await page.getByLabel('Email').waitFor();
});
afterAll(async () => {
  // Lets go of a request that a failed test may have left waiting.
  code.resolve();
  await application?.end();
  server.close();
});

const isAlive = () => page.locator('#root[data-alive]').waitFor({ state: 'attached' });

/** Begins the page anew, up to where its code is missing. */
beforeEach(async () => {
  await isAlive();
  // Must come before the reload: the old promise is already resolved and would let the code
  // through.
  code = Promise.withResolvers();
  // The reload can tear down the context in which this call runs, so its rejection says nothing;
  // the next line waits for the outcome.
  await page.evaluate(() => location.reload()).catch(() => {});
  await page.locator('#root:not([data-alive]) #email').waitFor();
});

it('keeps what was typed, the field, the place in it and the server that it names', async () => {
  await expect.poll(() => page.evaluate(() => document.activeElement?.id)).toBe('email');
  await page.keyboard.type('ada@example.com');
  await page.keyboard.press('Tab');
  await page.keyboard.type('secret');
  // Puts the caret before the last letter, so the `-` typed once the code is there gives
  // `secre-t`. A caret moved to the end would give `secret-`.
  await page.keyboard.press('ArrowLeft');
  await page.evaluate(() => {
    // A mark on the element itself: it is lost if the field is replaced, even by one with the same
    // text.
    document.getElementById('password')!.dataset.same = 'yes';
  });

  code.resolve();
  await isAlive();
  await page.keyboard.type('-');
  const found = await page.evaluate(() => {
    const [email, password] = ['email', 'password'].map(
      (id) => document.getElementById(id) as HTMLInputElement,
    );
    return [email?.value, password?.value, password?.dataset.same, document.activeElement?.id];
  });
  expect(found).toEqual(['ada@example.com', 'secre-t', 'yes', 'password']);
  await page.getByText('· 127.0.0.1').waitFor();
  expect(await application.log()).not.toContain('drawn anew');
});

it('follows a link that was pressed too early', async () => {
  await page.getByText('Forgot password?').click();
  code.resolve();
  await expect.poll(() => page.url()).toContain('#/forgot-password');
  await page.evaluate(() => {
    // The next test reloads whatever address is open and then waits for the email field, so this
    // goes back to the form.
    location.hash = '#/login';
  });
});

it('signs in after Enter was pressed too early', async () => {
  await page.getByLabel('Email').fill(application.service.signIn.email);
  await page.getByLabel('Password').fill(application.service.signIn.password);
  // Nothing is pressed after the code arrives, so only this early Enter can lead to the workspace.
  await page.keyboard.press('Enter');
  code.resolve();
  await page.waitForURL(/workspace/);
});
