// The timeline layout: a bar for each item between its two dates.

import { useMemo } from 'react';
import { datedBlocks, timelineOf } from '@/lib/blocks/timeline.ts';
import { BlockNotice } from '../BlockNotice.tsx';
import { FirstItems } from './FirstItems.tsx';
import { nameOfItem } from './item-name.ts';
import { type LayoutProps, ViewFrame } from './ViewFrame.tsx';

/**
 * Keeps the items for which `datedBlocks` returns an entry and places their bars on one common
 * scale. The scale is made from all dated entries, not just the rendered ones, so bars stay in
 * place when the user shows more. The frame receives the dated blocks only, so its number and
 * summary leave out the rest.
 */
export function TimelineView({ view, items }: LayoutProps) {
  const dated = useMemo(() => datedBlocks(items), [items]);
  // Falsy if there is nothing to place, in which case the notice is shown.
  const timeline = useMemo(() => timelineOf(dated), [dated]);
  return (
    <ViewFrame view={view} layout="timeline" items={dated.map(({ block }) => block)}>
      {!timeline ? (
        <BlockNotice>
          No blocks with valid <code className="font-mono">start_date</code> /{' '}
          <code className="font-mono">end_date</code> fields.
        </BlockNotice>
      ) : (
        <>
          <p className="mb-1 text-muted-foreground text-xs tabular-nums">{timeline.range}</p>
          <FirstItems items={dated}>
            {(shown) => (
              <ol className="flex flex-col gap-1">
                {shown.map((entry) => {
                  // Both are percentages of the row's width: a left of 25 with a width of 50
                  // covers the middle half.
                  const { left, width } = timeline.placeOf(entry);
                  const name = nameOfItem(entry.block, ['title']);
                  return (
                    <li key={entry.block.id} className="relative h-7 rounded-sm bg-muted">
                      <span
                        title={name}
                        className="absolute inset-y-0 truncate rounded-sm bg-primary px-2 text-primary-foreground text-xs leading-7"
                        style={{ left: `${left}%`, width: `${width}%` }}
                      >
                        {name}
                      </span>
                    </li>
                  );
                })}
              </ol>
            )}
          </FirstItems>
        </>
      )}
    </ViewFrame>
  );
}
