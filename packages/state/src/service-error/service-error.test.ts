/*
 * Pins how thrown values become a `ServiceError` and what the helpers read back from one. The
 * table feeds raw text, JSON text and odd objects to `parseServiceError`; the other tests make
 * errors with `serviceErrorToError`, so they also cover the way through JSON.
 */
import { expect, it } from 'vitest';
import {
  getErrorCode,
  getErrorMessage,
  isAlreadyGone,
  parseServiceError,
  serviceErrorToError,
} from './service-error.ts';

// "HTTP 503" stays unknown because a status counts only when a colon follows it. The object
// without a prototype can't be turned into a string, so its text is empty.
it.each([
  ['HTTP 404: Not Found', { kind: 'resource_not_found', resource: 'resource' }],
  ['http 503: upstream down', { kind: 'http', status: 503, message: 'upstream down' }],
  ['HTTP 503', { kind: 'unknown', message: 'HTTP 503' }],
  ['the auth  Expired', { kind: 'auth_expired' }],
  [' \n{"kind":"network","message":"down"}', { kind: 'network', message: 'down' }],
  ['{"kind":"strange"}', { kind: 'unknown', message: '{"kind":"strange"}' }],
  [undefined, { kind: 'unknown', message: '' }],
  [{ message: 'thrown object' }, { kind: 'unknown', message: 'thrown object' }],
  [Object.create(null), { kind: 'unknown', message: '' }],
])('classifies %j', (value, failure) => {
  expect(parseServiceError(value)).toEqual(failure);
});

it('keeps the service’s code and gives a readable message', () => {
  const error = serviceErrorToError({
    kind: 'http',
    status: 403,
    code: 'ADMIN_REQUIRED',
    message: 'Admins only',
  });
  expect(getErrorCode(error)).toBe('ADMIN_REQUIRED');
  expect(getErrorMessage(error)).toBe('Admins only');
  expect(getErrorMessage(serviceErrorToError({ kind: 'resource_not_found', resource: 'pod' }))).toBe(
    'pod not found',
  );
});

it('takes a thing for gone by status or kind, never by words', () => {
  expect(isAlreadyGone(serviceErrorToError({ kind: 'http', status: 404, message: 'no such pod' }))).toBe(
    true,
  );
  expect(isAlreadyGone(serviceErrorToError({ kind: 'resource_not_found', resource: 'pod' }))).toBe(true);
  // The message is JSON text, so its kind decides and the quoted 404 never meets the word
  // patterns.
  const quoting = serviceErrorToError({ kind: 'http', status: 500, message: 'runner said HTTP 404' });
  expect(isAlreadyGone(quoting)).toBe(false);
});
