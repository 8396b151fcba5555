// Addresses that come from outside (messages, pages, replies of the service): which of them may become a link, and
// how one is opened. Every screen asks here.

import { open } from './desktop-shell.ts';

const LINK_SCHEMES = new Set(['http:', 'https:', 'mailto:']);

/** The address to put into a link, or nothing when the text must not become one. Anything else than a text is none. */
export function outsideAddress(text: unknown): string | undefined {
  if (typeof text !== 'string') return undefined;
  const url = URL.parse(text.trim());
  return url && LINK_SCHEMES.has(url.protocol) ? url.href : undefined;
}

/** The same for what has to be a web page: the address of a repository, of a merge request. */
export function webAddress(text: string | null | undefined): string | undefined {
  const address = outsideAddress(text);
  return address && /^https?:/.test(address) ? address : undefined;
}

/** Opens an outside address with the system, never in a window of ours. Tells whether it may be opened at all. */
export function openOutside(text: string | null | undefined): boolean {
  const address = outsideAddress(text);
  if (!address) return false;
  open(address).catch((error: unknown) => {
    console.warn('opening an outside address failed:', error);
  });
  return true;
}
