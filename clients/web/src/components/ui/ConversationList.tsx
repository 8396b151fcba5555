// A list that begins at its last row, as conversations do. All rows exist; the browser draws those in view and is the only
// one who keeps the place: the box counts its scrolling from the end, so the end stays in view while one is there and older
// rows come in above without moving anything, and the browser's scroll anchoring holds the rest while rows come or grow.
//
// Nothing outside sets `scrollTop`: use the handle. For another conversation give the list another `key`.
import {
  memo,
  type ReactNode,
  type Ref,
  useCallback,
  useEffect,
  useImperativeHandle,
  useLayoutEffect,
  useRef,
} from 'react';
import { flushSync } from 'react-dom';
import { cn } from './class-names.ts';
import { type RowBlock, rowBlocks } from './row-blocks.ts';

/** So close to the end a reader still follows the conversation. */
const AT_END = 50;
/** Older rows are asked for before the first one comes into view. */
const LOOK_AHEAD = 200;
/** What stays free above a row that was scrolled to the top. */
const ROOM_ABOVE = 16;
/** Laid out on either side of a row that is scrolled to; more than what the browser draws around the view. */
const BLOCKS_AROUND = 2;
/** After a page that brought nothing, unless the reader scrolls before. */
const NEXT_TRY_MS = 5000;

export interface ConversationListHandle {
  scrollToEnd: () => void;
  /** False when the list has no such row. */
  scrollToRow: (key: string | number, place?: 'top' | 'middle') => boolean;
}

export interface ConversationListProps<Item> {
  /** Oldest first. A row is drawn again only when its item or the one before it is another object. */
  items: readonly Item[];
  keyOf: (item: Item) => string | number;
  /** Draws a row; `before` is the item above, for separators and groups. Keep the function the same between drawings. */
  row: (item: Item, before: Item | undefined) => ReactNode;
  /** What a row takes as a rule, in pixels, until it was in view. */
  rowHeight: number;
  /** Names the list. */
  label: string;
  /** Opens with this row at the top, once it is known, unless the reader has moved by then; else at the end. */
  startAt?: string | number;
  hasOlder?: boolean;
  loadingOlder?: boolean;
  onLoadOlder?: () => void;
  /** Whether the reader is at the end and follows new rows. True at first. */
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
  /** How far from the end the reader is. The box itself would have to be laid out to tell. */
  const fromEnd = useRef(0);
  const hasMoved = useRef(false);
  const firstKey = items[0] && keyOf(items[0]);
  const lastItem = items.at(-1);
  const lastKey = lastItem && keyOf(lastItem);

  /** Above the row that the reader was brought to. While it is no hold for the browser, that row is. */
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
      // biome-ignore lint/a11y/noNoninteractiveTabindex: whoever reads by keyboard scrolls it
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
      {/* In a box of its own, the rows keep their order for reading, searching and copying. */}
      <div className="relative mb-auto shrink-0">
        {/* Not to be held on to when older rows come in below them. */}
        <div className="[overflow-anchor:none]">{header}</div>
        {blocks.map((block) => (
          <Block key={block.id} block={block} keyOf={keyOf} rowHeight={rowHeight} row={row} />
        ))}
        {footer}
      </div>
    </section>
  );
}

/** For what makes a row longer: the list holds on to its end, but whoever asked for more of the row stays where it begins. */
export function growDownwards(row: Element, grow: () => void): void {
  const { top } = row.getBoundingClientRect();
  flushSync(grow);
  const view = row.closest('section');
  if (view) view.scrollTop += row.getBoundingClientRect().top - top;
}

/** Heights of rows that were never in view are guesses. Has those around a target laid out, so that it is found where it will be. */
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

/** Rows that are drawn, laid out and skipped together, so that a new one costs the same however many there are. None of them
 * skips anything by itself: with guesses inside of guesses the browser loses the place. */
const Block = memo(function Block<Item>({ block, keyOf, rowHeight, row }: BlockProps<Item>) {
  const { items, before } = block;
  return (
    <div style={{ contentVisibility: 'auto', containIntrinsicHeight: `auto ${items.length * rowHeight}px` }}>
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

/** Asks for older rows when the start comes near the view. One page at a time; after one that brought nothing, not at once. */
function useOlderRows({ box, firstKey, hasOlder, loadingOlder, onLoadOlder }: OlderRows) {
  const load = useRef(onLoadOlder);
  load.current = onLoadOlder;
  const askedAbove = useRef<string | number | undefined>(undefined);
  useEffect(() => {
    const view = box.current;
    if (!hasOlder || loadingOlder || firstKey === undefined || !view) return;
    const ask = () => {
      // Counted from the end. An observer would miss it when rows above get their real heights while the reader is there.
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
