// Makes sure that a browser is there in which the windows can run, and a display for the tests that need one.

import { findBrowser, WHICH_BROWSER } from '@corvantile/shell/find-browser.ts';
import { installSystemPackages, isInstalled } from './system-packages.mjs';

export function ensureBrowser(): void {
  if (findBrowser()) return;
  installSystemPackages(['chromium', 'fonts-dejavu-core']);
  if (!findBrowser()) {
    throw new Error(`The windows need a browser, and none was found. Please install ${WHICH_BROWSER}.`);
  }
}

/** The virtual display on which tests see the windows as people do. */
export function ensureVirtualDisplay(): void {
  if (process.platform !== 'linux' || isInstalled('Xvfb')) return;
  if (!installSystemPackages(['xvfb'])) console.log('Xvfb is missing: tests on a display are left out.');
}
