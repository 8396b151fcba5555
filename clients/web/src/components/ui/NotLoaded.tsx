// One line instead of a short list that could not be fetched, with a link to try again.
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { Button } from './Button.tsx';
import { cn } from './class-names.ts';

export interface NotLoadedProps {
  onRetry: () => void;
  className?: string;
}

export function NotLoaded({ onRetry, className }: NotLoadedProps) {
  const t = useTranslations();
  return (
    <p
      role="alert"
      className={cn('flex min-h-7 items-center gap-2 text-muted-foreground text-xs', className)}
    >
      <span className="min-w-0 flex-1">{t('common.notLoaded.it')}</span>
      <Button variant="outline" size="sm" onClick={onRetry}>
        {t('common.tryAgain')}
      </Button>
    </p>
  );
}
