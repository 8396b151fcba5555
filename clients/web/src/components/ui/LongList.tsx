// A scrolling list of any length: only the rows in view, and some around them, exist.
import { useVirtualizer } from '@tanstack/react-virtual';
import { type ReactNode, useRef } from 'react';
import { cn } from './class-names.ts';

/** Beyond the view on either side, so that the next Tab or turn of the wheel finds its rows. */
const ROWS_AROUND = 8;

const GAP = 2;

export interface LongListProps<Item> {
  items: readonly Item[];
  keyOf: (item: Item) => string | number;
  /** What a row takes as a rule, in pixels; each is measured once it shows. */
  rowHeight: number;
  row: (item: Item) => ReactNode;
  /** Below the last row. */
  footer?: ReactNode;
  className?: string;
}

export function LongList<Item>({ items, keyOf, rowHeight, row, footer, className }: LongListProps<Item>) {
  const box = useRef<HTMLDivElement>(null);
  const virtualizer = useVirtualizer({
    count: items.length,
    getScrollElement: () => box.current,
    estimateSize: () => rowHeight,
    getItemKey: (index) => keyOf(items[index]!),
    overscan: ROWS_AROUND,
    gap: GAP,
    // Until the box is measured, right behind the first drawing.
    initialRect: { width: 0, height: window.innerHeight / 2 },
  });
  const rows = virtualizer.getVirtualItems();
  const above = rows[0]?.start ?? 0;
  const below = virtualizer.getTotalSize() - (rows.at(-1)?.end ?? 0);
  return (
    <div ref={box} className={cn('overflow-y-auto', className)}>
      <div className="flex flex-col" style={{ gap: GAP, paddingTop: above, paddingBottom: below }}>
        {rows.map(({ key, index }) => (
          <div key={key} data-index={index} ref={virtualizer.measureElement}>
            {row(items[index]!)}
          </div>
        ))}
      </div>
      {footer}
    </div>
  );
}
