// Copies the console's warnings and errors to the shared log.

import { emit } from '@corvantile/desktop-adapter/window-logger.ts';
import type { LogLevel } from '@corvantile/host-contract/desktop-api.ts';

type ConsoleWriter = 'log' | 'info' | 'warn' | 'error';

/** A build setting: "verbose" copies `log` and `info` lines as well. */
const VERBOSE = import.meta.env.VITE_CONSOLE_CAPTURE === 'verbose';

let installed = false;
/** True while a line is being copied: the logger's own console output must not be copied again. */
let forwarding = false;

/** Converts an argument of a console call to text. */
function consoleText(value: unknown): string {
  if (typeof value === 'string') return value;
  if (value instanceof Error) {
    return `${value.name}: ${value.message}${value.stack ? `\n${value.stack}` : ''}`;
  }
  try {
    return JSON.stringify(value) ?? '';
  } catch {
    return String(value);
  }
}

function capture(writer: ConsoleWriter, level: LogLevel): void {
  const write = console[writer].bind(console);
  console[writer] = (...args: unknown[]) => {
    write(...args);
    if (forwarding) return;
    forwarding = true;
    try {
      emit(level, 'console', args.map(consoleText).join(' '));
    } finally {
      forwarding = false;
    }
  };
}

export function installConsoleCapture(verbose = VERBOSE): void {
  if (installed) return;
  installed = true;
  capture('warn', 'warn');
  capture('error', 'error');
  if (!verbose) return;
  capture('log', 'info');
  capture('info', 'info');
}
