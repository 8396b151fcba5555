// Which addresses the host hands to the system: web pages to the browser, mail to the mail program, links of our own
// scheme to the application that handles them. Everything else, such as `file:`, opens nothing.

import { logEvent } from '@corvantile/core/core-log.ts';
import type { DesktopApp } from '@corvantile/shell/desktop-app.ts';
import { PROTOCOL_PREFIX } from './deep-links.ts';
import { failureText } from './failure-text.ts';

function isWebAddress(url: string): boolean {
  return /^https?:\/\//i.test(url);
}

export function maySystemOpen(url: unknown): url is string {
  return (
    typeof url === 'string' &&
    (isWebAddress(url) || url.startsWith('mailto:') || url.startsWith(PROTOCOL_PREFIX))
  );
}

/** A page of ours wanted to open a window or to go elsewhere. It did neither; the system gets what it may open. */
export function openOutsideAddress(
  app: Pick<DesktopApp, 'openExternal'>,
  url: string,
  how: 'new-window' | 'navigation',
): void {
  if (how === 'new-window' ? !maySystemOpen(url) : !isWebAddress(url)) return;
  app.openExternal(url).catch((failure) => {
    logEvent('warn', 'desktop-main', `the system did not open an address: ${failureText(failure)}`);
  });
}
