// The frame that all layouts share: title, number of items and summary line.

import type { Block } from '@corvantile/state/blocks/block-records.ts';
import type { ReactNode } from 'react';
import { computeAggregate, deriveLabel, formatValue, type ViewBlockData } from '@/lib/blocks/view-query.ts';

/** The properties of every layout component. */
export interface LayoutProps {
  block: Block;
  view: ViewBlockData;
  items: readonly Block[];
}

export interface ViewFrameProps {
  view: ViewBlockData;
  /** The name of the layout, for the title of a view without one. */
  layout: string;
  items: readonly Block[];
  /** False hides the summary line. */
  hasSummary?: boolean;
  children: ReactNode;
}

export function ViewFrame({ view, layout, items, hasSummary = true, children }: ViewFrameProps) {
  const title = view.title ?? `${view.sourceType} · ${layout}`;
  return (
    <section aria-label={title} className="my-2">
      <header className="flex h-8 items-center justify-between gap-2">
        <h3 className="truncate font-semibold">{title}</h3>
        <span className="text-muted-foreground text-xs tabular-nums">{items.length}</span>
      </header>
      {hasSummary && <SummaryBar items={items} columns={view.summaryColumns} />}
      {children}
    </section>
  );
}

function SummaryBar({
  items,
  columns,
}: {
  items: readonly Block[];
  columns: ViewBlockData['summaryColumns'];
}) {
  if (columns.length === 0) return null;
  return (
    <dl className="mb-2 flex flex-wrap gap-x-4 gap-y-1 text-xs">
      {columns.map((column, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: two columns may be equal
        <div key={index} className="flex gap-1">
          <dt className="text-muted-foreground">{column.label ?? deriveLabel(column)}</dt>
          <dd className="tabular-nums">{formatValue(computeAggregate(items, column), column.format)}</dd>
        </div>
      ))}
    </dl>
  );
}
