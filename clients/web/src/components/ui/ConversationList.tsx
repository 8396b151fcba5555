// A list that starts at its last row, as conversations do. All rows are in the page, and the browser draws those in view.
// Only the browser maintains the scroll position. The list scrolls in reverse (`scrollTop` is 0 at the end), so it stays at
// the end when rows are added there, and older rows are added above without moving anything. Scroll anchoring does the rest.
//
// Don't set `scrollTop` from outside, use the handle. For another conversation give the list another `key`.
import {
  memo,
  type ReactNode,
  type Ref,
  useCallback,
  useEffect,
  useImperativeHandle,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { cn } from './class-names.ts';
import { type RowBlock, rowBlocks } from './row-blocks.ts';

/** Pixels from the end within which the user still follows the conversation. */
const AT_END = 50;
/** Pixels above the view at which older rows are loaded. */
const LOOK_AHEAD = 200;
/** Pixels that stay free above a row that was scrolled to the top. */
const ROOM_ABOVE = 16;
/** Blocks to lay out on either side of a row before scrolling to it; more than the browser draws around the view. */
const BLOCKS_AROUND = 2;
/** The pause after a page without new rows, unless the user scrolls before. */
const NEXT_TRY_MS = 5000;

export interface ConversationListHandle {
  scrollToEnd: () => void;
  /** False when the list has no such row. */
  scrollToRow: (key: string | number, place?: 'top' | 'middle') => boolean;
}

export interface ConversationListProps<Item> {
  /** Oldest first. A row is rendered again only when its item or the one before it is another object. */
  items: readonly Item[];
  keyOf: (item: Item) => string | number;
  /** Renders a row; `before` is the item above, for separators and groups. Give a stable function. */
  row: (item: Item, before: Item | undefined) => ReactNode;
  /** The usual height of a row in pixels, until it has been in view. */
  rowHeight: number;
  /** Names the list. */
  label: string;
  /** Opens with this row at the top, as soon as it is loaded and unless the user has scrolled by then; else at the end. */
  startAt?: string | number;
  hasOlder?: boolean;
  loadingOlder?: boolean;
  onLoadOlder?: () => void;
  /** Whether the user is at the end and follows new rows. True at first. */
  onAtEndChange?: (isAtEnd: boolean) => void;
  /** Above the first row, such as a spinner while older ones load. */
  header?: ReactNode;
  /** Below the last row. */
  footer?: ReactNode;
  className?: string;
  ref?: Ref<ConversationListHandle>;
}

export function ConversationList<Item>({
  items,
  keyOf,
  row,
  rowHeight,
  label,
  startAt,
  hasOlder = false,
  loadingOlder = false,
  onLoadOlder,
  onAtEndChange,
  header,
  footer,
  className,
  ref,
}: ConversationListProps<Item>) {
  const box = useRef<HTMLElement>(null);
  /** Pixels between the view and the end. Reading it from the box would force a layout. */
  const fromEnd = useRef(0);
  const hasMoved = useRef(false);
  const firstKey = items[0] && keyOf(items[0]);
  const lastItem = items.at(-1);
  const lastKey = lastItem && keyOf(lastItem);

  /**
   * The element above the row that the user was taken to. It is excluded from scroll anchoring, so that the browser anchors
   * to that row.
   */
  const aboveHeld = useRef<HTMLElement>(null);
  const holdRow = useCallback((target: HTMLElement | undefined) => {
    aboveHeld.current?.style.removeProperty('overflow-anchor');
    const above = target?.previousElementSibling ?? target?.parentElement?.previousElementSibling;
    aboveHeld.current = above instanceof HTMLElement ? above : null;
    aboveHeld.current?.style.setProperty('overflow-anchor', 'none');
  }, []);
  const readerMoves = () => {
    hasMoved.current = true;
    if (aboveHeld.current) holdRow(undefined);
  };

  const scrollToRow = useCallback(
    (key: string | number, place: 'top' | 'middle' = 'middle') => {
      const view = box.current;
      const target = view?.querySelector<HTMLElement>(`[data-row="${CSS.escape(String(key))}"]`);
      if (!view || !target) return false;
      drawAround(target);
      const { top, height } = target.getBoundingClientRect();
      const room = place === 'top' ? ROOM_ABOVE : Math.max((view.clientHeight - height) / 2, 0);
      view.scrollTop += top - view.getBoundingClientRect().top - room;
      holdRow(place === 'top' ? target : undefined);
      return true;
    },
    [holdRow],
  );
  useImperativeHandle(
    ref,
    () => ({
      scrollToEnd: () => {
        if (box.current) box.current.scrollTop = 0;
      },
      scrollToRow,
    }),
    [scrollToRow],
  );

  useLayoutEffect(() => {
    if (startAt === undefined || hasMoved.current) return;
    hasMoved.current = scrollToRow(startAt, 'top');
  });

  // biome-ignore lint/correctness/useExhaustiveDependencies: a new last row is what this is about
  useLayoutEffect(() => {
    if (fromEnd.current > 0 && fromEnd.current < AT_END && box.current) box.current.scrollTop = 0;
  }, [lastKey]);

  const blocks = useRowBlocks(items, keyOf);
  useOlderRows({ box, firstKey, hasOlder, loadingOlder, onLoadOlder });

  return (
    <section
      ref={box}
      aria-label={label}
      // biome-ignore lint/a11y/noNoninteractiveTabindex: it is scrolled with the keyboard
      tabIndex={0}
      onWheel={readerMoves}
      onPointerDown={readerMoves}
      onKeyDown={readerMoves}
      onScroll={({ currentTarget }) => {
        const wasAtEnd = fromEnd.current < AT_END;
        fromEnd.current = -currentTarget.scrollTop;
        const isAtEnd = fromEnd.current < AT_END;
        if (isAtEnd !== wasAtEnd) onAtEndChange?.(isAtEnd);
      }}
      className={cn(
        'focus-ring-inset flex flex-col-reverse overflow-y-auto overflow-x-hidden overscroll-contain',
        className,
      )}
    >
      {/* The rows are in a box of their own, since `flex-col-reverse` would reverse their order for reading and copying. */}
      <div className="relative mb-auto shrink-0">
        {/* Without scroll anchoring, since older rows are added below it. */}
        <div className="[overflow-anchor:none]">{header}</div>
        {blocks.map((block) => (
          <Block key={block.id} block={block} keyOf={keyOf} rowHeight={rowHeight} row={row} />
        ))}
        {footer}
      </div>
    </section>
  );
}

/** Rows that were never in view have an estimated height. Lays out those around the target, to know its real position. */
function drawAround(target: HTMLElement) {
  const block = target.parentElement!;
  const blocks = [...block.parentElement!.children];
  const at = blocks.indexOf(block);
  for (const near of blocks.slice(Math.max(at - BLOCKS_AROUND, 0), at + BLOCKS_AROUND + 1)) {
    if (near instanceof HTMLElement) near.style.contentVisibility = 'visible';
  }
}

function useRowBlocks<Item>(items: readonly Item[], keyOf: (item: Item) => string | number) {
  const shown = useRef<{ items: readonly Item[]; blocks: readonly RowBlock<Item>[] }>({
    items: [],
    blocks: [],
  });
  const { items: shownItems, blocks: shownBlocks } = shown.current;
  const blocks = items === shownItems ? shownBlocks : rowBlocks(items, keyOf, shownBlocks);
  useLayoutEffect(() => {
    shown.current = { items, blocks };
  });
  return blocks;
}

interface BlockProps<Item> {
  block: RowBlock<Item>;
  keyOf: (item: Item) => string | number;
  rowHeight: number;
  row: (item: Item, before: Item | undefined) => ReactNode;
}

/**
 * Rows that the browser lays out or skips together, so that the cost of a new row doesn't grow with the list. The rows have
 * no `content-visibility` of their own: with nested estimates the browser loses the scroll position.
 */
const Block = memo(function Block<Item>({ block, keyOf, rowHeight, row }: BlockProps<Item>) {
  const { items, before } = block;
  // It stays the same, however many rows follow: after a change of this style the browser doesn't anchor the
  // scroll position, and what the user reads would jump.
  const [height] = useState(items.length * rowHeight);
  return (
    <div style={{ contentVisibility: 'auto', containIntrinsicHeight: `auto ${height}px` }}>
      {items.map((item, index) => {
        const key = keyOf(item);
        return (
          <Row key={key} name={key} item={item} before={index > 0 ? items[index - 1] : before} row={row} />
        );
      })}
    </div>
  );
}) as <Item>(props: BlockProps<Item>) => ReactNode;

interface RowProps<Item> {
  name: string | number;
  item: Item;
  before: Item | undefined;
  row: (item: Item, before: Item | undefined) => ReactNode;
}

const Row = memo(function Row<Item>({ name, item, before, row }: RowProps<Item>) {
  return <div data-row={name}>{row(item, before)}</div>;
}) as <Item>(props: RowProps<Item>) => ReactNode;

interface OlderRows {
  box: React.RefObject<HTMLElement | null>;
  firstKey: string | number | undefined;
  hasOlder: boolean;
  loadingOlder: boolean;
  onLoadOlder: (() => void) | undefined;
}

/** Loads older rows when the user comes near the first one, a page at a time. After a page without new rows it pauses. */
function useOlderRows({ box, firstKey, hasOlder, loadingOlder, onLoadOlder }: OlderRows) {
  const load = useRef(onLoadOlder);
  load.current = onLoadOlder;
  const askedAbove = useRef<string | number | undefined>(undefined);
  useEffect(() => {
    const view = box.current;
    if (!hasOlder || loadingOlder || firstKey === undefined || !view) return;
    const ask = () => {
      // `scrollTop` is counted from the end. An IntersectionObserver would miss that rows above get their real heights.
      const above = view.scrollHeight - view.clientHeight + view.scrollTop;
      if (above > LOOK_AHEAD) return;
      view.removeEventListener('scroll', ask);
      askedAbove.current = firstKey;
      load.current?.();
    };
    view.addEventListener('scroll', ask, { passive: true });
    const timer = setTimeout(ask, askedAbove.current === firstKey ? NEXT_TRY_MS : 0);
    return () => {
      clearTimeout(timer);
      view.removeEventListener('scroll', ask);
    };
  }, [box, firstKey, hasOlder, loadingOlder]);
}
