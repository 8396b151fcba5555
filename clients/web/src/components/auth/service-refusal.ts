// Tells refusals, about which the user can do something, from a service that has failed or could not be reached.
import { isServiceAway, parseServiceError } from '@corvantile/state/service-error/service-error.ts';

const TOO_MANY_REQUESTS = 429;

export function isRefusal(error: unknown): boolean {
  const failure = parseServiceError(error);
  if (failure.kind === 'auth_expired' || failure.kind === 'resource_not_found') return true;
  return (
    failure.kind === 'http' &&
    failure.status >= 400 &&
    failure.status < 500 &&
    failure.status !== TOO_MANY_REQUESTS
  );
}

/** The reason that the service gave for a refusal, if any. */
export function refusalText(error: unknown): string | undefined {
  const failure = parseServiceError(error);
  return failure.kind === 'http' && failure.status < 500 ? failure.message.trim() || undefined : undefined;
}

/** The catalog's text for a failed sign-in. */
export function signInErrorKey(error: unknown): string {
  if (isRefusal(error)) return 'auth.loginPage.invalidCredentials';
  return isServiceAway(error) ? 'apiErrors.UNAVAILABLE' : 'common.error';
}
