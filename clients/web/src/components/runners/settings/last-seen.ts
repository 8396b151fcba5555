// When a runner was last heard of, in a few characters.
import type { Translator } from '@/lib/i18n/translations.tsx';

/** `t` reads the whole catalog. A time ahead of this machine's clock counts as now. */
export function formatLastSeen(time: string | undefined, t: Translator): string {
  if (!time) return 'Never';
  const seconds = Math.floor((Date.now() - Date.parse(time)) / 1000);
  if (Number.isNaN(seconds)) return '-';
  if (seconds < 60) return t('settings.runnersSection.justNow');
  if (seconds < 3600) return `${Math.floor(seconds / 60)}m ago`;
  if (seconds < 86_400) return `${Math.floor(seconds / 3600)}h ago`;
  return new Date(time).toLocaleDateString();
}
