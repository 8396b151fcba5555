// The text of an element, before React creates the element.

import type { ElementType, ReactNode } from 'react';
import { withBreaks } from './long-words.ts';

/** They hold text alone. */
const WITHOUT_BREAKS = new Set<ElementType>(['option', 'title', 'style', 'text', 'tspan']);

/** Components get their text as it is: they put it into elements themselves. */
const isComponent = (type: ElementType) => typeof type === 'function' || typeof type === 'object';

/** Runs for every element that is rendered, so it copies nothing unless a word has to break. */
function breakable(child: ReactNode): ReactNode {
  if (typeof child === 'string') return withBreaks(child);
  if (!Array.isArray(child)) return child;
  let changed: ReactNode[] | undefined;
  for (let index = 0; index < child.length; index++) {
    const each = breakable(child[index]);
    if (each === child[index]) continue;
    changed ??= [...child];
    changed[index] = each;
  }
  return changed ?? child;
}

export function withBreakableText(type: ElementType, props: unknown): unknown {
  if (isComponent(type) || WITHOUT_BREAKS.has(type)) return props;
  const { children } = props as { children?: ReactNode };
  const breakableChildren = breakable(children);
  return breakableChildren === children ? props : { ...(props as object), children: breakableChildren };
}
