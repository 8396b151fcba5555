// The personal tab "notifications".
import { PageHeader } from '@/components/ui/PageHeader.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { NotificationSettings } from './NotificationSettings.tsx';

/**
 * Puts the page header above the notification settings. It keeps no state: loading and saving
 * happen in the components below it.
 */
export default function PersonalNotificationsSettings() {
  const t = useTranslations('settings.notifications');
  return (
    <div className="flex flex-col gap-4">
      <PageHeader title={t('title')} description={t('description')} />
      <NotificationSettings />
    </div>
  );
}
