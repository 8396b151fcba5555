// Why there is no registration token.
import { isApiErrorCode } from '@/lib/errors/api-error.ts';

/** Only admins let new machines into an organisation. */
export function mayNotCreateTokens(error: unknown): boolean {
  return isApiErrorCode(error, 'ADMIN_REQUIRED') || isApiErrorCode(error, 'INSUFFICIENT_PERMISSIONS');
}
