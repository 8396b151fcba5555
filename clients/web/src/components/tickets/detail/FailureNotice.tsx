// A failure that leaves the ticket on show.

import { Button } from '@/components/ui/Button.tsx';
import { Notice } from '@/components/ui/Notice.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';

/**
 * Shows a text with a retry button beside it. It holds no state: the caller decides when the
 * notice appears and what a retry does.
 */
export function FailureNotice({ text, onRetry }: { text: string; onRetry: () => void }) {
  const t = useTranslations();
  return (
    <Notice className="flex items-center justify-between gap-3">
      {text}
      <Button variant="outline" size="sm" onClick={onRetry}>
        {t('tickets.detail.retry')}
      </Button>
    </Notice>
  );
}
