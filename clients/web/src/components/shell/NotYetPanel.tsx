// Stands where a screen will be that this version doesn't have yet, and says so.
import { Construction } from 'lucide-react';
import { EmptyState, type EmptyStateProps } from '@/components/ui/EmptyState.tsx';

export function NotYetPanel({ title, ...rest }: Omit<EmptyStateProps, 'icon' | 'description'>) {
  return (
    <EmptyState
      {...rest}
      icon={<Construction strokeWidth={1.5} />}
      title={title}
      description="Not in this version yet."
    />
  );
}
