// The card around a chart: title, legend, and an area of fixed height for the chart or for the reason why there is none, so
// that nothing moves when it appears. It doesn't import the chart library: a screen can show the card while that loads.
import type { ReactNode } from 'react';
import { Card } from './Card.tsx';
import { EmptyState } from './EmptyState.tsx';
import { ErrorState, type ErrorStateProps } from './ErrorState.tsx';
import { LoadingText } from './LoadingText.tsx';
import { Skeleton } from './Skeleton.tsx';

export interface ChartSeries {
  name: string;
  /** `var(--chart-1)` and so on. */
  color: string;
}

export interface ChartFrameProps {
  title: ReactNode;
  legend?: readonly ChartSeries[];
  actions?: ReactNode;
  /** Of the chart without title and legend, in pixels. */
  height?: number;
  loading?: boolean;
  /** Says why there is no chart, while there is none. */
  emptyText?: ReactNode;
  error?: Pick<ErrorStateProps, 'what' | 'title' | 'description' | 'onRetry' | 'retryLabel'>;
  retrying?: boolean;
  className?: string;
  /** Fills the frame: give the chart `responsive` and `className="size-full"`. */
  children?: ReactNode;
}

export function ChartFrame({
  title,
  legend = [],
  actions,
  height = 300,
  loading = false,
  emptyText,
  error,
  retrying,
  className,
  children,
}: ChartFrameProps) {
  return (
    <Card title={title} actions={actions} className={className}>
      <div className="flex min-w-0 flex-col justify-center" style={{ height }}>
        {error ? (
          <ErrorState size="compact" {...error} retrying={retrying} />
        ) : loading ? (
          <ChartSkeleton />
        ) : emptyText ? (
          <EmptyState size="compact" title={emptyText} className="text-muted-foreground" />
        ) : (
          children
        )}
      </div>
      <ChartLegend series={legend} />
    </Card>
  );
}

/** Shown below the chart. */
export function ChartLegend({ series }: { series: readonly ChartSeries[] }) {
  if (series.length === 0) return null;
  return (
    <ul className="mt-3 flex flex-wrap justify-center gap-x-4 gap-y-1 text-muted-foreground text-xs">
      {series.map(({ name, color }, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: two series may have the same name
        <li key={index} className="flex min-w-0 items-center gap-1.5">
          <ColorMark color={color} />
          <span className="truncate">{name}</span>
        </li>
      ))}
    </ul>
  );
}

export function ColorMark({ color }: { color: string | undefined }) {
  return (
    <span
      aria-hidden="true"
      className="size-2 shrink-0 rounded-xs forced-color-adjust-none"
      style={{ background: color }}
    />
  );
}

const BARS = [45, 70, 55, 85, 60, 95, 75, 50, 80, 65];

function ChartSkeleton() {
  return (
    <output className="flex h-full items-end gap-2 border-b px-2">
      <LoadingText />
      {BARS.map((percent) => (
        <Skeleton key={percent} className="flex-1 rounded-b-none" style={{ height: `${percent}%` }} />
      ))}
    </output>
  );
}
