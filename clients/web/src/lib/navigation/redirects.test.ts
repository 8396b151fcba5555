/*
 * Checks which raw values count as paths inside the application, and that the sign-in address
 * carries such a path encoded, or no query at all for the others.
 */
import { expect, test } from 'vitest';
import { loginUrlWithRedirect, safeRedirectPath } from './redirects.ts';

// `//acme` and `/\acme` begin with a slash, yet browsers read both as another host.
test.each([undefined, null, 7, '', 'workspace', '//acme', '/\\acme', 'https://example.com'])(
  '%o is no place in the application',
  (raw) => {
    expect(safeRedirectPath(raw)).toBeUndefined();
    expect(loginUrlWithRedirect(raw)).toBe('/login');
  },
);

test.each(['/', '/acme/tickets?x=1'])('%s is one, and stays as it is', (path) => {
  expect(safeRedirectPath(path)).toBe(path);
});

test('the sign-in page returns to the page that the user wanted', () => {
  expect(loginUrlWithRedirect('/popout/channel/5?a=1&b')).toBe(
    '/login?redirect=%2Fpopout%2Fchannel%2F5%3Fa%3D1%26b',
  );
});
