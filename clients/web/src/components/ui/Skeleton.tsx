// Placeholders with the shape of what is still loading, so that nothing moves when it appears.
import type { ComponentProps } from 'react';
import { cn } from './class-names.ts';
import { LoadingText } from './LoadingText.tsx';

/** One block. The caller sets the size. */
export function Skeleton({ className, ...rest }: ComponentProps<'div'>) {
  return (
    <div aria-hidden="true" {...rest} className={cn('skeleton h-4 rounded-md bg-secondary', className)} />
  );
}

const ROW_WIDTHS = ['w-3/5', 'w-4/5', 'w-2/5', 'w-3/4', 'w-1/2'];

export interface SkeletonRowsProps {
  rows?: number;
  /** Height of one row; the rows of a side panel are 32 pixels high. */
  rowClassName?: string;
  /** Adds a placeholder for an icon or avatar at the start of each row. */
  withIcon?: boolean;
  className?: string;
}

/** Rows of a list that is loading. */
export function SkeletonRows({ rows = 6, rowClassName, withIcon = false, className }: SkeletonRowsProps) {
  return (
    <output className={cn('block', className)}>
      <LoadingText />
      {Array.from({ length: rows }, (_, row) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the rows are alike and never move
        <span key={row} className={cn('flex h-8 items-center gap-2 px-2', rowClassName)}>
          {withIcon && <Skeleton className="size-4 shrink-0" />}
          <Skeleton className={cn('h-3', ROW_WIDTHS[row % ROW_WIDTHS.length])} />
        </span>
      ))}
    </output>
  );
}
