// Step 3: the wait for the runner.
import { Button } from '@/components/ui/Button.tsx';
import { Notice } from '@/components/ui/Notice.tsx';
import { Spinner } from '@/components/ui/Spinner.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { SetupStep } from './SetupStep.tsx';
import { minutesAndSeconds, type RunnerWait } from './use-runner-wait.ts';

/**
 * Draws the state of the wait inside the third step and keeps none of its own. While waiting it
 * shows the elapsed time, and after a timeout a notice whose button calls `onRetry`, which the
 * caller ties to a new wait.
 */
export function WaitingStep({ wait, onRetry }: { wait: RunnerWait; onRetry: () => void }) {
  const t = useTranslations('auth.onboarding.localRunner');
  // For `connected` neither block matches and only the title is left; `SuccessState` is the view
  // that takes the runner of that case.
  return (
    <SetupStep num={3} title={t('step3Title')}>
      {wait.kind === 'waiting' && (
        <div className="flex items-center gap-3 rounded-md border px-4 py-3">
          <Spinner />
          <div>
            <p className="text-control">{t('waitingForConnection')}</p>
            <p className="text-muted-foreground text-xs tabular-nums">
              {t('elapsed')}: {minutesAndSeconds(wait.seconds)}
            </p>
          </div>
        </div>
      )}
      {wait.kind === 'timeout' && (
        <Notice tone="warning">
          <p>{t('connectionTimeout')}</p>
          <Button variant="outline" size="sm" className="mt-2 text-foreground" onClick={onRetry}>
            {t('retry')}
          </Button>
        </Notice>
      )}
    </SetupStep>
  );
}
