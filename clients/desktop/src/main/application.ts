// The application: the desktop shell and the core, put together by the host.

import { logEvent } from '@corvantile/core/core-log.ts';
import { createDesktopApp } from '@corvantile/shell/desktop-app.ts';
import product from '../../../../package.json' with { type: 'json' };
import { CONTENT_POLICY } from './content-policy.ts';
import { Host } from './host.ts';
import { openOutsideAddress } from './outside-addresses.ts';
import { packagedOptions, release } from './release.ts';

// Only during development do the pages come from another server.
const CORVANTILE_PAGES_URL = release ? undefined : process.env.CORVANTILE_PAGES_URL;

const app = createDesktopApp({
  name: 'Corvantile',
  version: product.version,
  origin: 'https://desktop.corvantile.internal',
  pages: CORVANTILE_PAGES_URL
    ? new URL(CORVANTILE_PAGES_URL)
    : new URL('../../../web/dist/', import.meta.url),
  bridge: new URL('../bridge/desktop-bridge.ts', import.meta.url),
  contentPolicy: CONTENT_POLICY,
  byteChannels: ['relay:output', 'fileUploadFile'],
  onOutsideAddress: (url, how) => openOutsideAddress(app, url, how),
  log: (level, message) => logEvent(level, 'shell', message),
  ...packagedOptions(),
});

// An unhandled error must not close the user's windows.
process.on('unhandledRejection', (failure) => {
  const text = failure instanceof Error ? (failure.stack ?? failure.message) : String(failure);
  logEvent('error', 'desktop-main', `unhandled rejection: ${text}`);
  console.error('[desktop] Unhandled rejection:', failure);
});

await new Host(app, {
  loadCore: async (storageDir) => {
    const [{ AppState }, { clearDrafts }] = await Promise.all([
      import('@corvantile/core/app-state.ts'),
      import('@corvantile/core/durable-file.ts'),
    ]);
    // Called before the first core is made, so no file is being written yet.
    clearDrafts(storageDir);
    return (apiUrl) => new AppState(apiUrl, storageDir);
  },
  environment: process.env,
  platform: process.platform,
}).start();
