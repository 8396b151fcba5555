// The window's log: entries go to the host's log, or to the console when the page runs outside the host.
import type { LogLevel } from '@corvantile/host-contract/desktop-api.ts';

const CONSOLE_WRITERS = {
  error: 'error',
  warn: 'warn',
  info: 'info',
  debug: 'debug',
  trace: 'debug',
} as const;

export function emit(level: LogLevel, target: string, message: string): void {
  const log = globalThis.window?.desktopApi?.log;
  if (log) {
    // A log that can't be written has nowhere to say so.
    void Promise.resolve(log(level, target, message)).catch(() => undefined);
  } else {
    console[CONSOLE_WRITERS[level]](`[${target}] ${message}`);
  }
}

export const logger = {
  trace: (target: string, message: string) => emit('trace', target, message),
  debug: (target: string, message: string) => emit('debug', target, message),
  info: (target: string, message: string) => emit('info', target, message),
  warn: (target: string, message: string) => emit('warn', target, message),
  error: (target: string, message: string) => emit('error', target, message),
};
