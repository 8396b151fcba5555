// The channels by which windows read the choice of service and change it.

import type { ServerConfig } from '@corvantile/host-contract/server-config.ts';
import type { DesktopApp } from '@corvantile/shell/desktop-app.ts';
import { activeUrl, type ServerConfigFile } from './server-config.ts';
import type { WindowRegistry } from './window-registry.ts';

export interface ServerConfigDeps {
  readonly file: ServerConfigFile;
  /** The configuration that the application started with. */
  readonly startConfig: ServerConfig;
  /** The address in use, which an environment variable may have set. */
  currentApiUrl(): string;
  /** Puts a core for that address in place of the present one. Throws, and changes nothing, when there can be none. */
  rebindAppState(newApiUrl: string): void;
  readonly registry: WindowRegistry;
}

export function registerServerConfigChannels(
  app: Pick<DesktopApp, 'handle' | 'handleSync'>,
  { file, startConfig, currentApiUrl, rebindAppState, registry }: ServerConfigDeps,
): void {
  let currentCfg = startConfig;
  app.handleSync('serverConfig:getActiveUrlSync', currentApiUrl);
  app.handleSync('serverConfig:getSync', () => currentCfg);
  app.handle('serverConfig:get', () => file.load());

  app.handle('serverConfig:set', (_caller, raw: ServerConfig | null | undefined) => {
    if (raw === null || typeof raw !== 'object') {
      throw new Error('serverConfig:set needs a server configuration.');
    }
    activeUrl(raw);
    const next = file.save(raw);
    const newUrl = activeUrl(next);
    const urlChanged = newUrl !== currentApiUrl();
    try {
      if (urlChanged) rebindAppState(newUrl);
    } catch (failure) {
      file.save(currentCfg);
      throw failure;
    }
    currentCfg = next;
    // Last, since the calling window may be closed or reloaded by it.
    registry.applyConfigChange(urlChanged);
  });
}
