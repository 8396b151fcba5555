// Fixes the height of a field while the user types in it. The browser then lays out only the lines of the field and not
// everything around and below it, which takes a good part of a keystroke's time on a long page.

/** After this pause in typing, the field gets the height of its text again. */
const PAUSE_MS = 300;

interface FixedHeight {
  timer: ReturnType<typeof setTimeout>;
  length: number;
}
const fixedFields = new WeakMap<HTMLElement, FixedHeight>();

const textLength = (field: HTMLElement) => field.textContent?.length ?? 0;

function fixHeight(field: HTMLElement): void {
  // In a flex row or a table, the position of the field depends on its text.
  if (getComputedStyle(field.parentElement!).display !== 'block') return;
  field.style.height = `${field.getBoundingClientRect().height}px`;
  field.style.contain = 'size layout';
  releaseAfterPause(field);
}

function releaseAfterPause(field: HTMLElement): void {
  clearTimeout(fixedFields.get(field)?.timer);
  fixedFields.set(field, {
    timer: setTimeout(() => releaseHeight(field), PAUSE_MS),
    length: textLength(field),
  });
}

/** Also to be called before the text is changed by anything but typing. */
export function releaseHeight(field: HTMLElement): void {
  const fixed = fixedFields.get(field);
  if (!fixed) return;
  clearTimeout(fixed.timer);
  fixedFields.delete(field);
  field.style.height = '';
  field.style.contain = '';
}

/**
 * Call after every input. Typing may begin a new line, which `scrollHeight` shows; a deletion may remove one, so the
 * height is released.
 */
export function fixHeightWhileTyping(field: HTMLElement, inputType: string): void {
  const before = fixedFields.get(field);
  if (inputType !== 'insertText') releaseHeight(field);
  else if (!before) fixHeight(field);
  else if (textLength(field) <= before.length || field.scrollHeight > field.clientHeight)
    releaseHeight(field);
  else releaseAfterPause(field);
}
