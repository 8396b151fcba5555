// Finds out from the service's message why an e-mail address was not verified.
import {
  getErrorCode,
  getErrorMessage,
  parseServiceError,
} from '@corvantile/state/service-error/service-error.ts';

export type VerificationFailure = 'already-verified' | 'bad-link' | 'unknown';

export function verificationFailure(error: unknown): VerificationFailure {
  // A connection failure says nothing about the link.
  if (['network', 'invalid_json'].includes(parseServiceError(error).kind)) return 'unknown';
  const text = `${getErrorCode(error)} ${getErrorMessage(error)}`;
  if (text.includes('already verified')) return 'already-verified';
  return text.includes('expired') || text.includes('invalid') ? 'bad-link' : 'unknown';
}
