// The look of `recharts` charts, as props to spread over its parts. This file doesn't import the library.
import type { ReactNode } from 'react';
import type { TooltipContentProps } from 'recharts';
import { ColorMark } from './ChartFrame.tsx';

export const gridLook = { stroke: 'var(--border)', strokeDasharray: '3 3' };

export const axisLook = {
  stroke: 'var(--border)',
  tick: { fill: 'var(--muted-foreground)', fontSize: 12 },
  tickLine: false,
};

/** For areas, lines and bars, without an animation. */
export const seriesLook = { isAnimationActive: false };

type FormatValue = (value: number) => string;

/** For `Tooltip`. */
export function tooltipLook(formatValue: FormatValue = String) {
  return {
    isAnimationActive: false,
    cursor: { stroke: 'var(--boundary)', fill: 'var(--accent)', fillOpacity: 0.5 },
    content: (props: TooltipContentProps) => <ChartTooltip {...props} formatValue={formatValue} />,
  };
}

function ChartTooltip({
  active,
  label,
  payload,
  formatValue,
}: Pick<TooltipContentProps, 'active' | 'label' | 'payload'> & { formatValue: FormatValue }): ReactNode {
  if (!active || payload.length === 0) return null;
  return (
    <div className="rounded-md border bg-popover px-3 py-2 text-popover-foreground text-xs shadow-popover">
      {label !== undefined && label !== '' && <p className="mb-1 font-medium">{label}</p>}
      {payload.map(({ graphicalItemId, name, value, color, fill }) => (
        <p key={`${graphicalItemId}-${name}`} className="flex items-center gap-2">
          <ColorMark color={color ?? fill} />
          <span className="text-muted-foreground">{name}</span>
          <span className="ml-auto pl-4 tabular-nums">
            {typeof value === 'number' ? formatValue(value) : String(value ?? '')}
          </span>
        </p>
      ))}
    </div>
  );
}
