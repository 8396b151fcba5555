// "/settings/notifications": the personal notification settings on a page of their own.

import { SettingsTabContent } from '@/components/settings/settings-tabs.tsx';
import { PageHeader } from '@/components/ui/PageHeader.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';

export default function PersonalNotificationsPage() {
  const t = useTranslations('settings.notifications');
  return (
    <div className="mx-auto flex w-full max-w-3xl flex-col gap-4 p-6">
      <PageHeader title={t('title')} description={t('description')} />
      <SettingsTabContent scope="personal" tab="notifications" />
    </div>
  );
}
