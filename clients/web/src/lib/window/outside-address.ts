// Addresses from outside, as in messages, pages and replies of the service: which of them may become a link, and how they
// are opened. All screens use these functions.

import { open } from './desktop-shell.ts';

const LINK_SCHEMES = new Set(['http:', 'https:', 'mailto:']);

/** The address for a link, or undefined when the text must not become one. */
export function outsideAddress(text: unknown): string | undefined {
  if (typeof text !== 'string') return undefined;
  const url = URL.parse(text.trim());
  return url && LINK_SCHEMES.has(url.protocol) ? url.href : undefined;
}

/** The same for addresses that have to be web pages, such as those of repositories and merge requests. */
export function webAddress(text: string | null | undefined): string | undefined {
  const address = outsideAddress(text);
  return address && /^https?:/.test(address) ? address : undefined;
}

/** Opens an address with the operating system, never in the application's windows. False when it must not be opened. */
export function openOutside(text: string | null | undefined): boolean {
  const address = outsideAddress(text);
  if (!address) return false;
  open(address).catch((error: unknown) => {
    console.warn('opening an outside address failed:', error);
  });
  return true;
}
