// Which item an address names.

/** The number in an address; nothing for a missing or unreadable one. */
export function idInAddress(text: string | null | undefined): number | undefined {
  return text && /^\d+$/.test(text) ? Number(text) : undefined;
}
