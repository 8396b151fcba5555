// The reason why the service refused a request about a loop: a localised sentence, with the service's details.

import { getErrorCode, getErrorMessage } from '@corvantile/state/service-error/service-error.ts';
import { getLocalizedErrorMessage } from '@/lib/errors/api-error.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';

/** The localised sentences for these codes don't say what is wrong. */
const UNSPECIFIC = new Set(['INVALID_ARGUMENT', 'INVALID_INPUT', 'VALIDATION_FAILED', 'NOT_FOUND']);

export function localizedRefusal(failure: unknown, t: Translator): string {
  const text = getLocalizedErrorMessage(failure, t, t('common.error'));
  const detail = getErrorMessage(failure).trim();
  const isMissing = UNSPECIFIC.has(getErrorCode(failure)?.toUpperCase() ?? '') && !text.includes(detail);
  return isMissing && detail ? `${text}: ${detail}` : text;
}
