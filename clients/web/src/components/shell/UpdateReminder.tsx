// Adds the reminder "a new version is ready" when the updater has one. Renders nothing itself.
import { useEffect } from 'react';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useReminderStore } from '@/lib/reminders/reminder-store.ts';
import { useUpdater } from '@/lib/reminders/updater.tsx';

const REMINDER_ID = 'update-ready';

export function UpdateReminder() {
  const t = useTranslations('settings');
  const { state, availableVersion, quitAndInstall } = useUpdater();
  useEffect(() => {
    const { setReminder, clearReminder } = useReminderStore.getState();
    if (state !== 'ready') {
      clearReminder(REMINDER_ID);
      return;
    }
    const version = availableVersion ?? '';
    const message = t('updater.bannerReady', { version });
    // The version is the signature: a dismissed reminder returns only for another one.
    setReminder({ id: REMINDER_ID, tone: 'success', message, onAction: quitAndInstall }, version);
  }, [state, availableVersion, quitAndInstall, t]);
  return null;
}
