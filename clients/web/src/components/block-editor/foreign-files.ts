// Files in a document that don't lie with the service: a picture in their place says where they lie, and a press opens
// them outside. Loading them by themselves would tell their host who reads, and what was written into the address.

import type { MouseEvent } from 'react';
import { isStoredFile } from '@/lib/files/upload-image.ts';
import { openOutside } from '@/lib/window/outside-address.ts';

const STAND_IN = 'data:image/svg+xml,';

/** What the editor loads for the address of a file. */
export async function fileToLoad(address: string): Promise<string> {
  if (isStoredFile(address)) return address;
  const host = URL.parse(address)?.host.slice(0, 60) || 'elsewhere';
  const label = `Open the file at ${host}`.replace(/[<&]/g, '');
  const look = 'font-family="sans-serif" font-size="13" fill="#4a7fc1" text-decoration="underline"';
  const size = `width="${label.length * 8 + 16}" height="32"`;
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" ${size}><text x="8" y="21" ${look}>${label}</text></svg>`;
  return STAND_IN + encodeURIComponent(svg);
}

export function openForeignFile({ target }: MouseEvent): void {
  const isFile = target instanceof HTMLImageElement || target instanceof HTMLMediaElement;
  if (!isFile || !target.src.startsWith(STAND_IN)) return;
  openOutside(target.closest('[data-url]')?.getAttribute('data-url'));
}
