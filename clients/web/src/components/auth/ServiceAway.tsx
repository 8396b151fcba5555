// Shown instead of a page that could not be loaded because the service didn't reply.
import { Button } from '@/components/ui/Button.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { AuthPage } from './AuthPage.tsx';
import { Outcome } from './Outcome.tsx';

export function ServiceAway({ onRetry }: { onRetry: () => void }) {
  const t = useTranslations();
  return (
    <AuthPage>
      <Outcome kind="warning" description={t('apiErrors.UNAVAILABLE')}>
        <Button type="button" autoFocus onClick={onRetry}>
          {t('common.tryAgain')}
        </Button>
      </Outcome>
    </AuthPage>
  );
}
