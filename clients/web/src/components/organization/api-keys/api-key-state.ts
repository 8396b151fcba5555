// Whether a key can be used, and when it was used last.
import type { Translator } from '@/lib/i18n/translations.tsx';
import type { ApiKey } from '@/lib/organization/api-key-client.ts';
import { formatAge } from '@/lib/time/age-text.ts';
import type { Tone } from '@/theme/tones.ts';

/** When a key was used last. */
export function formatRelativeTime(time: string | undefined, t: Translator): string {
  return formatAge(time, 'apiKeyUsed', t) || t('settings.apiKeys.neverUsed');
}

/** The text stands under `settings.apiKeys`. */
export function apiKeyState({ isEnabled, expiresAt }: Pick<ApiKey, 'isEnabled' | 'expiresAt'>): {
  text: 'enabled' | 'expired' | 'disabled';
  tone: Tone;
} {
  if (!isEnabled) return { text: 'disabled', tone: 'neutral' };
  if (expiresAt && Date.parse(expiresAt) < Date.now()) return { text: 'expired', tone: 'warning' };
  return { text: 'enabled', tone: 'success' };
}
