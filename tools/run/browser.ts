// Makes sure that a browser is there in which the windows can run, with the fonts that they need, and a display for the
// tests that need one.

import { spawnSync } from 'node:child_process';
import { existsSync, mkdirSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { findBrowser, WHICH_BROWSER } from '@corvantile/shell/find-browser.ts';
import { ROOT } from './steps.ts';
import { installSystemPackages, isInstalled } from './system-packages.mjs';

const EMOJI_FONT = 'fonts-noto-color-emoji';

export function ensureBrowser(): void {
  if (!findBrowser()) installSystemPackages(['chromium', 'fonts-dejavu-core']);
  if (!findBrowser()) {
    throw new Error(`The windows need a browser, and none was found. Please install ${WHICH_BROWSER}.`);
  }
  ensureEmojiFont();
}

/** The icons of pages are emoji. */
function ensureEmojiFont(): void {
  if (process.platform !== 'linux') return;
  // Tried once: a machine without the network would be held up at every start.
  const tried = join(ROOT, 'node_modules/.cache/tried', EMOJI_FONT);
  if (existsSync(tried) || spawnSync('fc-list', [':lang=und-zsye']).stdout?.length) return;
  mkdirSync(dirname(tried), { recursive: true });
  writeFileSync(tried, '');
  if (installSystemPackages([EMOJI_FONT])) return;
  console.log(
    `No font for emoji is installed: page icons show as empty boxes. Its package is ${EMOJI_FONT}.`,
  );
}

/** The virtual display on which tests see the windows as users do. */
export function ensureVirtualDisplay(): void {
  if (process.platform !== 'linux' || isInstalled('Xvfb')) return;
  if (!installSystemPackages(['xvfb'])) console.log('Xvfb is missing: tests on a display are left out.');
}
