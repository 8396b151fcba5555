// Says what could not be shown in this place, and offers to try again.
import { CircleAlert } from 'lucide-react';
import { type ReactNode, useRef } from 'react';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { Button } from './Button.tsx';
import { EmptyState, type EmptyStateProps } from './EmptyState.tsx';
import { useRetryFocus } from './use-retry-focus.ts';

export interface ErrorStateProps extends Omit<EmptyStateProps, 'icon' | 'actions' | 'ref' | 'title'> {
  /** What could not be loaded, by its name in the catalog. For other failures set `title`. */
  what?: string;
  title?: ReactNode;
  /** Shows a button that tries again. */
  onRetry?: () => void;
  /** Its label, from the catalog: "Try again" by default. */
  retryLabel?: string;
  retrying?: boolean;
  /** Further buttons, after the retry button. */
  actions?: ReactNode;
}

export function ErrorState({
  what,
  title,
  onRetry,
  retryLabel,
  retrying = false,
  actions,
  ...rest
}: ErrorStateProps) {
  const t = useTranslations('common');
  const box = useRef<HTMLDivElement>(null);
  const notePress = useRetryFocus(box);
  const retry = () => {
    notePress();
    onRetry?.();
  };
  return (
    <EmptyState
      ref={box}
      role="alert"
      {...rest}
      title={title ?? t(`notLoaded.${what}`)}
      icon={<CircleAlert className="text-destructive" strokeWidth={1.5} />}
      actions={
        (onRetry || actions) && (
          <>
            {onRetry && (
              <Button type="button" variant="outline" size="sm" loading={retrying} onClick={retry}>
                {retryLabel ?? t('tryAgain')}
              </Button>
            )}
            {actions}
          </>
        )
      }
    />
  );
}
