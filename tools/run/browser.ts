// Makes sure that a browser is there in which the windows can run, with the fonts that they need, and a display for the
// tests that need one.

import { spawnSync } from 'node:child_process';
import { existsSync, mkdirSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { findBrowser, WHICH_BROWSER } from '@corvantile/shell/find-browser.ts';
import { ROOT } from './steps.ts';
import { installSystemPackages, isInstalled } from './system-packages.mjs';

export function ensureBrowser(): void {
  if (!findBrowser()) installSystemPackages(['chromium', 'fonts-dejavu-core']);
  const browser = findBrowser();
  if (!browser) {
    throw new Error(`The windows need a browser, and none was found. Please install ${WHICH_BROWSER}.`);
  }
  tryPackage('chromium-l10n', () => lacksLanguage(browser), 'The browser knows no language but English.');
  tryPackage(
    'fonts-noto-color-emoji',
    lacksEmoji,
    'There is no font for emoji: page icons show as empty boxes.',
  );
}

/** Without the user's language the browser writes American dates. Debian's comes with English alone. */
function lacksLanguage(browser: string): boolean {
  const has = (language: string) => existsSync(join(dirname(browser), 'locales', `${language}.pak`));
  return Intl.DateTimeFormat().resolvedOptions().locale !== 'en-US' && has('en-US') && !has('de');
}

/** The icons of pages are emoji. */
const lacksEmoji = () => !spawnSync('fc-list', [':lang=und-zsye']).stdout?.length;

/** Installs what the application can do without. */
function tryPackage(name: string, isNeeded: () => boolean, whatIsMissing: string): void {
  if (process.platform !== 'linux') return;
  // Tried once: a machine without the network would be held up at every start.
  const tried = join(ROOT, 'node_modules/.cache/tried', name);
  if (existsSync(tried) || !isNeeded()) return;
  mkdirSync(dirname(tried), { recursive: true });
  writeFileSync(tried, '');
  if (!installSystemPackages([name])) console.log(`${whatIsMissing} The missing package is ${name}.`);
}

/** The virtual display on which tests see the windows as users do. */
export function ensureVirtualDisplay(): void {
  if (process.platform !== 'linux' || isInstalled('Xvfb')) return;
  if (!installSystemPackages(['xvfb']))
    console.log('Xvfb is missing: what is tested on a display runs off-screen.');
}
