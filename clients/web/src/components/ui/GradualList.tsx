// A list that is short for most users, but may have a thousand rows. The first rows are there at once; the others follow
// without blocking the page, and the browser lays out only those in view. `LongList` is for lists with a scrolling box.
import { type ComponentProps, type ReactNode, startTransition, useEffect, useState } from 'react';
import { cn } from './class-names.ts';

const FIRST_ROWS = 30;

export interface GradualListProps<Item> extends Omit<ComponentProps<'ul'>, 'children'> {
  items: readonly Item[];
  /** Renders an `li` with a key. */
  row: (item: Item, index: number) => ReactNode;
  /** Before the first item. */
  header?: ReactNode;
}

export function GradualList<Item>({ items, row, header, className, ...list }: GradualListProps<Item>) {
  const [isComplete, setComplete] = useState(false);
  useEffect(() => startTransition(() => setComplete(true)), []);
  const shown = isComplete ? items : items.slice(0, FIRST_ROWS);
  return (
    <ul
      {...list}
      className={cn(
        'divide-y [&>li]:[contain-intrinsic-height:auto_64px] [&>li]:[content-visibility:auto]',
        className,
      )}
    >
      {header}
      {shown.map(row)}
    </ul>
  );
}
