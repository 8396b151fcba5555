// As `npm run dev` shows the pages: from their sources, with whatever is saved.

import { fileURLToPath } from 'node:url';
import type { ViteDevServer } from 'vite';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { serveSources } from '../clients/web/source-server.ts';
import { type Application, startApplication } from './harness/application.ts';

let application: Application;
let vite: ViteDevServer;
let address: string;

beforeAll(async () => {
  // The source server comes first because the application needs its address at the start.
  ({ vite, address } = await serveSources());
  application = await startApplication({ environment: { CORVANTILE_PAGES_URL: address } });
});
afterAll(async () => {
  await application?.end();
  await vite?.close();
});

it('an open window takes over a component that was saved, and keeps what was typed', async () => {
  const page = await application.window();
  const email = page.getByLabel('Email');
  await email.fill('half an add');
  // Waiting begins before the change is reported; otherwise the line could pass unnoticed.
  const updated = page.waitForEvent('console', (line) =>
    line.text().includes('hot updated: /src/pages/LoginPage'),
  );
  // Only reports a change to the server's watcher. The file itself stays as it is, so the working
  // copy is not touched.
  vite.watcher.emit(
    'change',
    fileURLToPath(new URL('../clients/web/src/pages/LoginPage.tsx', import.meta.url)),
  );
  await updated;
  expect(await email.inputValue()).toBe('half an add');
});

it('screens that open after a save belong to the same window', async () => {
  const page = await application.window();
  await application.signIn(page);
  await page.getByRole('link', { name: 'Settings' }).waitFor();
  const updated = page.waitForEvent('console', (line) => line.text().includes('hot updated'));
  vite.watcher.emit(
    'change',
    fileURLToPath(new URL('../clients/web/src/components/shell/ReminderArea.tsx', import.meta.url)),
  );
  // Settings is opened only after the update has arrived, so the screen appears in a window that
  // has already taken over a changed component.
  await updated;
  await page.getByRole('link', { name: 'Settings' }).click();
  await page.getByRole('radio', { name: 'Solarized Dark' }).waitFor();
});

it('other users and web pages get nothing else of the project, such as the data of the local service', async () => {
  const ask = (file: string) =>
    fetch(new URL(`/@fs${fileURLToPath(new URL(`../${file}`, import.meta.url))}?raw`, address), {
      headers: { origin: 'http://localhost:3000' },
    });
  const source = await ask('packages/state/package.json');
  // A source file is served, but without the header that browsers require before a page of another
  // origin may read the answer. The project's own `package.json` is refused outright.
  expect([source.status, source.headers.get('access-control-allow-origin')]).toEqual([200, null]);
  expect((await ask('package.json')).status).toBe(403);
});
