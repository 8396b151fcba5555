// Shown while a ticket is loading.
import { DetailLayout } from '@/components/ui/DetailLayout.tsx';
import { LoadingText } from '@/components/ui/LoadingText.tsx';
import { Skeleton } from '@/components/ui/Skeleton.tsx';

/**
 * The same DetailLayout as a container for both the rail and the main column, filled with
 * placeholder blocks. The main column is an output element, which acts as a polite status region,
 * so LoadingText can be announced. Output may hold only phrasing content, hence the span around
 * the two short blocks.
 */
export function TicketDetailSkeleton() {
  return (
    <DetailLayout
      railLabel=""
      rail={
        <>
          <Skeleton className="h-11" />
          <Skeleton className="h-20" />
          <Skeleton className="h-20" />
          <Skeleton className="h-28" />
        </>
      }
    >
      <output className="flex flex-col gap-3 p-4">
        <LoadingText />
        <span className="flex gap-2">
          <Skeleton className="w-16" />
          <Skeleton className="w-24" />
        </span>
        <Skeleton className="h-7 w-3/4" />
        <Skeleton className="w-1/2" />
        <Skeleton className="h-64" />
      </output>
    </DetailLayout>
  );
}
