const characters = new Intl.Segmenter();

/** The beginning of a text, at most so long, without half an emoji at its end. */
export function cutText(text: string, length: number): string {
  const next = characters.segment(text).containing(length);
  return next ? text.slice(0, next.index) : text;
}
