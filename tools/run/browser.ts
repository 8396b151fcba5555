// Makes sure that a browser is there in which the windows can run, and a display for the tests that need one.

import { spawnSync } from 'node:child_process';
import { findBrowser, WHICH_BROWSER } from '@corvantile/shell/find-browser.ts';
import { must } from './steps.ts';

const has = (program: string) => spawnSync('which', [program]).status === 0;

/** How this machine installs system packages without asking, if it does. */
function packageManager(): readonly string[] | undefined {
  if (process.platform !== 'linux' || !has('apt-get')) return undefined;
  if (process.getuid?.() === 0) return ['apt-get'];
  return has('sudo') && spawnSync('sudo', ['-n', 'true']).status === 0
    ? ['sudo', '-n', 'apt-get']
    : undefined;
}

async function installSystemPackages(names: readonly string[]): Promise<boolean> {
  const [program, ...first] = packageManager() ?? [];
  if (!program) return false;
  console.log(`Installing ${names.join(' and ')}…`);
  await must(program, [...first, 'update', '-qq']);
  await must(program, [...first, 'install', '-y', '-qq', '--no-install-recommends', ...names]);
  return true;
}

export async function ensureBrowser(): Promise<void> {
  if (findBrowser()) return;
  const installed = await installSystemPackages(['chromium', 'fonts-dejavu-core']).catch((failure: Error) => {
    console.error(failure.message);
    return false;
  });
  if (!installed || !findBrowser()) {
    throw new Error(`The windows need a browser, and none was found. Please install ${WHICH_BROWSER}.`);
  }
}

/** The virtual display on which tests see the windows as people do. */
export async function ensureVirtualDisplay(): Promise<void> {
  if (process.platform !== 'linux' || has('Xvfb')) return;
  if (!(await installSystemPackages(['xvfb'])))
    console.log('Xvfb is missing: tests on a display are left out.');
}
