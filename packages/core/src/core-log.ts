// The application's log: one current file in the logs folder, a few older ones beside it.

import type { LogLevel } from '@corvantile/host-contract/desktop-api.ts';

export type { LogLevel };

/** Starts the log in that folder. Throws when the folder cannot be written. */
export function initLogger(_logsDir: string, _level: string): void {
  throw new Error('not built yet');
}

/** Writes one entry; without a started log it does nothing. Never throws. */
export function logEvent(_level: LogLevel, _target: string, _message: string): void {}
