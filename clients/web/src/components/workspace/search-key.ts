// The search key of the system's own terminals, which no program in a terminal can receive.
import type { KeyboardEvent } from 'react';
import { isMac } from '@/lib/window/is-mac.ts';

export function isSearchKey(event: KeyboardEvent): boolean {
  if (event.key.toLowerCase() !== 'f' || event.altKey) return false;
  return isMac() ? event.metaKey && !event.ctrlKey : event.ctrlKey && event.shiftKey;
}
