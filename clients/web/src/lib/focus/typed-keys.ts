// Which keys write a text, and which do something else.

/** The part of a key event that tells, also of React's. */
export type KeyPress = Pick<KeyboardEvent, 'key' | 'ctrlKey' | 'metaKey' | 'altKey' | 'shiftKey'>;

/** "Dead" puts an accent on the next letter; an input method takes the keys "Process". */
const EDITS = new Set(['Enter', 'Backspace', 'Dead', 'Process']);

/** Alt and Control together are AltGr on some keyboards, and Option writes characters on a Mac. */
export function writes({ key, ctrlKey, metaKey, altKey }: KeyPress): boolean {
  if (EDITS.has(key)) return !ctrlKey && !metaKey && !altKey;
  return key.length === 1 && !metaKey && (!ctrlKey || altKey);
}

/** Space, Enter and Backspace have other uses outside of text fields. */
export const beginsText = (press: KeyPress) => writes(press) && !/^( |Enter|Backspace)$/.test(press.key);

export const pastes = ({ key, ctrlKey, metaKey, shiftKey }: KeyPress) =>
  key === 'Insert' ? shiftKey : key.toLowerCase() === 'v' && (ctrlKey || metaKey);
