// One line instead of a short list that could not be fetched, with a link to try again.
import { useRef } from 'react';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { Button } from './Button.tsx';
import { cn } from './class-names.ts';
import { useRetryFocus } from './use-retry-focus.ts';

export interface NotLoadedProps {
  /** What could not be loaded, by its name in the catalog. Needed where the place doesn't tell. */
  what?: string;
  onRetry: () => void;
  className?: string;
}

export function NotLoaded({ what = 'it', onRetry, className }: NotLoadedProps) {
  const t = useTranslations();
  const line = useRef<HTMLParagraphElement>(null);
  const notePress = useRetryFocus(line);
  const retry = () => {
    notePress();
    onRetry();
  };
  return (
    <p
      ref={line}
      role="alert"
      className={cn('flex min-h-7 items-center gap-2 text-muted-foreground text-xs', className)}
    >
      <span className="min-w-0 flex-1">{t(`common.notLoaded.${what}`)}</span>
      <Button variant="outline" size="sm" onClick={retry}>
        {t('common.tryAgain')}
      </Button>
    </p>
  );
}
