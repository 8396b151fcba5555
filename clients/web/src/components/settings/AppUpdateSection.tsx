// The application's version, the state of its update, and the button for the next step.
import { RefreshCw } from 'lucide-react';
import { Button } from '@/components/ui/Button.tsx';
import { Card } from '@/components/ui/Card.tsx';
import { cn } from '@/components/ui/class-names.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useUpdater } from '@/lib/reminders/updater.tsx';
import { STATUS_KEY } from './update-status.ts';

/**
 * Shows the version and update state that useUpdater reports, with one button whose action depends
 * on that state. In 'ready' it calls quitAndInstall; in the other states it calls check, and it is
 * disabled during 'checking' and 'downloading', so a running step cannot be started again from
 * here.
 */
export function AppUpdateSection() {
  const t = useTranslations('settings');
  // The state picks its text through STATUS_KEY, and percent is passed along whatever the state
  // is. A currentVersion that is null or undefined appears as '-'.
  const { state, percent, currentVersion, check, quitAndInstall } = useUpdater();
  return (
    <Card title={t('updater.sectionTitle')}>
      <div className="flex items-end justify-between gap-4">
        <div>
          <p className="text-muted-foreground text-xs">{t('updater.currentVersion')}</p>
          <p className="tabular-nums">{currentVersion ?? '-'}</p>
          <p aria-live="polite" className="mt-1 text-muted-foreground tabular-nums">
            {t(STATUS_KEY[state], { percent })}
          </p>
        </div>
        {state === 'ready' ? (
          <Button type="button" size="sm" onClick={quitAndInstall}>
            {t('updater.restart')}
          </Button>
        ) : (
          <Button
            type="button"
            size="sm"
            variant="outline"
            disabled={state === 'checking' || state === 'downloading'}
            onClick={check}
          >
            <RefreshCw className={cn(state === 'checking' && 'animate-spin')} />
            {t('updater.checkButton')}
          </Button>
        )}
      </div>
    </Card>
  );
}
