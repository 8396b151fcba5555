// Tells screen readers what sighted users see by a placeholder or a spinner.
import { useTranslations } from '@/lib/i18n/translations.tsx';

export function LoadingText() {
  const t = useTranslations('common');
  return <span className="sr-only">{t('loading')}</span>;
}
