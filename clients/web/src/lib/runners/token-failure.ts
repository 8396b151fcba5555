import { isApiErrorCode } from '@/lib/errors/api-error.ts';

/** Only admins may create registration tokens. */
export function mayNotCreateTokens(error: unknown): boolean {
  return isApiErrorCode(error, 'ADMIN_REQUIRED') || isApiErrorCode(error, 'INSUFFICIENT_PERMISSIONS');
}
