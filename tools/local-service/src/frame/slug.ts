// Names as they stand in addresses.

/** Lowercase letters, numbers and single hyphens; empty when nothing of the text can stay. */
export function slugOf(text: string): string {
  return text
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-|-$/g, '');
}
