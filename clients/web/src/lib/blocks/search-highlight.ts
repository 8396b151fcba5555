// Highlights the words of a query in a search result.

export interface TextPiece {
  text: string;
  isMarked: boolean;
}

/** Words of at least two characters, in the order of the query. */
export function wordsOf(query: string): string[] {
  return query
    .toLowerCase()
    .split(/[^a-z0-9]+/)
    .filter((word) => word.length >= 2);
}

/** Ignores upper and lower case. If several words match at one place, the first of the query counts. */
export function highlight(snippet: string, query: string): TextPiece[] {
  const words = wordsOf(query);
  if (words.length === 0) return [{ text: snippet, isMarked: false }];
  // Words consist of letters and digits, so they need no escaping.
  return snippet
    .split(new RegExp(`(${words.join('|')})`, 'i'))
    .map((text, index) => ({ text, isMarked: index % 2 === 1 }))
    .filter(({ text }) => text !== '');
}
