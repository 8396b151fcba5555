/** The id in an address; undefined for a missing or invalid one. */
export function idInAddress(text: string | null | undefined): number | undefined {
  return text && /^\d+$/.test(text) ? Number(text) : undefined;
}
