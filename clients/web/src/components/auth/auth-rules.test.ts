/*
 * Pins down the plain functions behind these pages: slugs, the reading of failures, password
 * rules, server names and the choice of an organisation. They are called directly with literal
 * values, without rendering a component or asking a service.
 */
import { describe, expect, test } from 'vitest';
import { homeRoute } from './after-sign-in.ts';
import { passwordProblem } from './new-password.ts';
import { proposeSlug, sanitizeSlug, slugWhileTyping } from './organization-slug.ts';
import { preferredOrganization } from './runner-authorize/preferred-organization.ts';
import { getActiveLabel, isValidServerUrl } from './server/server-choice.ts';
import { refusalText, signInErrorKey } from './service-refusal.ts';
import { verificationFailure } from './verification-failure.ts';

/**
 * A failure of the service arrives as an error whose message is JSON; this builds one from its
 * fields.
 */
const failure = (fields: object) => new Error(JSON.stringify(fields));

describe("an organisation's slug", () => {
  // "Ä" isn't turned into "a" but becomes a hyphen, which is trimmed. In the last row the cut at
  // 100 falls right behind the hyphen, so it is trimmed once more and 99 characters are left.
  test.each([
    ['My Team', 'my-team'],
    ['Hello, World!', 'hello-world'],
    ['a--b', 'a-b'],
    ['Ärzte & Co.', 'rzte-co'],
    ['日本', ''],
    ['a'.repeat(120), 'a'.repeat(100)],
    [`${'a'.repeat(99)} ${'b'.repeat(10)}`, 'a'.repeat(99)],
  ])('of "%s"', (name, slug) => {
    expect(sanitizeSlug(name)).toBe(slug);
  });

  test('can be typed key by key, hyphens included', () => {
    // Each key is added to what the field holds by then: "my" and a space give "my-", and a second
    // hyphen after "my-team-" changes nothing.
    const typed = [...'My team--2'].reduce((field, key) => slugWhileTyping(field + key), '');
    expect(typed).toBe('my-team-2');
    expect(slugWhileTyping('-')).toBe('');
  });

  test('is never proposed with a hyphen at its end', () => {
    // The full slug has 51 characters. Its first 50 end with the hyphen, which the second clean-up
    // removes.
    expect(proposeSlug(`${'a'.repeat(49)} b`)).toBe('a'.repeat(49));
  });
});

// A status of 503 counts as a service that can't be reached, like a network failure; 429 and 500
// get the general text.
test.each([
  [failure({ kind: 'http', status: 401, message: 'no' }), 'auth.loginPage.invalidCredentials'],
  [failure({ kind: 'auth_expired' }), 'auth.loginPage.invalidCredentials'],
  [failure({ kind: 'http', status: 429, message: 'slow down' }), 'common.error'],
  [failure({ kind: 'http', status: 500, message: '' }), 'common.error'],
  [failure({ kind: 'http', status: 503, message: '' }), 'apiErrors.UNAVAILABLE'],
  [failure({ kind: 'network', message: 'ECONNREFUSED' }), 'apiErrors.UNAVAILABLE'],
])('a failed sign-in blames the password only when the service refused it: %s', (error, key) => {
  expect(signInErrorKey(error)).toBe(key);
});

test('the reason of a refusal is shown, that of a server error is not', () => {
  expect(refusalText(failure({ kind: 'http', status: 409, message: 'Taken' }))).toBe('Taken');
  expect(refusalText(failure({ kind: 'http', status: 500, message: 'stack…' }))).toBeUndefined();
});

// The first text also contains "invalid", yet "already verified" has to win. "Expired" without a
// link says too little, and the "invalid" of a network failure isn't about the link.
test.each([
  [new Error('This address is already verified, the link is invalid'), 'already-verified'],
  [new Error('The link has expired'), 'bad-link'],
  [new Error('Expired'), 'unknown'],
  [failure({ kind: 'http', status: 400, code: 'invalid_argument', message: 'No such token' }), 'bad-link'],
  [failure({ kind: 'network', message: 'invalid certificate' }), 'unknown'],
])('what a failed verification says of its link: %s', (error, kind) => {
  expect(verificationFailure(error)).toBe(kind);
});

test('passwords are compared before their length counts, in UTF-16 units', () => {
  expect(passwordProblem('short', 'other')).toBe('different');
  expect(passwordProblem('short', 'short')).toBe('short');
  // Each owl takes two UTF-16 units, so four of them reach the minimum of 8.
  expect(passwordProblem('🦉🦉🦉🦉', '🦉🦉🦉🦉')).toBeUndefined();
});

test("a custom server goes by its own name, and by the global one's without a name", () => {
  expect(getActiveLabel({ kind: 'custom', customLabel: ' Mine ', customUrl: '' })).toBe('Mine');
  expect(getActiveLabel({ kind: 'custom', customLabel: ' ', customUrl: '' })).toBe('Corvantile Global');
  expect(getActiveLabel({ kind: 'cn', customLabel: 'Mine', customUrl: '' })).toBe('Corvantile 中国');
  expect([' https://x ', 'ftp://x', 'example.com'].map(isValidServerUrl)).toEqual([true, false, false]);
});

test('a runner is offered the first organisation that has a plan', () => {
  const a = { id: 1, name: 'A', slug: 'a' };
  const b = { id: 2, name: 'B', slug: 'b', subscription_status: 'active' };
  // `a` comes first in the list but has no subscription status; on its own it is still chosen.
  expect(preferredOrganization([a, b])).toBe(b);
  expect(preferredOrganization([a])).toBe(a);
  expect(homeRoute(preferredOrganization([]))).toBe('/onboarding');
});
