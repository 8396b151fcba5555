// Finds the elements in which blocks are drawn, and the block of an element.

const BLOCK = 'data-block';
const FIXED_RIGHTS = 'data-fixed-rights';
/** Rows of a table view have an attribute of their own for the id of their block. */
export const VIEW_ROW = 'data-view-row';

/** An id alone makes a block a target for jumps, without selection or comments. Views use this. */
export const elementIdOf = (blockId: string) => `block-${blockId}`;

/** Attributes of the element around a block. */
export function blockElement(id: string, canHide: boolean) {
  return { id: elementIdOf(id), [BLOCK]: id, ...(canHide ? {} : { [FIXED_RIGHTS]: '' }) };
}

/** The element of a block; null until it is drawn. */
export function elementOfBlock(id: string): HTMLElement | null {
  return document.getElementById(elementIdOf(id));
}

/** All elements of a block: views and synced blocks draw it a second time. */
export function elementsOfBlock(id: string): Element[] {
  const blocks = [...document.querySelectorAll(`[${BLOCK}]`)];
  return blocks.filter((block) => block.getAttribute(BLOCK) === id);
}

/** The element of a block that the user points at or edits in; otherwise its first one. */
export function usedElementOf(id: string): Element | undefined {
  const places = elementsOfBlock(id);
  const isUsed = (place: Element) => place.matches(':hover') || place.contains(document.activeElement);
  return places.find(isUsed) ?? places[0];
}

/** The innermost block around an element. */
export function blockAround(target: EventTarget | null): { id: string; canHide: boolean } | undefined {
  const element = target instanceof Element ? target.closest(`[${BLOCK}]`) : null;
  const id = element?.getAttribute(BLOCK);
  return id ? { id, canHide: !element?.hasAttribute(FIXED_RIGHTS) } : undefined;
}

/** The id of the block whose text the user edits in this element: the row of a table view, or the innermost block. */
export function editedBlockId(target: EventTarget | null): string | undefined {
  const row = target instanceof Element ? target.closest(`[${VIEW_ROW}]`) : null;
  return row?.getAttribute(VIEW_ROW) ?? blockAround(target)?.id;
}
