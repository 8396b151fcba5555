// Which keys write a text, and which do something else.
import { isMac } from '@/lib/window/is-mac.ts';

/** The part of a key event that tells, also of React's. */
export type KeyPress = Pick<KeyboardEvent, 'key' | 'ctrlKey' | 'metaKey' | 'altKey' | 'shiftKey'>;

/** An input method takes the keys "Process". */
const EDITS = new Set(['Enter', 'Backspace', 'Process']);

export function writes({ key, ctrlKey, metaKey, altKey }: KeyPress): boolean {
  if (EDITS.has(key)) return !ctrlKey && !metaKey && !altKey;
  // "Dead" puts an accent on the next letter.
  if ((key.length !== 1 && key !== 'Dead') || metaKey) return false;
  // On a Mac Option writes characters, such as "@". Elsewhere Alt and Control together may be AltGr.
  return isMac() ? !ctrlKey : ctrlKey === altKey;
}

/** Space, Enter and Backspace have other uses outside of text fields. */
export const beginsText = (press: KeyPress) => writes(press) && !/^( |Enter|Backspace)$/.test(press.key);

export const pastes = ({ key, ctrlKey, metaKey, shiftKey }: KeyPress) =>
  key === 'Insert' ? shiftKey : key.toLowerCase() === 'v' && (ctrlKey || metaKey);
