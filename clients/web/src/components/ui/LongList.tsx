// A virtualized list: only the rows in view, and some around them, are in the page. Arrow keys, Home and End move through
// the rows. For lists that start at their last row use `ConversationList`.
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

/** Rows to render beyond the view on either side, for the next Tab or turn of the wheel. */
const ROWS_AROUND = 8;

const GAP = 2;

/** The scroll positions of lists with a `place`, for as long as the window is open. */
const places = new Map<string, { offset: number; heights: VirtualItem[] }>();

export interface LongListHandle {
  /** Scrolls to the row, and focuses it with `focus`. False when the list has no such row. */
  scrollToRow: (key: string | number, options?: { focus?: boolean }) => boolean;
}

export interface LongListProps<Item> {
  items: readonly Item[];
  keyOf: (item: Item) => string | number;
  /** The usual height of a row, in pixels. Rows are measured when they are shown. */
  rowHeight: number;
  /** The arrow keys focus the first focusable element in a row. */
  row: (item: Item) => ReactNode;
  /** Below the last row. */
  footer?: ReactNode;
  /** Names the list, to restore its scroll position when the user comes back to the screen. */
  place?: string;
  /** The scrolling element, if the list is only a part of its content. By default the list itself scrolls. */
  scroller?: RefObject<HTMLElement | null>;
  /** "j" and "k" move down and up as well. */
  letterKeys?: boolean;
  className?: string;
  ref?: Ref<LongListHandle>;
}

export function LongList<Item>({
  items,
  keyOf,
  rowHeight,
  row,
  footer,
  place,
  scroller,
  letterKeys = false,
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
    gap: GAP,
    // Until the box is measured, right after the first rendering.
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

  const { goTo, followKeys } = useRowFocus(box, items.length, letterKeys, virtualizer.scrollToIndex);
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
  const below = virtualizer.getTotalSize() - ((rows.at(-1)?.end ?? offset) - offset);
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the keys come from the rows, which have the focus
    <div
      ref={box}
      tabIndex={-1}
      onKeyDown={followKeys}
      className={cn('outline-none', !scroller && 'overflow-y-auto', className)}
    >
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

/** Pixels between the top of the scrolling element's content and the list. */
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

/** Moves the focus from row to row, also to rows that are not in the page yet. */
function useRowFocus(
  box: React.RefObject<HTMLDivElement | null>,
  count: number,
  letterKeys: boolean,
  scrollToIndex: (index: number) => void,
) {
  /** The row that was focused last. The focus itself is lost when that row is scrolled out of the page. */
  const current = useRef(-1);
  const wanted = useRef<number>(undefined);

  const focusWanted = () => {
    if (wanted.current === undefined) return;
    const row = box.current?.querySelector(`[data-index="${wanted.current}"]`);
    const target = row?.querySelector<HTMLElement>(FOCUSABLE);
    if (!target) return;
    current.current = wanted.current;
    wanted.current = undefined;
    target.focus({ preventScroll: true });
  };
  useLayoutEffect(focusWanted);
  // A focused row leaves the page when it is deleted, and when it is scrolled far away.
  useKeptFocus(box);

  const goTo = (index: number) => {
    wanted.current = index;
    scrollToIndex(index);
    focusWanted();
  };
  const followKeys = (event: KeyboardEvent<HTMLDivElement>) => {
    const target = event.target as HTMLElement;
    // React passes on the key events of a row's menus and dialogs as well.
    if (event.defaultPrevented || !box.current?.contains(target) || target.closest(TAKES_ARROWS)) return;
    if (event.ctrlKey || event.metaKey || event.altKey || event.shiftKey) return;
    const row = target.closest<HTMLElement>('[data-index]');
    if (row) current.current = Number(row.dataset.index);
    const next = targetIndex(event.key, current.current, count, letterKeys);
    if (next === undefined) return;
    event.preventDefault();
    goTo(next);
  };
  return { goTo, followKeys };
}
