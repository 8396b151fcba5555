// Files in a document that the service doesn't store. Loading them would tell their host who reads the document, and whatever
// the author has put into the URL. A placeholder image names the host instead, and a click opens the file in the browser.

import type { MouseEvent } from 'react';
import { isStoredFile } from '@/lib/files/upload-image.ts';
import { openOutside } from '@/lib/window/outside-address.ts';

const PLACEHOLDER = 'data:image/svg+xml,';

/** The URL that the editor loads for a file. */
export async function fileToLoad(address: string): Promise<string> {
  if (isStoredFile(address)) return address;
  const host = URL.parse(address)?.host.slice(0, 60) || 'elsewhere';
  const label = `Open the file at ${host}`.replace(/[<&]/g, '');
  const look = 'font-family="sans-serif" font-size="13" fill="#4a7fc1" text-decoration="underline"';
  const size = `width="${label.length * 8 + 16}" height="32"`;
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" ${size}><text x="8" y="21" ${look}>${label}</text></svg>`;
  return PLACEHOLDER + encodeURIComponent(svg);
}

export function openForeignFile({ target }: MouseEvent): void {
  const isFile = target instanceof HTMLImageElement || target instanceof HTMLMediaElement;
  if (!isFile || !target.src.startsWith(PLACEHOLDER)) return;
  openOutside(target.closest('[data-url]')?.getAttribute('data-url'));
}
