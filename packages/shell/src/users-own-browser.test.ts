/*
 * Checks that a stray page's meaning is read from its address first, so an http or https address
 * counts as a web link even in Chrome, and the program's path decides only the rest.
 */
import { expect, it } from 'vitest';
import { meaningOfStray } from './users-own-browser.ts';

const CHROME = '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome';
const EDGE = '/Applications/Microsoft Edge.app/Contents/MacOS/Microsoft Edge';

it.each([
  ['a web link from another program', 'https://example.com/', CHROME, 'web-link'],
  ['a click on the application in the Dock', 'edge://newtab/', EDGE, 'start'],
  ["a click that may have been meant for the user's own browser", 'chrome://newtab/', CHROME, undefined],
])('%s', (_what, address, program, meaning) => expect(meaningOfStray(address, program)).toBe(meaning));
