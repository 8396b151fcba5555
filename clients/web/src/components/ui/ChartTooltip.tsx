// What a chart says about the point under the pointer.
import type { ReactNode } from 'react';
import type { TooltipContentProps } from 'recharts';
import { ColorMark } from './ChartFrame.tsx';

/**
 * Shows a row for each payload entry under an optional heading, and renders nothing while no point
 * is active or the payload is empty. Numbers pass through the caller's `formatValue`, other values
 * are shown as plain text, and a missing value becomes an empty string. The mark takes the entry's
 * `color`, or its `fill` where no color is set.
 */
export function ChartTooltip({
  active,
  label,
  payload,
  formatValue,
}: Pick<TooltipContentProps, 'active' | 'label' | 'payload'> & {
  formatValue: (value: number) => string;
}): ReactNode {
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
