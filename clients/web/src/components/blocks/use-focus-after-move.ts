// What moves to another column, or far away on a long page, is drawn anew there. Whoever was at work in it goes on at the
// same place.

import { type RefObject, useLayoutEffect, useRef } from 'react';
import { selectIn, selectionIn, type TextSelection } from './block-fields.ts';

const CONTROLS = 'a, button, input, select, textarea, [contenteditable]';

interface Place {
  entry: string;
  control: number;
  selection: TextSelection | undefined;
}

/** In what has gone away in this very moment. */
let left: Place | undefined;

/** For the element around an entry of a list. */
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
      // What was typed last was saved as the card went away, and is there after this drawing.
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
