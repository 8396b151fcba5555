// The rich-text editor for any screen: its libraries load when the first one is shown.

import { onDemand } from '@/components/ui/on-demand.tsx';
import { Skeleton } from '@/components/ui/Skeleton.tsx';

export const LazyBlockEditor = onDemand(
  () => import('./block-editor.tsx'),
  <Skeleton className="h-full min-h-[inherit] w-full" />,
);
