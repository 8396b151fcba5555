// Why the service refused what somebody typed, so that they can put it right.
import { getErrorMessage } from '@corvantile/state/service-error/service-error.ts';
import {
  CONNECT_CODE_ALIASES,
  getApiErrorCode,
  getLocalizedErrorMessage,
  type Translate,
} from './api-error.ts';

/** The catalog's words for these fit every case and help in none: the service's own sentence names the field. */
const TOO_GENERAL: ReadonlySet<string> = new Set([
  'INVALID_INPUT',
  'VALIDATION_FAILED',
  'FAILED_PRECONDITION',
  'ALREADY_EXISTS',
]);

export function refusalReason(error: unknown, t: Translate, fallback: string): string {
  const code = getApiErrorCode(error)?.toUpperCase() ?? '';
  const isGeneral = TOO_GENERAL.has(CONNECT_CODE_ALIASES[code] ?? code);
  return (isGeneral && getErrorMessage(error)) || getLocalizedErrorMessage(error, t, fallback);
}
