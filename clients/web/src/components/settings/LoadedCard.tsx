// A card whose content comes from the service, with its loading and failed states.
import type { ReactNode } from 'react';
import { Card, type CardProps } from '@/components/ui/Card.tsx';
import { ErrorState } from '@/components/ui/ErrorState.tsx';
import { SkeletonRows } from '@/components/ui/Skeleton.tsx';

export interface LoadedCardProps extends Omit<CardProps, 'children'> {
  /** There is nothing to show yet. */
  isLoading: boolean;
  hasFailed: boolean;
  failedText: string;
  onRetry: () => void;
  children: () => ReactNode;
}

export function LoadedCard({
  isLoading,
  hasFailed,
  failedText,
  onRetry,
  children,
  ...card
}: LoadedCardProps) {
  return (
    <Card {...card}>
      {hasFailed ? (
        <ErrorState size="compact" title={failedText} onRetry={onRetry} />
      ) : isLoading ? (
        <SkeletonRows rows={2} rowClassName="h-14" className={card.flush ? 'px-2' : '-mx-2'} />
      ) : (
        children()
      )}
    </Card>
  );
}
