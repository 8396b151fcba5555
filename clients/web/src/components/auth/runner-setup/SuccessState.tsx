// Shows which runner has come online, with a link to the workspace.
import type { ReactNode } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { Outcome } from '../Outcome.tsx';
import type { RunnerWait } from './use-runner-wait.ts';

/**
 * Presents the runner that ended the wait and hands control back through `onComplete` when the
 * button is pressed. The "online" status is fixed text, not read from the runner, which holds
 * because the wait reports `connected` only for a runner with that status.
 */
export interface SuccessStateProps {
  /**
   * Taken from the `connected` case of the wait, so the two can't drift apart.
   */
  runner: Extract<RunnerWait, { kind: 'connected' }>['runner'];
  onComplete: () => void;
}

export function SuccessState({ runner, onComplete }: SuccessStateProps) {
  const t = useTranslations('auth.onboarding.localRunner');
  // A runner may come without `host_info`; the empty object then leaves both values undefined.
  // Without `os` the system row is left out, and without `arch` the row shows `os` alone.
  const { os, arch } = runner.host_info ?? {};
  return (
    <Outcome kind="success" title={t('runnerConnected')} description={t('runnerConnectedDescription')}>
      <dl className="mb-4 flex flex-col gap-2 rounded-md bg-muted px-4 py-3 text-left text-control">
        <Fact label={t('runnerId')}>
          <span className="font-mono text-sm">{runner.node_id}</span>
        </Fact>
        {os && (
          <Fact label={t('system')}>
            {String(os)} {String(arch ?? '')}
          </Fact>
        )}
        <Fact label={t('status')}>
          <span className="text-success">{t('online')}</span>
        </Fact>
      </dl>
      <Button onClick={onComplete}>{t('goToDashboard')}</Button>
    </Outcome>
  );
}

/**
 * One row of the list above. The label keeps its width, while a long value may shrink.
 */
function Fact({ label, children }: { label: string; children: ReactNode }) {
  return (
    <div className="flex justify-between gap-4">
      <dt className="shrink-0 text-muted-foreground">{label}:</dt>
      <dd className="min-w-0 text-right">{children}</dd>
    </div>
  );
}
