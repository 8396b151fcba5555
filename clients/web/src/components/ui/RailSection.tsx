// A section of a detail page's rail: a title with a count, and rows of facts or other content.
import type { ReactNode } from 'react';
import { cn } from './class-names.ts';

export interface RailSectionProps {
  title: ReactNode;
  /** Shown if it isn't 0. */
  count?: number;
  /** A small button at the title's end. */
  action?: ReactNode;
  className?: string;
  children?: ReactNode;
}

export function RailSection({ title, count = 0, action, className, children }: RailSectionProps) {
  return (
    <section className={cn('shrink-0 rounded-md border', className)}>
      <header className="flex h-8 items-center gap-2 border-b px-3">
        <h2 className="min-w-0 flex-1 truncate font-medium text-muted-foreground text-xs uppercase tracking-wider">
          {title}
        </h2>
        {count > 0 && <span className="font-mono text-muted-foreground text-xs tabular-nums">{count}</span>}
        {action}
      </header>
      <div className="px-3 py-2">{children}</div>
    </section>
  );
}

/** Holds rows of `Fact`. */
export function Facts({ className, children }: { className?: string; children: ReactNode }) {
  return <dl className={cn('flex flex-col gap-1', className)}>{children}</dl>;
}

export interface FactProps {
  label: ReactNode;
  /** For keys, branches and paths. */
  mono?: boolean;
  /** A dash is shown without a value. */
  children?: ReactNode;
}

export function Fact({ label, mono = false, children }: FactProps) {
  const isMissing = children === undefined || children === null || children === '' || children === false;
  return (
    <div className="flex min-h-6 items-baseline gap-3">
      <dt className="w-24 shrink-0 text-muted-foreground text-xs">{label}</dt>
      <dd className={cn('wrap-anywhere min-w-0 flex-1 select-text', mono && 'font-mono text-xs')}>
        {isMissing ? <span className="text-muted-foreground">—</span> : children}
      </dd>
    </div>
  );
}
