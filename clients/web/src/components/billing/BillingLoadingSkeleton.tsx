// The shape of the billing page while nothing is known of it yet.
import { Card } from '@/components/ui/Card.tsx';
import { LoadingText } from '@/components/ui/LoadingText.tsx';
import { Skeleton } from '@/components/ui/Skeleton.tsx';

export function BillingLoadingSkeleton() {
  return (
    <Card>
      <output className="flex flex-col gap-4">
        <LoadingText />
        <Skeleton className="w-1/4" />
        <Skeleton className="h-8 w-1/2" />
        <Skeleton className="w-3/4" />
      </output>
    </Card>
  );
}
