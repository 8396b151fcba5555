// A virtualized list: only the rows in view, and some around them, are in the page. The arrow keys, Page Up and Page Down,
// Home and End move through the rows. For lists that start at their last row use `ConversationList`.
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
  /** Between rows, in pixels. */
  gap?: number;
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
  /** The rows set their own roles and positions, as options do. */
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
      // Options belong to a list outside, which alone takes the focus.
      tabIndex={hasOwnRoles ? undefined : isReadOnly ? 0 : -1}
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

/** Nothing in its rows takes the focus: the list itself does, and the browser scrolls it by its keys. */
function useIsReadOnly(box: RefObject<HTMLElement | null>): boolean {
  const [isReadOnly, setReadOnly] = useState(false);
  useLayoutEffect(() => {
    setReadOnly(box.current?.querySelector('[data-index]') != null && !box.current.querySelector(FOCUSABLE));
  });
  return isReadOnly;
}

/** Moves the focus from row to row, also to rows that are not in the page yet. */
function useRowFocus(
  box: React.RefObject<HTMLDivElement | null>,
  count: number,
  scrollToIndex: (index: number) => void,
  keyOptions: () => { letterKeys: boolean; page: number },
) {
  /** The row that was focused last. The focus itself is lost when that row is scrolled out of the page. */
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
    if (event.defaultPrevented || !box.current?.contains(target)) return;
    // The list itself may be in a dialog.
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
