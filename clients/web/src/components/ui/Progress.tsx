// How far something has come: a track with a bar as wide as the share that is done.
import type { ComponentProps } from 'react';
import { cn } from './class-names.ts';

export interface ProgressProps extends ComponentProps<'div'> {
  value?: number;
  max?: number;
  /** In the colour of what needs somebody's attention. */
  isCritical?: boolean;
}

export function Progress({ value = 0, max = 100, isCritical = false, className, ...rest }: ProgressProps) {
  const percent = max > 0 ? Math.min(100, Math.max(0, (value / max) * 100)) : 0;
  return (
    <div
      {...rest}
      role="progressbar"
      aria-valuenow={value}
      aria-valuemin={0}
      aria-valuemax={max}
      className={cn('h-2 w-full overflow-hidden rounded-full bg-primary/20', className)}
    >
      <div
        className={cn(
          'h-full transition-[width] duration-300 ease-in-out',
          isCritical ? 'bg-(--destructive)' : 'bg-primary',
        )}
        style={{ width: `${percent}%` }}
      />
    </div>
  );
}
