// Searches names and titles for what the user types, ignoring case: in lists, in choices and in the command palette.

/** Texts that look the same compare as the same: an accent may be a character of its own or part of its letter. */
export const comparable = (text: string) => text.normalize('NFC').toLowerCase();

/** Gives a function that tells whether one of the texts contains what was typed. */
export function searchFor(typed: string): (...texts: readonly (string | null | undefined)[]) => boolean {
  const wanted = comparable(typed);
  return (...texts) => texts.some((text) => text != null && comparable(text).includes(wanted));
}
