// A chart, or a placeholder while it has no data.

import { ChartLegend } from '@/components/ui/ChartFrame.tsx';
import { onDemand } from '@/components/ui/on-demand.tsx';
import { Skeleton } from '@/components/ui/Skeleton.tsx';
import { normalizeChartSpec, PALETTE_DARK, PALETTE_LIGHT } from '@/lib/blocks/chart-spec.ts';
import { useTheme } from '@/theme/theme-provider.tsx';
import { legendOf } from './chart-legend.ts';

/**
 * Created once for the module, so that rendering again doesn't produce a new component and mount
 * the drawing afresh.
 */
const LazyDrawing = onDemand(() => import('./ChartDrawing.tsx'), <Skeleton className="size-full" />);

export function ChartPreview({ data, height = 300 }: { data: unknown; height?: number }) {
  const palette = useTheme().resolvedTheme === 'dark' ? PALETTE_DARK : PALETTE_LIGHT;
  const spec = normalizeChartSpec(data);
  // One series with a row is enough to draw the chart. Data that gives no spec, an empty list of
  // series or only empty series all lead to the placeholder.
  if (!spec?.series.some((series) => series.data.length > 0)) {
    return (
      <div
        style={{ height }}
        className="flex min-w-0 flex-1 items-center justify-center rounded-md border border-dashed text-muted-foreground"
      >
        No data
      </div>
    );
  }
  // `height` covers the drawing alone; the legend adds its own below.
  return (
    <div className="min-w-0 flex-1">
      <div style={{ height }}>
        <LazyDrawing spec={spec} palette={palette} />
      </div>
      <ChartLegend series={legendOf(spec, palette)} />
    </div>
  );
}
