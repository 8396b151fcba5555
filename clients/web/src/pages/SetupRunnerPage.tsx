// The last step of the onboarding: a machine for the agents.
import { Cloud, Monitor } from 'lucide-react';
import { AuthPage } from '@/components/auth/AuthPage.tsx';
import { ButtonLink } from '@/components/auth/ButtonLink.tsx';
import { ChoiceCard } from '@/components/auth/ChoiceCard.tsx';
import { useLeaveOnboarding } from '@/components/auth/runner-setup/use-leave-onboarding.ts';
import { Badge } from '@/components/ui/Badge.tsx';
import { Button } from '@/components/ui/Button.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';

/**
 * Offers two ways to get a machine, and a third button to skip the step. Only the local runner can
 * be chosen: its card links to a page with the next steps, while the cloud card is dimmed and its
 * button disabled. The page keeps no state and saves nothing itself.
 */
export default function SetupRunnerPage() {
  const t = useTranslations('auth.onboarding.setupRunner');
  // Only the skip button uses this. The local card is a plain link, so choosing it goes on within
  // the onboarding and doesn't leave it.
  const leave = useLeaveOnboarding();
  return (
    <AuthPage title={t('title')} subtitle={t('subtitle')}>
      <div className="mt-6 flex flex-col gap-4">
        <ChoiceCard icon={<Monitor />} title={t('localRunner')} description={t('localRunnerDescription')}>
          <ButtonLink href="/onboarding/setup-runner/local">{t('setUpLocalRunner')}</ButtonLink>
        </ChoiceCard>
        <ChoiceCard
          dimmed
          icon={<Cloud />}
          title={
            <>
              {t('cloudRunner')}
              <Badge variant="outline">{t('comingSoon')}</Badge>
            </>
          }
          description={t('cloudRunnerDescription')}
        >
          <Button variant="outline" className="w-full" disabled>
            {t('comingSoon')}
          </Button>
        </ChoiceCard>
      </div>
      <hr className="mt-6 mb-4" />
      <Button variant="ghost" className="w-full" onClick={leave}>
        {t('skipForNow')}
      </Button>
    </AuthPage>
  );
}
