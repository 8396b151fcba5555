// How well a text matches a search: the share of the query's letter groups that occur in it, so that other forms of a
// word and small typing errors still match.

export function likeness(query: string, text: string): number {
  const wanted = groupsOf(query);
  if (wanted.size === 0) return 0;
  const found = groupsOf(text);
  let shared = 0;
  for (const group of wanted) if (found.has(group)) shared++;
  return shared / wanted.size;
}

/** The piece of the text around the first word that the query names. */
export function snippetOf(query: string, text: string, length = 160): string {
  const lower = text.toLowerCase();
  const starts = query
    .toLowerCase()
    .split(/\W+/)
    .filter((word) => word.length > 2)
    .map((word) => lower.indexOf(word.slice(0, 5)))
    .filter((index) => index >= 0);
  const start = Math.max(0, Math.min(...starts, text.length) - 40);
  return start >= text.length - 40 ? text.slice(0, length) : text.slice(start, start + length);
}

function groupsOf(text: string): Set<string> {
  const groups = new Set<string>();
  for (const word of text.toLowerCase().match(/[\p{L}\p{N}]+/gu) ?? []) {
    const padded = ` ${word} `;
    for (let index = 0; index + 3 <= padded.length; index++) groups.add(padded.slice(index, index + 3));
  }
  return groups;
}
