// Messages and documents are blocks with blocks in them. Screens draw them level by level, and thousands of levels
// crash the page.

import { isJsonObject } from './json-text.ts';

/** More than any text needs, and few enough to be drawn. */
const MOST_LEVELS = 100;

/** The same blocks, as they were parsed. What lies too deep stands side by side, in its order. */
export function shallowBlocks<Block>(blocks: readonly Block[], levels = MOST_LEVELS): Block[] {
  if (levels === 0) return sideBySide(blocks) as Block[];
  const below = (part: unknown) => (Array.isArray(part) ? shallowBlocks(part, levels - 1) : part);
  return blocks.map((block) => {
    if (!isJsonObject(block)) return block;
    const { items, children } = block;
    return {
      ...block,
      ...(Array.isArray(items) && { items: items.map(below) }),
      ...(Array.isArray(children) && { children: below(children) }),
    };
  });
}

function sideBySide(blocks: readonly unknown[]): unknown[] {
  const flat: unknown[] = [];
  const waiting: unknown[] = [blocks];
  while (waiting.length > 0) {
    const part = waiting.pop();
    if (Array.isArray(part)) {
      for (const inner of part.toReversed()) waiting.push(inner);
    } else if (isJsonObject(part)) {
      const { items, children, ...own } = part;
      // A list is nothing without its items.
      if (!items) flat.push(own);
      waiting.push(children, items);
    }
  }
  return flat;
}
