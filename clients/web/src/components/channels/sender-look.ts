// The avatar colour of a sender, which is always the same.

/** Dark enough for white text. */
const AVATAR_PALETTE = [
  '#0969DA',
  '#1A7F37',
  '#9A6700',
  '#8250DF',
  '#0550AE',
  '#BC4C00',
  '#1F883D',
  '#6639BA',
] as const;

export function paletteFor(seed: string | number): string {
  let hash = 0;
  for (const unit of String(seed).split('')) hash = (hash * 31 + unit.charCodeAt(0)) >>> 0;
  return AVATAR_PALETTE[hash % AVATAR_PALETTE.length]!;
}
