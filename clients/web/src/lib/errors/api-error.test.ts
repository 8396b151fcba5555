/*
 * Checks how failures of different shapes become the text a user reads: through the localised
 * lookup, the plain variant for stores and the reason for a refusal. The real English catalog is
 * read from disk and flattened into one map, which a small translation function serves.
 * Expectations written as `apiErrors.X` follow the catalog's wording, while the not-found sentence
 * is spelled out and has to match it.
 */
import { readFileSync } from 'node:fs';
import { expect, it } from 'vitest';
import {
  ApiError,
  errorMessageOr,
  getErrorSuggestion,
  getLocalizedErrorMessage,
  isApiErrorCode,
} from './api-error.ts';
import { refusalReason } from './refusal-reason.ts';

const { apiErrors } = JSON.parse(
  readFileSync(new URL('../../messages/en/common.json', import.meta.url), 'utf8'),
);
/**
 * The one text under a screen's own prefix; `already_exists` has to find it before the general
 * catalog is tried.
 */
const texts: Record<string, string> = { 'runners.resume.ALREADY_EXISTS': 'Already resumed' };
for (const [code, text] of Object.entries<string>(apiErrors)) texts[`apiErrors.${code}`] = text;
/**
 * A missing key comes back as itself, which the lookup under test takes as no text, so it moves on
 * to the next source.
 */
const t = (key: string) => texts[key] ?? key;

const http = (code: string | undefined, message: string) =>
  new Error(JSON.stringify({ kind: 'http', status: 400, code, message }));

it.each([
  [
    'the catalog’s text for a Connect code',
    http('not_found', 'pod x'),
    'The requested resource was not found',
  ],
  ['the server’s words for a code without a text', http('odd_code', 'Too odd'), 'Too odd'],
  ['the screen’s own text for a code', http('already_exists', 'x'), 'Already resumed'],
  [
    'that a lost connection passes, not what it died of',
    new Error(' {"kind":"network","message":"socket hang up"}'),
    apiErrors.UNAVAILABLE,
  ],
  ['the server’s sentence', new ApiError('ODD', 409, 'Slug taken'), 'Slug taken'],
  ['an ordinary error', new Error('no file'), 'no file'],
  ['a refusal without words', http('odd_code', ''), 'Failed'],
  ['a thrown text', 'boom', 'Failed'],
])('shows %s', (_what, error, sentence) => {
  expect(getLocalizedErrorMessage(error, t, 'Failed', { contextPrefix: 'runners.resume' })).toBe(sentence);
});

it('gives stores a readable text, never an empty or raw one', () => {
  expect(errorMessageOr(http('x', 'quota exceeded'), 'Failed')).toBe('quota exceeded');
  expect(errorMessageOr(http('x', ''), 'Failed')).toBe('Failed');
  expect(errorMessageOr(undefined, 'Failed')).toBe('Failed');
});

it('compares codes exactly and finds a suggestion', () => {
  expect(isApiErrorCode(http('ADMIN_REQUIRED', ''), 'ADMIN_REQUIRED')).toBe(true);
  expect(isApiErrorCode(http('ADMIN_REQUIRED', ''), 'admin_required')).toBe(false);
  expect(getErrorSuggestion(new ApiError('ALREADY_EXISTS', 409, '', { suggestion: 'acme-2' }))).toBe(
    'acme-2',
  );
});

it('gives the reason for a refusal, in the service’s words where the catalog has only a general text', () => {
  const reason = (code: string, message: string) => refusalReason(http(code, message), t, 'Failed');
  expect(reason('invalid_argument', 'Enter an address')).toBe('Enter an address');
  // `not_found` maps to RESOURCE_NOT_FOUND, which counts as too general, so the server's words
  // win; `permission_denied` maps to ACCESS_DENIED, which doesn't, so the catalog's text replaces
  // 'x'.
  expect(reason('not_found', 'Runner not found')).toBe('Runner not found');
  expect(reason('permission_denied', 'x')).toBe(apiErrors.ACCESS_DENIED);
  expect(reason('invalid_argument', '')).toBe(apiErrors.INVALID_INPUT);
});
