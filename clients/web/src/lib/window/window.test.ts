// @vitest-environment jsdom
import type { DesktopApi } from '@corvantile/host-contract/desktop-api.ts';
import { beforeEach, expect, it, vi } from 'vitest';
import { receiveSignInLink } from '@/lib/session/sign-in-link.ts';
import { installConsoleCapture } from './console-capture.ts';
import { openOutside, outsideAddress, webAddress } from './outside-address.ts';
import { isOutsideCurrentWindow, openChannelWindow, queryIsPrimaryWindow } from './windowing.ts';

/**
 * Resolves to true unless a test says otherwise, so a call on the host counts as answered.
 */
const invoke = vi.fn(async (): Promise<unknown> => true);
const log = vi.fn(async () => {});
// Clearing drops the recorded calls but keeps the implementations, so the exact call lists below
// hold for one case alone.
beforeEach(() => {
  vi.clearAllMocks();
  window.desktopApi = { invoke, log } as unknown as DesktopApi;
});

it.each([
  ['corvantile://oauth/callback?token=t&x=1', '/auth/callback'],
  ['not a link', undefined],
])('the link %s leads to %s, without its token', (link, route) => {
  expect(receiveSignInLink(link)).toBe(route);
});

it.each([
  ['https://example.com/a', 'https://example.com/a'],
  [' HTTP://example.com ', 'http://example.com/'],
  ['mailto:ada@example.com', 'mailto:ada@example.com'],
  ['javascript:alert(1)', undefined],
  ['java\nscript:alert(1)', undefined],
  ['data:text/html,x', undefined],
  ['file:///etc/passwd', undefined],
  ['example.com', undefined],
  [undefined, undefined],
])('the outside address %j may be linked as %j', (text, address) => {
  expect(outsideAddress(text)).toBe(address);
  // A mail address may be opened but isn't a web address, so the two functions differ in that one
  // row.
  expect(webAddress(text)).toBe(address?.startsWith('mailto:') ? undefined : address);
  expect(openOutside(text)).toBe(address !== undefined);
  expect(invoke.mock.calls).toEqual(address ? [['shellOpen', address]] : []);
});

it('opens a channel window only for a valid id', () => {
  // NaN and infinity fail the finite check, 0 and -1 the check for a positive id; 12 alone is
  // sent, as text.
  for (const id of [0, -1, Number.NaN, Number.POSITIVE_INFINITY, 12]) openChannelWindow(id);
  expect(invoke.mock.calls).toEqual([['window:open', 'channel', { id: '12' }]]);
});

it('is not primary when it cannot find out, and is without a host', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  invoke.mockRejectedValueOnce(new Error('gone'));
  expect(await queryIsPrimaryWindow()).toBe(false);
  // Without a host the answer is true before anything is invoked.
  window.desktopApi = undefined;
  expect(await queryIsPrimaryWindow()).toBe(true);
});

it('counts its own edge as inside', () => {
  const { screenX, screenY, innerWidth, innerHeight } = window;
  // The comparison is strict: the far corner itself is inside, one pixel further right is outside.
  expect(isOutsideCurrentWindow(screenX + innerWidth, screenY + innerHeight)).toBe(false);
  expect(isOutsideCurrentWindow(screenX + innerWidth + 1, screenY)).toBe(true);
});

it('copies warnings and errors into the log once, whatever they hold', () => {
  const circular: { self?: unknown } = {};
  circular.self = circular;
  // The spy has to come before the capture; set afterwards, it would replace the capturing
  // function and nothing would reach the log.
  const write = vi.spyOn(console, 'warn').mockImplementation(() => {});
  installConsoleCapture();
  installConsoleCapture();
  // Logging warns in turn. If that warning were logged too, each entry would cause another without
  // end.
  log.mockImplementation(async () => console.warn('the log itself complains'));
  console.warn('odd:', circular, { a: 1 }, undefined);
  console.info('plain');
  expect(log.mock.calls).toEqual([['warn', 'console', 'odd: [object Object] {"a":1} ']]);
  // Both warnings still reach the console, the test's own and the log's, though just the first was
  // logged.
  expect(write).toHaveBeenCalledTimes(2);
});
