// Finds the installed Chromium-family browser in which the windows run.

import { accessSync, constants, existsSync } from 'node:fs';
import { homedir } from 'node:os';
import { delimiter, join } from 'node:path';

/** The pages rely on what this version brought. */
export const OLDEST_BROWSER = 140;

export const WHICH_BROWSER = `a Chromium-family browser, version ${OLDEST_BROWSER} or newer: Chromium, Chrome or Edge`;

/** `BROWSER_PATH` names one; otherwise the first installed one is taken. */
export function findBrowser(environment: NodeJS.ProcessEnv = process.env): string | undefined {
  const named = environment.BROWSER_PATH;
  if (named) return named;
  return browserPlaces(environment, process.platform).find(isProgram);
}

/** Where a browser may be installed, the preferred ones first. */
export function browserPlaces(environment: NodeJS.ProcessEnv, platform: NodeJS.Platform): string[] {
  if (platform === 'darwin') {
    // Chrome last: it is the user's own browser most often, and the system can't tell the two apart.
    return ['Chromium', 'Microsoft Edge', 'Google Chrome'].flatMap((name) =>
      ['/Applications', join(homedir(), 'Applications')].map(
        (folder) => `${folder}/${name}.app/Contents/MacOS/${name}`,
      ),
    );
  }
  if (platform === 'win32') {
    const folders = [environment.LOCALAPPDATA, environment.PROGRAMFILES, environment['PROGRAMFILES(X86)']];
    return [
      'Google\\Chrome\\Application\\chrome.exe',
      'Microsoft\\Edge\\Application\\msedge.exe',
      'Chromium\\Application\\chrome.exe',
    ].flatMap((path) =>
      folders.filter((folder) => folder !== undefined).map((folder) => `${folder}\\${path}`),
    );
  }
  const names = [
    'chromium',
    'google-chrome-stable',
    'google-chrome',
    'microsoft-edge-stable',
    'microsoft-edge',
    'chromium-browser',
  ];
  const folders = (environment.PATH ?? '').split(delimiter);
  return [
    // The program itself: the `chromium` on the path is a script before it that costs a tenth of a second at every start.
    '/usr/lib/chromium/chromium',
    '/usr/lib64/chromium-browser/chromium-browser',
    ...names.flatMap((name) => folders.map((folder) => join(folder, name))),
  ];
}

function isProgram(path: string): boolean {
  if (process.platform === 'win32') return existsSync(path);
  try {
    accessSync(path, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}
