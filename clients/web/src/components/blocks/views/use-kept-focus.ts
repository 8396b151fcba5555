// A card that moves to another column is drawn anew there. Whoever was at work in it goes on at the same place.

import { type RefObject, useLayoutEffect, useRef } from 'react';
import { selectIn, selectionIn, type TextSelection } from '../block-fields.ts';

const CONTROLS = 'a, button, input, select, textarea, [contenteditable]';

interface Place {
  cardId: string;
  control: number;
  selection: TextSelection | undefined;
}

/** Of a card that has gone away in this very moment. */
let left: Place | undefined;

/** For the element around a card. */
export function useKeptFocus(cardId: string): RefObject<HTMLDivElement | null> {
  const card = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    const element = card.current;
    if (!element) return;
    const controls = () => [...element.querySelectorAll<HTMLElement>(CONTROLS)];
    if (left?.cardId === cardId) {
      const { control: index, selection } = left;
      const control = controls()[index];
      control?.focus();
      // What was typed last was saved as the card went away, and is there after this drawing.
      if (control && selection) queueMicrotask(() => selectIn(control, selection));
    }
    return () => {
      const control = controls().find((entry) => entry === document.activeElement);
      if (!control) return;
      left = { cardId, control: controls().indexOf(control), selection: selectionIn(control) };
      queueMicrotask(() => {
        left = undefined;
      });
    };
  }, [cardId]);
  return card;
}
