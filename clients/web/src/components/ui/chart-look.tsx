// The look of `recharts` charts, as props to spread over its parts. This file doesn't import the library.
import type { TooltipContentProps } from 'recharts';
import { ChartTooltip } from './ChartTooltip.tsx';

export const gridLook = { stroke: 'var(--border)', strokeDasharray: '3 3' };

export const axisLook = {
  stroke: 'var(--border)',
  tick: { fill: 'var(--muted-foreground)', fontSize: 12 },
  tickLine: false,
};

/** For areas, lines and bars, without an animation. */
export const seriesLook = { isAnimationActive: false };

/** For `Tooltip`. */
export function tooltipLook(formatValue: (value: number) => string = String) {
  return {
    isAnimationActive: false,
    cursor: { stroke: 'var(--boundary)', fill: 'var(--accent)', fillOpacity: 0.5 },
    content: (props: TooltipContentProps) => <ChartTooltip {...props} formatValue={formatValue} />,
  };
}
