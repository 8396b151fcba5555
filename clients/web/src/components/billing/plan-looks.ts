// Texts and colours for a subscription's state and limits.
import type { Translator } from '@/lib/i18n/translations.tsx';
import type { Tone } from '@/theme/tones.ts';

const UNLIMITED = -1;

/** How much of a limit is used, from 0 to 100: always 0 without a limit, and 100 for a limit of 0. */
export function getUsagePercent(current: number, max: number): number {
  if (max === UNLIMITED) return 0;
  return max === 0 ? 100 : Math.min(100, (current / max) * 100);
}

/** Above this share a bar warns. */
export const NEARLY_FULL = 90;

export function formatLimit(value: number, t: Translator): string {
  return value === UNLIMITED ? t('settings.billingPage.unlimited') : String(value);
}

const TONE_BY_STATUS: Readonly<Record<string, Tone>> = {
  active: 'success',
  past_due: 'warning',
  frozen: 'info',
  canceled: 'neutral',
};

export function statusLook(status: string, t: Translator): { label: string; tone: Tone } {
  const tone = Object.hasOwn(TONE_BY_STATUS, status) && TONE_BY_STATUS[status];
  if (tone) return { label: t(`settings.billingPage.${status}`), tone };
  // A state that only a newer version knows.
  return { label: status.charAt(0).toUpperCase() + status.slice(1), tone: 'destructive' };
}

export function shortDate(time: string): string {
  return new Date(time).toLocaleDateString();
}

export function longDate(time: string): string {
  return new Date(time).toLocaleDateString(undefined, { year: 'numeric', month: 'long', day: 'numeric' });
}
