// The reason why the service has refused an input, so that the user can correct it.
import { getErrorMessage } from '@corvantile/state/service-error/service-error.ts';
import {
  CONNECT_CODE_ALIASES,
  getApiErrorCode,
  getLocalizedErrorMessage,
  type Translate,
} from './api-error.ts';

/** The catalog's texts for these codes are too general to help; the service's own sentence names the field. */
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
