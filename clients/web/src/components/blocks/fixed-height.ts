// While letters are typed into a field, it keeps its height. The browser then lays out its lines alone, not all that stands
// around and below it: on a long page that is a good part of what a key costs.

/** After a pause it has the height of its text again, whatever that has become. */
const PAUSE_MS = 300;

interface Held {
  timer: ReturnType<typeof setTimeout>;
  letters: number;
}
const held = new WeakMap<HTMLElement, Held>();

const lettersIn = (field: HTMLElement) => field.textContent?.length ?? 0;

function hold(field: HTMLElement): void {
  // In a row or a table, its place depends on its text.
  if (getComputedStyle(field.parentElement!).display !== 'block') return;
  field.style.height = `${field.getBoundingClientRect().height}px`;
  field.style.contain = 'size layout';
  keepOn(field);
}

function keepOn(field: HTMLElement): void {
  clearTimeout(held.get(field)?.timer);
  held.set(field, { timer: setTimeout(() => releaseHeight(field), PAUSE_MS), letters: lettersIn(field) });
}

/** For whoever changes the text by other means than typing. */
export function releaseHeight(field: HTMLElement): void {
  const state = held.get(field);
  if (!state) return;
  clearTimeout(state.timer);
  held.delete(field);
  field.style.height = '';
  field.style.contain = '';
}

/** For every change of the text. A letter more can begin a line, which shows; whatever takes letters away may end one. */
export function fixHeightWhileTyping(field: HTMLElement, inputType: string): void {
  const before = held.get(field);
  if (inputType !== 'insertText') releaseHeight(field);
  else if (!before) hold(field);
  else if (lettersIn(field) <= before.letters || field.scrollHeight > field.clientHeight)
    releaseHeight(field);
  else keepOn(field);
}
