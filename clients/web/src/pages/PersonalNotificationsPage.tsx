// "/settings/notifications": the personal notification settings on a page of their own.
import { SettingsTabContent } from '@/components/settings/SettingsTabContent.tsx';

export default function PersonalNotificationsPage() {
  return (
    <div data-column className="mx-auto w-full max-w-3xl p-6">
      <SettingsTabContent scope="personal" tab="notifications" />
    </div>
  );
}
