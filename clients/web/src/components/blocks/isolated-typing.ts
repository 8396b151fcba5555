// A letter typed into a text of a page is that text's alone. Menus, shortcuts and the page's own event system look at every
// key, to see whether it is theirs; together they take a good part of the time that the letter itself takes.

import { type RefObject, useLayoutEffect } from 'react';
import { noteKeystroke } from '@/lib/blocks/between-keystrokes.ts';

type HearInput = (event: InputEvent) => void;

const texts = new WeakMap<EventTarget, HearInput>();

/** In an empty text "/" opens the menu. */
function isLetter({ key, ctrlKey, metaKey, altKey }: KeyboardEvent): boolean {
  return key.length === 1 && key !== '/' && !ctrlKey && !metaKey && !altKey;
}

function keepKey(event: KeyboardEvent): void {
  if (event.target && texts.has(event.target) && isLetter(event)) event.stopPropagation();
}

function keepInput(event: Event): void {
  const hearInput = event.target && texts.get(event.target);
  if (!hearInput) return;
  event.stopPropagation();
  noteKeystroke();
  hearInput(event as InputEvent);
}

/** What comes between a key and its letter; nobody here waits for these. */
function keepStep(event: Event): void {
  const text = event.target === document ? document.activeElement : event.target;
  if (text && texts.has(text)) event.stopPropagation();
}

window.addEventListener('keydown', keepKey, true);
window.addEventListener('keyup', keepKey, true);
window.addEventListener('input', keepInput, true);
for (const step of ['keypress', 'textInput', 'selectionchange']) {
  window.addEventListener(step, keepStep, true);
}

/** `hearInput` is always the same function. */
export function useIsolatedTyping(field: RefObject<HTMLElement | null>, hearInput: HearInput): void {
  useLayoutEffect(() => {
    if (field.current) texts.set(field.current, hearInput);
  }, [field, hearInput]);
}
