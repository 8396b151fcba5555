// Classifies the errors of an edit: which of them can be retried.

import { parseServiceError } from '@corvantile/state/service-error/service-error.ts';
import { ApiError } from '@/lib/errors/api-error.ts';

/** The service could not be reached or had an internal error. */
export function isTransientError(error: unknown): boolean {
  if (error instanceof ApiError) return error.status === 0 || error.status >= 500;
  const failure = parseServiceError(error);
  return failure.kind === 'network' || (failure.kind === 'http' && failure.status >= 500);
}

/** Also true for an expired session: the edit can be sent after the next sign-in. */
export function isRetryable(error: unknown): boolean {
  const failure = parseServiceError(error);
  const isSignedOut = failure.kind === 'auth_expired' || (failure.kind === 'http' && failure.status === 401);
  return isSignedOut || isTransientError(error);
}

/**
 * For requests that only prepare an edit: other errors are ignored, since the edit itself would fail with them again.
 */
export function throwIfRetryable(failure: unknown): void {
  if (isRetryable(failure)) throw failure;
}

/** Another user has changed the block since the edit was prepared. */
export function isEditConflict(error: unknown): boolean {
  const failure = parseServiceError(error);
  return failure.kind === 'http' && /^(failed_precondition|aborted)$/i.test(failure.code ?? '');
}
