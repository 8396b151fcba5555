// Stops the events of typed characters at the text field that handles them. Menus, shortcuts and React would otherwise
// look at every key, which takes a good part of a keystroke's time.

import { type RefObject, useLayoutEffect } from 'react';
import { noteKeystroke } from '@/lib/blocks/between-keystrokes.ts';

type HandleInput = (event: InputEvent) => void;

const textFields = new WeakMap<EventTarget, HandleInput>();

/** "/" opens the menu in an empty text, so it is passed on. */
function isCharacter({ key, ctrlKey, metaKey, altKey }: KeyboardEvent): boolean {
  return key.length === 1 && key !== '/' && !ctrlKey && !metaKey && !altKey;
}

function stopKey(event: KeyboardEvent): void {
  if (event.target && textFields.has(event.target) && isCharacter(event)) event.stopPropagation();
}

function stopInput(event: Event): void {
  const handleInput = event.target && textFields.get(event.target);
  if (!handleInput) return;
  event.stopPropagation();
  noteKeystroke();
  handleInput(event as InputEvent);
}

/** Events between the key and the input, which have no listener in this application. */
function stopIntermediateEvent(event: Event): void {
  const text = event.target === document ? document.activeElement : event.target;
  if (text && textFields.has(text)) event.stopPropagation();
}

window.addEventListener('keydown', stopKey, true);
window.addEventListener('keyup', stopKey, true);
window.addEventListener('input', stopInput, true);
for (const step of ['keypress', 'textInput', 'selectionchange']) {
  window.addEventListener(step, stopIntermediateEvent, true);
}

/** `handleInput` must be the same function on every render. */
export function useIsolatedTyping(field: RefObject<HTMLElement | null>, handleInput: HandleInput): void {
  useLayoutEffect(() => {
    if (field.current) textFields.set(field.current, handleInput);
  }, [field, handleInput]);
}
