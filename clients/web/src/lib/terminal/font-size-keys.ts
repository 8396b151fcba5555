// The keys by which people make the text of their terminals larger and smaller, as in other terminals.

const MAC = 'darwin';

type KeyPress = Pick<KeyboardEvent, 'key' | 'ctrlKey' | 'altKey' | 'metaKey'>;

/** The size that a key press asks for; undefined for every other key. */
export function fontSizeAfter(
  { key, ctrlKey, altKey, metaKey }: KeyPress,
  platform: string,
  size: number,
  usualSize: number,
): number | undefined {
  const [wanted, other] = platform === MAC ? [metaKey, ctrlKey] : [ctrlKey, metaKey];
  if (!wanted || other || altKey) return undefined;
  switch (key) {
    case '+':
    case '=':
      return size + 1;
    case '-':
      return size - 1;
    case '0':
      return usualSize;
    default:
      return undefined;
  }
}
