// All texts of a window share one undo history of the browser. It knows nothing of blocks that were deleted and of texts that
// were replaced since, because another user has changed them for example: it would then take words from other blocks, or bring
// them back twice. Such an undo is cancelled, as is a redo. Any other moves the focus to the text that it changes.

import { takesText } from '@/components/ui/takes-text.ts';

/** What the user has typed in a text without an interruption. Only this can be undone. */
interface Typing {
  before: string;
  now: string;
  /** How many steps were undone last, and can be repeated. */
  undone: number;
}

let typings = new WeakMap<HTMLElement, Typing>();
let lastTyped: HTMLElement | undefined;

/** To be called when the user deletes blocks: undo would change another one instead of bringing them back. */
export function forgetTyping(): void {
  typings = new WeakMap();
}

const FIELDS = 'input, textarea, [contenteditable=plaintext-only]';

const textOf = (field: HTMLElement): string =>
  field instanceof HTMLInputElement || field instanceof HTMLTextAreaElement
    ? field.value
    : (field.textContent ?? '');

const isFieldOfPage = (target: EventTarget | null): target is HTMLElement =>
  target instanceof HTMLElement && target.matches(FIELDS) && target.closest('[data-block-page]') !== null;

/** Undefined if the text was replaced since the user typed there. */
function typingIn(field: HTMLElement): Typing | undefined {
  const typing = typings.get(field);
  return typing?.now === textOf(field) ? typing : undefined;
}

function canUndo(field: HTMLElement, inputType: string): boolean {
  // Deleted with its block: by another user, or by Backspace once the user had emptied it.
  if (lastTyped && !lastTyped.isConnected) return false;
  const typing = typingIn(field);
  if (!typing) return false;
  return inputType === 'historyRedo' ? typing.undone > 0 : typing.now !== typing.before;
}

/** False where the focus can't move: behind a dialog, or away from a text beside the page. */
function takesFocus(field: HTMLElement): boolean {
  const { activeElement } = document;
  if (activeElement === field) return true;
  const isInPage = field.closest('[data-block-page]')!.contains(activeElement);
  if (isInPage || !takesText(activeElement)) field.focus();
  return document.activeElement === field;
}

/** The target of the event is the text that is about to change. */
function beforeInput(event: InputEvent): void {
  const { target, inputType } = event;
  if (!isFieldOfPage(target)) return;
  if (!inputType.startsWith('history')) {
    const now = textOf(target);
    typings.set(target, { before: typingIn(target)?.before ?? now, now, undone: 0 });
    lastTyped = target;
  } else if (!canUndo(target, inputType) || !takesFocus(target)) {
    event.preventDefault();
    event.stopPropagation();
  }
}

function afterInput({ target, inputType }: InputEvent): void {
  const typing = isFieldOfPage(target) && typings.get(target);
  if (!typing) return;
  typing.now = textOf(target);
  if (inputType === 'historyUndo') typing.undone++;
  else if (inputType === 'historyRedo') typing.undone--;
}

window.addEventListener('beforeinput', beforeInput, true);
window.addEventListener('input', (event) => afterInput(event as InputEvent), true);
