// The emulator takes a moment to load. What the user types into a pane meanwhile is collected in an invisible field, so that
// no command begins without its first characters.

import { takeEarlyText } from '@/lib/focus/writing.ts';
import { pastedText } from './text-paste.ts';
import { keepInput } from './waiting-input.ts';

export interface EarlyTyping {
  readonly hasFocus: boolean;
  /** Removes the field. What was typed waits for the pod. */
  end(): void;
}

export function collectEarlyTyping(container: HTMLElement, podKey: string): EarlyTyping {
  const field = document.createElement('textarea');
  field.className = 'sr-only';
  field.ariaLabel = 'Terminal input';
  // The pane's content, for everything that moves the focus there.
  field.dataset.prompt = '';
  const keepTyped = () => {
    // As a terminal sends it.
    if (field.value) keepInput(podKey, field.value.replaceAll('\n', '\r'));
    field.value = '';
  };
  field.addEventListener('keydown', (event) => {
    if (event.key !== 'Tab') return;
    event.preventDefault();
    field.setRangeText('\t', field.selectionStart, field.selectionEnd, 'end');
  });
  field.addEventListener('paste', (event) => {
    event.preventDefault();
    keepTyped();
    const pasted = pastedText(event);
    if (pasted) keepInput(podKey, { pasted });
  });
  container.append(field);
  field.focus({ preventScroll: true });
  const typed = takeEarlyText(field);
  // Only pasted text has line ends of this kind; as keys they would run it.
  if (typed) keepInput(podKey, typed.includes('\n') ? { pasted: typed } : typed);
  return {
    get hasFocus() {
      return document.activeElement === field;
    },
    end() {
      field.remove();
      keepTyped();
    },
  };
}
