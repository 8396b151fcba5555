// "/settings/general": account, session, and the updates of the application.
import { AccountCard } from '@/components/settings/AccountCard.tsx';
import { AppUpdateSection } from '@/components/settings/AppUpdateSection.tsx';
import { SessionCard } from '@/components/settings/SessionCard.tsx';
import { useSignOut } from '@/components/shell/use-sign-out.ts';
import { PageHeader } from '@/components/ui/PageHeader.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';

/**
 * Stacks the cards for account, session and updates in one column under a header, and holds no
 * state of its own.
 */
export default function GeneralSettingsPage() {
  const t = useTranslations('settings.personal.general');
  // The hook is called here and its result passed down, so the session card receives signing out
  // as a callback.
  const signOut = useSignOut();
  return (
    <div data-column className="mx-auto flex w-full max-w-3xl flex-col gap-4 p-6">
      <PageHeader title={t('title')} description={t('description')} />
      <AccountCard />
      <SessionCard onSignOut={signOut} />
      <AppUpdateSection />
    </div>
  );
}
