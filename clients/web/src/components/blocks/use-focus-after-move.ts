// An item that moves to another column, or far away on a long page, is mounted again there. If the user was editing it,
// the focus and the caret return to the same control.

import { type RefObject, useLayoutEffect, useRef } from 'react';
import { selectIn, selectionIn, type TextSelection } from './block-fields.ts';

const CONTROLS = 'a, button, input, select, textarea, [contenteditable]';

interface Place {
  entry: string;
  control: number;
  selection: TextSelection | undefined;
}

/** The focus of an item that has just unmounted. */
let left: Place | undefined;

/** For the element around a list item. */
export function useFocusAfterMove(entry: string): RefObject<HTMLDivElement | null> {
  const box = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    const element = box.current;
    if (!element) return;
    const controls = () => [...element.querySelectorAll<HTMLElement>(CONTROLS)];
    if (left?.entry === entry) {
      const { control: index, selection } = left;
      const control = controls()[index];
      control?.focus();
      // The text typed last was saved when the item unmounted, and is rendered after this effect.
      if (control && selection) queueMicrotask(() => selectIn(control, selection));
    }
    return () => {
      const control = document.activeElement;
      if (!(control instanceof HTMLElement) || !element.contains(control)) return;
      left = { entry, control: controls().indexOf(control), selection: selectionIn(control) };
      queueMicrotask(() => {
        left = undefined;
      });
    };
  }, [entry]);
  return box;
}
