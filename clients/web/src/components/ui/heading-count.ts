// How many main headings the window shows now. They report themselves: a CSS `:has()` selector would search the page after
// every key and every message.
import { create } from 'zustand';

export const useHeadingCount = create(() => 0);

export function useHasPageHeading(): boolean {
  return useHeadingCount((count) => count > 0);
}
