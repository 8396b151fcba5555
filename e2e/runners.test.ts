// This machine becomes a runner by one click, and a pod goes on where another one stopped.
import { execFileSync } from 'node:child_process';
import { copyFile, mkdir, mkdtemp, rm } from 'node:fs/promises';
import { hostname, tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { type Application, startApplication } from './harness/application.ts';

let application: Application;
let page: Page;
/**
 * Kept outside beforeAll because the teardown needs it twice: to stop the runner that was
 * registered there, and to delete the directory.
 */
let home: string;

beforeAll(async () => {
  // A home of its own, since a runner's registration lies there, and a system that starts its services.
  home = await mkdtemp(join(tmpdir(), 'corvantile-home-'));
  const programs = join(home, 'bin');
  await mkdir(programs);
  await copyFile(new URL('./harness/stand-in-systemctl.sh', import.meta.url), join(programs, 'systemctl'));
  application = await startApplication({
    environment: { HOME: home, PATH: `${programs}${delimiter}${process.env.PATH}` },
  });
  page = await application.window();
  await application.signIn(page);
  await page.getByRole('link', { name: 'Infra' }).click();
});

afterAll(async () => {
  // The runner is the system's, so the application leaves it running.
  const stop = ['--user', 'stop', 'corvantile-runner.service'];
  if (process.platform === 'linux') {
    // Called by its full path, as the test's own PATH lacks the directory, and with the same HOME
    // as the application had. It must run before the directory is deleted, since the program
    // itself lies in it.
    execFileSync(join(home, 'bin/systemctl'), stop, { env: { ...process.env, HOME: home } });
  }
  await application?.end();
  // Comes last, when neither the runner nor the application uses the directory any more.
  await rm(home, { recursive: true, force: true });
});

const main = () => page.getByRole('main');
const thisMac = () => page.getByRole('region', { name: 'This computer' });

it.runIf(process.platform === 'linux')('makes this machine a runner, and lets it go', async () => {
  await thisMac().getByRole('button', { name: 'Register This Computer' }).click();
  await thisMac().getByText('active').waitFor();
  // The runner is listed under the name of the machine, which the test asks for itself, so it
  // works on any host.
  await thisMac().getByRole('button', { name: hostname() }).click();
  await main().getByRole('heading', { name: hostname() }).waitFor();
  await main().getByText('Online').waitFor();

  await main().getByRole('button', { name: 'Edit' }).click();
  await page.getByLabel('Description').fill('Under the desk');
  await page.keyboard.press('Enter');
  await main().getByText('Under the desk').waitFor();

  await main().getByRole('button', { name: 'Delete' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).click();
  // With the runner gone, the view falls back to another one.
  await main().getByRole('heading', { name: 'harbor-build-01' }).waitFor();
  await thisMac().getByText('syncing with server').waitFor();
});

// Relies on beforeAll alone, since the test above is skipped on other systems.
it('resumes a stopped pod in the workspace', async () => {
  await page.getByRole('button', { name: 'harbor-build-01' }).click();
  await main().getByRole('tab', { name: 'Pods' }).click();
  await main().getByRole('button', { name: 'Refresh Sandbox Status' }).click();
  await main().getByRole('button', { name: 'Resume' }).first().click();
  await page.getByRole('dialog').getByRole('button', { name: 'Resume' }).click();
  await expect.poll(() => page.url()).toContain('/harbor-labs/workspace');
  // A pod shows either a terminal or an agent's panel; either one proves that it has opened.
  await page.locator('.xterm, [data-agent-panel]').first().waitFor();
});
