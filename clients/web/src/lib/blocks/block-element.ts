// How a drawn block is found again: by a jump to it, by the surface around the page.

const BLOCK = 'data-block';
const FIXED_RIGHTS = 'data-fixed-rights';

/** Attributes of the element around a block. */
export function blockElement(id: string, canHide: boolean) {
  return { id: `block-${id}`, [BLOCK]: id, ...(canHide ? {} : { [FIXED_RIGHTS]: '' }) };
}

/** The element of a block, once it is drawn. */
export function elementOfBlock(id: string): HTMLElement | null {
  return document.getElementById(`block-${id}`);
}

/** The innermost block around a place on the page. */
export function blockAround(target: EventTarget | null): { id: string; canHide: boolean } | undefined {
  const element = target instanceof Element ? target.closest(`[${BLOCK}]`) : null;
  const id = element?.getAttribute(BLOCK);
  return id ? { id, canHide: !element?.hasAttribute(FIXED_RIGHTS) } : undefined;
}
