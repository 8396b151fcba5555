// In place of a short list that could not be fetched.
import { Button } from '@/components/ui/Button.tsx';
import { cn } from '@/components/ui/class-names.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';

export interface NotLoadedProps {
  onRetry: () => void;
  className?: string;
}

/**
 * The alert role makes screen readers announce the line when it appears. Clicking only calls
 * onRetry: the owner has to fetch the list again and to remove this line once it has succeeded.
 */
export function NotLoaded({ onRetry, className }: NotLoadedProps) {
  const t = useTranslations();
  return (
    <p
      role="alert"
      className={cn('flex min-h-7 items-center gap-2 text-muted-foreground text-xs', className)}
    >
      <span className="min-w-0 flex-1">{t('channels.rightRail.loadFailed')}</span>
      <Button variant="outline" size="sm" onClick={onRetry}>
        {t('tickets.detail.retry')}
      </Button>
    </p>
  );
}
