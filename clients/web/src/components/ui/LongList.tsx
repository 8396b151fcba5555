// A scrolling list of any length: only the rows in view, and some around them, exist. The arrow keys, Page Up
// and Page Down, Home and End go through its rows. For one that begins at its last row see ConversationList.
import { useVirtualizer, type VirtualItem } from '@tanstack/react-virtual';
import {
  type KeyboardEvent,
  type ReactNode,
  type Ref,
  type RefObject,
  useImperativeHandle,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { cn } from './class-names.ts';
import { targetIndex } from './list-keys.ts';
import { useKeptFocus } from './use-kept-focus.ts';

/** Beyond the view on either side, so that the next Tab or turn of the wheel finds its rows. */
const ROWS_AROUND = 8;

/** Where each list with a `place` was left, while the window is open. */
const places = new Map<string, { offset: number; heights: VirtualItem[] }>();

export interface LongListHandle {
  /** Brings the row into view, and with `focus` the keyboard to it. False when the list has no such row. */
  scrollToRow: (key: string | number, options?: { focus?: boolean }) => boolean;
}

export interface LongListProps<Item> {
  items: readonly Item[];
  keyOf: (item: Item) => string | number;
  /** What a row takes as a rule, in pixels; each is measured once it shows. */
  rowHeight: number;
  /** Between rows, in pixels. */
  gap?: number;
  /** The first thing in it that takes the focus is where the arrow keys lead. */
  row: (item: Item) => ReactNode;
  /** Below the last row. */
  footer?: ReactNode;
  /** A name of this list. Whoever leaves the screen finds the list where it was left. */
  place?: string;
  /** The box that scrolls, where the list is only a part of what scrolls in it. By default the list scrolls by itself. */
  scroller?: RefObject<HTMLElement | null>;
  /** "j" and "k" go down and up as well. */
  letterKeys?: boolean;
  /** Its rows say themselves what they are and where they stand, as options do. */
  hasOwnRoles?: boolean;
  className?: string;
  ref?: Ref<LongListHandle>;
}

export function LongList<Item>({
  items,
  keyOf,
  rowHeight,
  gap = 2,
  row,
  footer,
  place,
  scroller,
  letterKeys = false,
  hasOwnRoles = false,
  className,
  ref,
}: LongListProps<Item>) {
  const box = useRef<HTMLDivElement>(null);
  const offset = useOffsetIn(scroller, box);
  const left = place === undefined ? undefined : places.get(place);
  const virtualizer = useVirtualizer({
    count: items.length,
    getScrollElement: () => (scroller ?? box).current,
    scrollMargin: offset,
    estimateSize: () => rowHeight,
    getItemKey: (index) => keyOf(items[index]!),
    overscan: ROWS_AROUND,
    gap,
    // Until the box is measured, right behind the first drawing.
    initialRect: { width: 0, height: window.innerHeight / 2 },
    initialOffset: left?.offset,
    initialMeasurementsCache: left?.heights,
  });
  useLayoutEffect(() => {
    if (place === undefined) return;
    return () => {
      places.set(place, { offset: virtualizer.scrollOffset ?? 0, heights: virtualizer.takeSnapshot() });
    };
  }, [place, virtualizer]);

  const isReadOnly = useIsReadOnly(box);
  const { goTo, followKeys } = useRowFocus(box, items.length, virtualizer.scrollToIndex, () => ({
    letterKeys,
    // The last row in view stays there as the first.
    page: Math.max(Math.floor((virtualizer.scrollRect?.height ?? 0) / rowHeight) - 1, 1),
  }));
  useImperativeHandle(ref, () => ({
    scrollToRow: (key, { focus = false } = {}) => {
      const index = items.findIndex((item) => keyOf(item) === key);
      if (index < 0) return false;
      if (focus) goTo(index);
      else virtualizer.scrollToIndex(index);
      return true;
    },
  }));

  const rows = virtualizer.getVirtualItems();
  const above = (rows[0]?.start ?? offset) - offset;
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the keys come from the rows, which have the focus
    <div
      ref={box}
      tabIndex={isReadOnly ? 0 : -1}
      onKeyDown={isReadOnly ? undefined : followKeys}
      className={cn(
        isReadOnly ? 'focus-ring-inset rounded-md' : 'outline-none',
        !scroller && 'overflow-y-auto',
        className,
      )}
    >
      <div
        role={hasOwnRoles ? undefined : 'list'}
        className="flex flex-col"
        // Its height doesn't hang on the rows that are there. The browser lays a list out while the row with the focus is
        // taken away, and would scroll back from the end of a list that is shorter in that moment.
        style={{ gap, paddingTop: above, height: virtualizer.getTotalSize() }}
      >
        {rows.map(({ key, index }) => (
          <div
            key={key}
            data-index={index}
            ref={virtualizer.measureElement}
            className="shrink-0"
            {...(!hasOwnRoles && {
              role: 'listitem',
              'aria-posinset': index + 1,
              'aria-setsize': items.length,
            })}
          >
            {row(items[index]!)}
          </div>
        ))}
      </div>
      {footer}
    </div>
  );
}

/** How far down in the box that scrolls the list begins. */
function useOffsetIn(
  scroller: RefObject<HTMLElement | null> | undefined,
  list: RefObject<HTMLElement | null>,
): number {
  const [offset, setOffset] = useState(0);
  useLayoutEffect(() => {
    const box = scroller?.current;
    if (!box || !list.current) return;
    const distance = list.current.getBoundingClientRect().top - box.getBoundingClientRect().top;
    setOffset(Math.round(distance + box.scrollTop));
  });
  return offset;
}

const FOCUSABLE = 'a[href], button:not(:disabled), [tabindex]:not([tabindex="-1"])';
const TAKES_ARROWS =
  'input, textarea, select, [contenteditable=true], [role=menu], [role=listbox], [role=dialog]';

/** Nothing in its rows takes the focus: the list itself does, and the browser scrolls it by its keys. */
function useIsReadOnly(box: RefObject<HTMLElement | null>): boolean {
  const [isReadOnly, setReadOnly] = useState(false);
  useLayoutEffect(() => {
    setReadOnly(box.current?.querySelector('[data-index]') != null && !box.current.querySelector(FOCUSABLE));
  });
  return isReadOnly;
}

/** Leads the focus from row to row, also to one that doesn't exist yet. */
function useRowFocus(
  box: React.RefObject<HTMLDivElement | null>,
  count: number,
  scrollToIndex: (index: number) => void,
  keyOptions: () => { letterKeys: boolean; page: number },
) {
  /** The row that the keys were on last; the focus itself is lost when that row is scrolled far away. */
  const current = useRef(-1);
  const wanted = useRef<number>(undefined);

  const focusWanted = () => {
    if (wanted.current === undefined) return;
    const row = box.current?.querySelector(`[data-index="${wanted.current}"]`);
    if (!row) return;
    current.current = wanted.current;
    wanted.current = undefined;
    // From a row with nothing to press, the next key goes on all the same.
    (row.querySelector<HTMLElement>(FOCUSABLE) ?? box.current)?.focus({ preventScroll: true });
  };
  useLayoutEffect(focusWanted);
  // Rows go out of the list by being removed, and by being scrolled away.
  useKeptFocus(box);

  const goTo = (index: number) => {
    wanted.current = index;
    scrollToIndex(index);
    focusWanted();
  };
  const followKeys = (event: KeyboardEvent<HTMLDivElement>) => {
    const target = event.target as HTMLElement;
    // Menus and dialogs of a row send their keys through it as well.
    if (event.defaultPrevented || !box.current?.contains(target)) return;
    // The list itself may stand in a dialog.
    if (box.current.contains(target.closest(TAKES_ARROWS))) return;
    if (event.ctrlKey || event.metaKey || event.altKey || event.shiftKey) return;
    const row = target.closest<HTMLElement>('[data-index]');
    if (row) current.current = Number(row.dataset.index);
    const next = targetIndex(event.key, current.current, count, keyOptions());
    if (next === undefined) return;
    event.preventDefault();
    goTo(next);
  };
  return { goTo, followKeys };
}
