// The reason why the service has refused a request, so that the user can do something about it.
import { getErrorMessage } from '@corvantile/state/service-error/service-error.ts';
import {
  CONNECT_CODE_ALIASES,
  getApiErrorCode,
  getLocalizedErrorMessage,
  type Translate,
} from './api-error.ts';

/** The catalog's texts for these codes are too general to help; the service's own sentence says what is wrong. */
const TOO_GENERAL: ReadonlySet<string> = new Set([
  'INVALID_INPUT',
  'VALIDATION_FAILED',
  'RESOURCE_NOT_FOUND',
  'FAILED_PRECONDITION',
  'ALREADY_EXISTS',
]);

export function refusalReason(error: unknown, t: Translate, fallback: string): string {
  const code = getApiErrorCode(error)?.toUpperCase() ?? '';
  const isGeneral = TOO_GENERAL.has(CONNECT_CODE_ALIASES[code] ?? code);
  return (isGeneral && getErrorMessage(error)) || getLocalizedErrorMessage(error, t, fallback);
}
