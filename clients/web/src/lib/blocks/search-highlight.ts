// Marks the words of a query in a found text.

export interface TextPiece {
  text: string;
  isMarked: boolean;
}

/** Words of two letters or more, in the query's order. */
export function wordsOf(query: string): string[] {
  return query
    .toLowerCase()
    .split(/[^a-z0-9]+/)
    .filter((word) => word.length >= 2);
}

/** At each place the first word that stands there, whatever its letter case. */
export function highlight(snippet: string, query: string): TextPiece[] {
  const words = wordsOf(query);
  if (words.length === 0) return [{ text: snippet, isMarked: false }];
  // Nothing in a word needs escaping: it is made of letters and digits.
  return snippet
    .split(new RegExp(`(${words.join('|')})`, 'i'))
    .map((text, index) => ({ text, isMarked: index % 2 === 1 }))
    .filter(({ text }) => text !== '');
}
