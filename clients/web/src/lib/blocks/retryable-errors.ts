// Which failures of an edit pass by themselves.

import { parseServiceError } from '@corvantile/state/service-error/service-error.ts';
import { ApiError } from '@/lib/errors/api-error.ts';

/** The service was out of reach, or failed on its own side. */
export function isTransientError(error: unknown): boolean {
  if (error instanceof ApiError) return error.status === 0 || error.status >= 500;
  const failure = parseServiceError(error);
  return failure.kind === 'network' || (failure.kind === 'http' && failure.status >= 500);
}

/** An expired sign-in ends too: with the next one. */
export function isRetryable(error: unknown): boolean {
  const failure = parseServiceError(error);
  const isSignedOut = failure.kind === 'auth_expired' || (failure.kind === 'http' && failure.status === 401);
  return isSignedOut || isTransientError(error);
}

/** For a reading before something else, where a refusal shows again: only what passes is thrown. */
export function throwIfRetryable(failure: unknown): void {
  if (isRetryable(failure)) throw failure;
}

/** The edit was made for a block that somebody else has changed since. */
export function isEditConflict(error: unknown): boolean {
  const failure = parseServiceError(error);
  return failure.kind === 'http' && /^(failed_precondition|aborted)$/i.test(failure.code ?? '');
}
