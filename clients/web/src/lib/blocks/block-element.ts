// How a drawn block is found again: by a jump to it, by the surface around the page.

const BLOCK = 'data-block';
const FIXED_RIGHTS = 'data-fixed-rights';

/** For the element around a block that can only be jumped to: nobody selects a view or comments on it. */
export const elementIdOf = (blockId: string) => `block-${blockId}`;

/** Attributes of the element around a block. */
export function blockElement(id: string, canHide: boolean) {
  return { id: elementIdOf(id), [BLOCK]: id, ...(canHide ? {} : { [FIXED_RIGHTS]: '' }) };
}

/** The element of a block, once it is drawn. */
export function elementOfBlock(id: string): HTMLElement | null {
  return document.getElementById(elementIdOf(id));
}

/** Views and mirrors draw a block a second time. */
export function elementsOfBlock(id: string): Element[] {
  const blocks = [...document.querySelectorAll(`[${BLOCK}]`)];
  return blocks.filter((block) => block.getAttribute(BLOCK) === id);
}

/** Of all places where a block is drawn, the one that a person points at or has the focus in; else the first. */
export function usedElementOf(id: string): Element | undefined {
  const places = elementsOfBlock(id);
  const isUsed = (place: Element) => place.matches(':hover') || place.contains(document.activeElement);
  return places.find(isUsed) ?? places[0];
}

/** The innermost block around a place on the page. */
export function blockAround(target: EventTarget | null): { id: string; canHide: boolean } | undefined {
  const element = target instanceof Element ? target.closest(`[${BLOCK}]`) : null;
  const id = element?.getAttribute(BLOCK);
  return id ? { id, canHide: !element?.hasAttribute(FIXED_RIGHTS) } : undefined;
}
