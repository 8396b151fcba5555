// A progress bar.
import type { ComponentProps } from 'react';
import { cn } from './class-names.ts';

/**
 * Draws a bar whose filled part is the share of `value` in `max`, and reports both numbers to
 * assistive technology.
 */
export interface ProgressProps extends ComponentProps<'div'> {
  value?: number;
  max?: number;
  /** Shown in the colour of failures. */
  isCritical?: boolean;
}

export function Progress({ value = 0, max = 100, isCritical = false, className, ...rest }: ProgressProps) {
  // A value of 30 with a max of 120 gives 25%. Results are kept within 0 and 100, and a max of 0
  // or less gives 0 rather than a division by zero.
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
