// What every window may ask of the host, independent of the service: the system's browser, the log, the logs folder.

import { logEvent } from '@corvantile/core/core-log.ts';
import type { LogLevel } from '@corvantile/host-contract/desktop-api.ts';
import type { DesktopApp } from '@corvantile/shell/desktop-app.ts';
import { maySystemOpen } from './outside-addresses.ts';

const LOG_LEVELS: ReadonlySet<unknown> = new Set<LogLevel>(['trace', 'debug', 'info', 'warn', 'error']);

export function registerStaticChannels(
  app: Pick<DesktopApp, 'handle' | 'openExternal' | 'openPath' | 'folders'>,
): void {
  app.handle('shellOpen', async (_caller, url: unknown) => {
    if (maySystemOpen(url)) await app.openExternal(url);
  });
  app.handle('core:log', (_caller, level: unknown, target: unknown, message: unknown) => {
    if (!LOG_LEVELS.has(level)) throw new Error(`core:log: unknown level "${level}"`);
    logEvent(level as LogLevel, String(target), String(message));
  });
  app.handle('logs:openFolder', () => app.openPath(app.folders.logs));
}
