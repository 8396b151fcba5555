const characters = new Intl.Segmenter();

/** Truncates a text, without splitting an emoji. */
export function cutText(text: string, length: number): string {
  const next = characters.segment(text).containing(length);
  return next ? text.slice(0, next.index) : text;
}
