// Why the service refused something about a loop: the localised sentence, and what the service adds to it.

import { getErrorCode, getErrorMessage } from '@corvantile/state/service-error/service-error.ts';
import { getLocalizedErrorMessage } from '@/lib/errors/api-error.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';

/** Their own sentences only say that something is wrong, not what. */
const UNSPECIFIC = new Set(['INVALID_ARGUMENT', 'INVALID_INPUT', 'VALIDATION_FAILED', 'NOT_FOUND']);

export function localizedRefusal(failure: unknown, t: Translator): string {
  const text = getLocalizedErrorMessage(failure, t, t('common.error'));
  const detail = getErrorMessage(failure).trim();
  const isMissing = UNSPECIFIC.has(getErrorCode(failure)?.toUpperCase() ?? '') && !text.includes(detail);
  return isMissing && detail ? `${text}: ${detail}` : text;
}
