// Why an e-mail address was not verified, as far as the service's words tell.
import { errorMessageOr } from '@/lib/errors/api-error.ts';

export type VerificationFailure = 'already-verified' | 'bad-link' | 'unknown';

export function verificationFailure(error: unknown): VerificationFailure {
  const text = errorMessageOr(error, '');
  if (text.includes('already verified')) return 'already-verified';
  return text.includes('expired') || text.includes('invalid') ? 'bad-link' : 'unknown';
}
