// The name of a pod's status in the user's language.
import { useTranslations } from '@/lib/i18n/translations.tsx';

/** A status that only a newer service knows keeps the service's name. */
export function usePodStatusText(status: string): string {
  const t = useTranslations('pods.status');
  return t.has(status) ? t(status) : status;
}
