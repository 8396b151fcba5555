// Stands where a screen will be that this version doesn't have yet, and says so.
import { EmptyState, type EmptyStateProps } from '@/components/ui/EmptyState.tsx';

export const NOT_YET = 'Not in this version yet.';

export function NotYetPanel(props: Omit<EmptyStateProps, 'description'>) {
  return <EmptyState {...props} description={NOT_YET} />;
}
