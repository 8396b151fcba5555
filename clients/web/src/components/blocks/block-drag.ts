// Drags a block among its siblings by its handle. Nothing is rendered while the pointer moves.

const REF_ID = 'data-nest-ref';
const LIST = 'data-nest-list';
const GROUP = 'data-nest-group';
const ACTIVATION_PX = 4;
/** The page scrolls while the pointer is this close to its edge. */
const EDGE_PX = 48;

/** Attributes for the elements around a list, a group of its items and a single item. */
export const sortableList = { [LIST]: '' };

export const sortableGroup = { [GROUP]: '' };

export const sortableItem = (refId: number) => ({ [REF_ID]: refId });

/** Whether this element is the block's own place on a page, and not a copy in a view or synced block. */
export function standsHere(block: Element): boolean {
  return block.parentElement?.hasAttribute(REF_ID) ?? false;
}

/** Groups only limit rendering, and have no meaning for what is near. */
export function isNestGroup(element: Element): boolean {
  return element.hasAttribute(GROUP);
}

const refIdOf = (item: Element) => Number(item.getAttribute(REF_ID));

/** The height that two boxes have in common. */
function overlap(one: DOMRect, other: DOMRect): number {
  return Math.min(one.bottom, other.bottom) - Math.max(one.top, other.top);
}

/** The sibling that overlaps most with the dragged box. */
function targetOf(dragged: DOMRect, items: readonly Element[]): Element | undefined {
  let best: { item: Element; shared: number } | undefined;
  for (const item of items) {
    const shared = overlap(dragged, item.getBoundingClientRect());
    if (shared > (best?.shared ?? 0)) best = { item, shared };
  }
  return best?.item;
}

function scrollerOf(element: Element): Element {
  for (let parent = element.parentElement; parent; parent = parent.parentElement) {
    if (/auto|scroll/.test(getComputedStyle(parent).overflowY)) return parent;
  }
  return document.documentElement;
}

/**
 * Starts a drag on a pressed handle. The list item around the handle follows the pointer. Dropping it on another item
 * of the list calls `onDrop` with both references; Escape cancels.
 */
export function startBlockDrag(
  press: { currentTarget: Element; pointerId: number; clientY: number },
  onDrop: (movedRefId: number, targetRefId: number) => void,
): void {
  const item = press.currentTarget.closest<HTMLElement>(`[${REF_ID}]`);
  const list = item?.closest(`[${LIST}]`);
  if (!item || !list) return;
  const siblings = () =>
    [...list.querySelectorAll(`[${REF_ID}]`)].filter((entry) => entry.closest(`[${LIST}]`) === list);
  const scroller = scrollerOf(list);
  /** Distance between the pointer and the item's upper edge. */
  const grip = press.clientY - item.getBoundingClientRect().top;
  const ending = new AbortController();
  const { signal } = ending;
  /** Groups clip their content and skip it outside the visible area, which would hide the dragged item. */
  const showGroups = (visibility: string) => {
    for (let around = item.parentElement; around && isNestGroup(around); around = around.parentElement) {
      around.style.contentVisibility = visibility;
    }
  };
  const marker = document.createElement('div');
  marker.className = 'pointer-events-none fixed z-50 h-0.5 rounded-full bg-primary';
  let pointerY = press.clientY;
  let isDragging = false;
  /** Current offset of the item from its place in the list. */
  let moved = 0;
  let target: Element | undefined;

  const draw = () => {
    // Measured on every move: blocks above change their height when they become visible or are edited by others.
    const home = item.getBoundingClientRect().top - moved;
    const distance = pointerY - grip - home;
    if (!isDragging) {
      if (Math.abs(distance) < ACTIVATION_PX) return;
      isDragging = true;
      Object.assign(item.style, { opacity: '0.35', position: 'relative', zIndex: '1' });
      showGroups('visible');
      document.body.append(marker);
    }
    moved = distance;
    item.style.transform = `translateY(${moved}px)`;
    const box = item.getBoundingClientRect();
    target = targetOf(
      box,
      siblings().filter((sibling) => sibling !== item),
    );
    marker.hidden = !target;
    if (!target) return;
    const place = target.getBoundingClientRect();
    const isBelow = Boolean(item.compareDocumentPosition(target) & Node.DOCUMENT_POSITION_FOLLOWING);
    Object.assign(marker.style, {
      left: `${place.left}px`,
      width: `${place.width}px`,
      top: `${isBelow ? place.bottom : place.top}px`,
    });
  };

  const scrollAtEdges = setInterval(() => {
    // Another user has deleted the block.
    if (!item.isConnected) end();
    if (!isDragging || !item.isConnected) return;
    const { top, bottom } = scroller.getBoundingClientRect();
    const step = pointerY < top + EDGE_PX ? -12 : pointerY > bottom - EDGE_PX ? 12 : 0;
    if (step !== 0) scroller.scrollTop += step;
  }, 16);

  const end = () => {
    ending.abort();
    clearInterval(scrollAtEdges);
    marker.remove();
    Object.assign(item.style, { opacity: '', position: '', zIndex: '', transform: '' });
    showGroups('');
  };

  const follow = (event: PointerEvent) => {
    if (event.pointerId !== press.pointerId) return;
    pointerY = event.clientY;
    draw();
  };
  const drop = (event: PointerEvent) => {
    if (event.pointerId !== press.pointerId) return;
    const dropped = isDragging && target;
    end();
    if (dropped) onDrop(refIdOf(item), refIdOf(dropped));
  };
  const cancelOnEscape = (event: KeyboardEvent) => {
    if (event.key !== 'Escape') return;
    event.stopPropagation();
    end();
  };
  window.addEventListener('pointermove', follow, { signal });
  // The mouse wheel scrolls during a drag as well.
  scroller.addEventListener('scroll', draw, { signal });
  window.addEventListener('pointerup', drop, { signal });
  window.addEventListener('pointercancel', end, { signal });
  window.addEventListener('keydown', cancelOnEscape, { signal, capture: true });
}
