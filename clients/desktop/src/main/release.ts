// What a packaged build knows about itself. `npm run package` puts it in; an application that runs from its sources has
// none of it.

import { fileURLToPath } from 'node:url';
import type { DesktopAppOptions } from '@corvantile/shell/desktop-app.ts';
import { Installation } from '@corvantile/shell/installation.ts';

/** The first script, in the folder of a version. This file is bundled into one beside it. */
export const PROGRAM = 'clients/desktop/dist/main/main.js';

export interface ReleaseSettings {
  readonly version: string;
  /** Where new versions are announced, and the key that signs the announcements. */
  readonly updates?: { readonly feedUrl: string; readonly publicKey: string };
}

declare const PACKAGED_RELEASE: ReleaseSettings | undefined;

export const release = typeof PACKAGED_RELEASE === 'undefined' ? undefined : PACKAGED_RELEASE;

export function packagedOptions(): Partial<DesktopAppOptions> {
  if (!release) return {};
  const { version, updates } = release;
  return { version, updates, installation: Installation.around(fileURLToPath(import.meta.url), PROGRAM) };
}
