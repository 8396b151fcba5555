// Guides the user through connecting their own machine as the first runner.
import { AuthPage } from '@/components/auth/AuthPage.tsx';
import { InstallStep } from '@/components/auth/runner-setup/InstallStep.tsx';
import { SuccessState } from '@/components/auth/runner-setup/SuccessState.tsx';
import { TokenStep } from '@/components/auth/runner-setup/TokenStep.tsx';
import { useLeaveOnboarding } from '@/components/auth/runner-setup/use-leave-onboarding.ts';
import { useRunnerToken } from '@/components/auth/runner-setup/use-runner-token.ts';
import { useRunnerWait } from '@/components/auth/runner-setup/use-runner-wait.ts';
import { WaitingStep } from '@/components/auth/runner-setup/WaitingStep.tsx';
import { TextLink } from '@/components/auth/TextLink.tsx';
import { Button } from '@/components/ui/Button.tsx';
import { Notice } from '@/components/ui/Notice.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';

/**
 * Draws each step from the hooks' state and keeps none of its own. The token comes first: it feeds
 * the install step and starts the wait for the runner.
 */
export default function LocalRunnerSetupPage() {
  const t = useTranslations('auth.onboarding.localRunner');
  const token = useRunnerToken();
  // The argument stays false while the token is being fetched or has failed, and turns true once
  // its state is 'ready'.
  const { wait, retry } = useRunnerWait(token.kind === 'ready');
  const leave = useLeaveOnboarding();

  // Stands after the hooks, since React needs the same hooks to run at each render. A connected
  // runner replaces the steps and the footer.
  if (wait.kind === 'connected') {
    return (
      <AuthPage>
        <SuccessState runner={wait.runner} onComplete={leave} />
      </AuthPage>
    );
  }
  // Without a failure the notice gets `false`, which React draws as nothing. The install step gets
  // `undefined` until there is a token.
  return (
    <AuthPage width="wide" title={t('title')} subtitle={t('subtitle')}>
      <Notice className="mt-6">{token.kind === 'failed' && token.reason}</Notice>
      <ol className="mt-8 flex flex-col gap-8">
        <TokenStep state={token} />
        <InstallStep token={token.kind === 'ready' ? token.token : undefined} />
        <WaitingStep wait={wait} onRetry={retry} />
      </ol>
      <footer className="mt-8 flex items-center justify-between border-t pt-4">
        <TextLink href="/onboarding/setup-runner">{t('back')}</TextLink>
        <Button variant="ghost" onClick={leave}>
          {t('skipForNow')}
        </Button>
      </footer>
    </AuthPage>
  );
}
