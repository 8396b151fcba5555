/*
 * Checks the order of the paths for a Mac, and for Windows one path built from an environment
 * variable.
 */
import { basename } from 'node:path';
import { expect, it } from 'vitest';
import { browserPlaces } from './find-browser.ts';

it("leaves Chrome to the user on a Mac, if there is another browser, and finds a user's own installations on Windows", () => {
  const onMac = browserPlaces({}, 'darwin').map((path) => basename(path));
  // The set ignores order and repeats, so a browser may have several places.
  expect(new Set(onMac)).toEqual(new Set(['Chromium', 'Microsoft Edge', 'Google Chrome']));
  expect(onMac.at(-1)).toBe('Google Chrome');
  expect(browserPlaces({ LOCALAPPDATA: 'C:\\Users\\mira\\AppData\\Local' }, 'win32')).toContain(
    'C:\\Users\\mira\\AppData\\Local\\Google\\Chrome\\Application\\chrome.exe',
  );
});
