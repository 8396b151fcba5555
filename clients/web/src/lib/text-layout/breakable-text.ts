// The text of an element, before React creates the element.

import { type CSSProperties, createElement, type ElementType, Fragment, type ReactNode } from 'react';
import { isTangled, type TextBox, textBoxes } from './text-boxes.ts';

/** They hold text alone. */
const WITHOUT_BREAKS = new Set<ElementType>(['option', 'title', 'style', 'text', 'tspan']);

const lineBreak = createElement('wbr');

const piecesOf = (box: TextBox): ReactNode[] => box.flatMap((piece) => [lineBreak, piece]).slice(1);

/** The text as the child of an element. Copied text is the same as before. */
export function withBreaks(text: string): ReactNode {
  const boxes = textBoxes(text);
  if (boxes.length > 1)
    return createElement(
      Fragment,
      null,
      ...boxes.map((box) => createElement('span', { className: 'inline-block' }, ...piecesOf(box))),
    );
  return boxes[0]!.length > 1 ? createElement(Fragment, null, ...piecesOf(boxes[0]!)) : text;
}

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

/** The text of a field can't be split. Without these two, it is laid out in a moment all the same. */
const plainLetters: CSSProperties = {
  fontFeatureSettings: '"mark" 0, "mkmk" 0',
  unicodeBidi: 'bidi-override',
};

function withPlainLetters(field: { value?: unknown; style?: CSSProperties }) {
  if (typeof field.value !== 'string' || !isTangled(field.value)) return field;
  return { ...field, style: { ...field.style, ...plainLetters } };
}

export function withBreakableText(type: ElementType, props: unknown): unknown {
  if (type === 'input' || type === 'textarea') return withPlainLetters(props as object);
  if (isComponent(type) || WITHOUT_BREAKS.has(type)) return props;
  const { children } = props as { children?: ReactNode };
  const breakableChildren = breakable(children);
  return breakableChildren === children ? props : { ...(props as object), children: breakableChildren };
}
