// Says what failed in a place that should show something, and offers a way on.
import { CircleAlert } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button } from './Button.tsx';
import { EmptyState, type EmptyStateProps } from './EmptyState.tsx';

export interface ErrorStateProps extends Omit<EmptyStateProps, 'icon' | 'actions'> {
  /** Shows a button that tries again. */
  onRetry?: () => void;
  /** Its label, from the catalog: "Try again" by default. */
  retryLabel?: string;
  retrying?: boolean;
  /** Further ways on, after the retry button. */
  actions?: ReactNode;
}

export function ErrorState({
  onRetry,
  retryLabel = 'Try again',
  retrying = false,
  actions,
  ...rest
}: ErrorStateProps) {
  return (
    <EmptyState
      role="alert"
      {...rest}
      icon={<CircleAlert className="text-destructive" strokeWidth={1.5} />}
      actions={
        (onRetry || actions) && (
          <>
            {onRetry && (
              <Button type="button" variant="outline" size="sm" loading={retrying} onClick={onRetry}>
                {retryLabel}
              </Button>
            )}
            {actions}
          </>
        )
      }
    />
  );
}
