// The browser lays out each stretch of letters of one script by itself, and takes minutes for a text with 100,000 of them.
// No language is written like that: such a text is shown up to where it becomes too much.

const MOST_CHANGES = 5000;

/** Gives nothing for signs, digits and emojis, which go with the letters beside them. Japanese counts as one script. */
function scriptOf(code: number): number | undefined {
  if (code < 0x41 || (code >= 0x2000 && code < 0x2e80) || (code >= 0xd800 && code < 0xf900)) return undefined;
  if (code < 0x370 || (code >= 0x1e00 && code < 0x1f00)) return 0; // Latin, Vietnamese too
  if (code < 0x400 || (code >= 0x1f00 && code < 0x2000)) return 1; // Greek
  if (code < 0x590) return 2; // Cyrillic and Armenian
  if (code < 0x900 || code >= 0xfb00) return 3; // Hebrew, Arabic
  // Of India and South-East Asia, 128 characters each.
  return code < 0x2000 ? code >> 7 : 4;
}

export function cutMixedScripts(text: string): string {
  if (text.length <= MOST_CHANGES) return text;
  let changes = 0;
  let last: number | undefined;
  for (let index = 0; index < text.length; index++) {
    const script = scriptOf(text.charCodeAt(index));
    if (script === undefined || script === last) continue;
    last = script;
    if (++changes > MOST_CHANGES) return `${text.slice(0, index)}…`;
  }
  return text;
}
