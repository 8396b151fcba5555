// The placeholder of the usage dashboard while its first figures are loading.
import { Card } from '@/components/ui/Card.tsx';
import { LoadingText } from '@/components/ui/LoadingText.tsx';
import { Skeleton } from '@/components/ui/Skeleton.tsx';

/**
 * Imitates the layout of the loaded dashboard with empty blocks, so that little moves when the
 * figures arrive. These names serve as React keys and are not shown; their number is that of the
 * placeholder cards.
 */
const CARDS = ['input', 'output', 'creation', 'read', 'total'];

/**
 * The card grid has the same classes as the one in `UsageOverviewCards`, so change both together.
 * An `output` element is a live region, through which screen readers can announce the loading
 * text.
 */
export function UsageLoadingSkeleton() {
  return (
    <output className="flex flex-col gap-4">
      <LoadingText />
      <span className="flex flex-col gap-2">
        <Skeleton className="h-7 w-40" />
        <Skeleton className="w-80 max-w-full" />
      </span>
      {/* The filters, which wrap in the same way. */}
      <span className="flex flex-wrap items-center gap-x-6 gap-y-3">
        <Skeleton className="h-7 w-90 max-w-full" />
        <Skeleton className="h-7 w-56" />
        <Skeleton className="h-9 w-61" />
      </span>
      <span className="grid @3xl:grid-cols-5 @lg:grid-cols-3 grid-cols-2 gap-3">
        {CARDS.map((card) => (
          <span key={card} className="flex flex-col gap-3 rounded-md border p-3">
            <Skeleton className="h-3 w-3/4" />
            <Skeleton className="h-6 w-1/2" />
          </span>
        ))}
      </span>
      <Card>
        <Skeleton className="mb-4 w-48" />
        <Skeleton className="h-75" />
      </Card>
    </output>
  );
}
