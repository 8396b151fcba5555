// How long ago a moment was, in words.

/** `t` is `useTranslations()` without a namespace. A time that can't be read gives an empty text. */
export function formatTimeAgo(
  time: string,
  t: (key: string, values?: Record<string, string | number>) => string,
): string {
  const minutes = Math.floor((Date.now() - Date.parse(time)) / 60_000);
  if (Number.isNaN(minutes)) return '';
  if (minutes < 1) return t('common.justNow');
  if (minutes < 60) return t('common.timeAgoMinutes', { count: minutes });
  const hours = Math.floor(minutes / 60);
  if (hours < 24) return t('common.timeAgoHours', { count: hours });
  return t('common.timeAgoDays', { count: Math.floor(hours / 24) });
}
