// Keys such as Ctrl+C are noticed by the system, not by the program, though only when it comes to them: not while the
// program leaves much of its input unread. Linux and macOS.
import { execFile } from 'node:child_process';
import { closeSync, constants, openSync, readSync } from 'node:fs';
import { setTimeout as pause } from 'node:timers/promises';
import { promisify } from 'node:util';

/** Ctrl+C, Ctrl+Z and Ctrl+\. */
const SIGNAL_KEYS = new Map([
  [0x03, 'intr = ^C;'],
  [0x1a, 'susp = ^Z;'],
  [0x1c, 'quit = ^\\;'],
]);
/** After a reading the system takes in what it has held back. */
const TAKE_IN_MS = 10;
const EMPTY_READINGS = 3;

export function maySendSignal(input: Buffer): boolean {
  return input.length === 1 && SIGNAL_KEYS.has(input[0]!);
}

/** Whether the system sends a signal for that key. Programs such as editors take it as any other. */
export async function sendsSignal(terminal: string, [key]: Buffer): Promise<boolean> {
  const settings = await promisify(execFile)('/bin/sh', ['-c', 'stty -a < "$0"', terminal]).then(
    ({ stdout }) => stdout,
    () => '', // Its program has just ended.
  );
  return /(^|\s)isig\b/.test(settings) && settings.includes(SIGNAL_KEYS.get(key!)!);
}

/** Throws away what the program hasn't read, as the system does with every signal. Tells whether there was anything. */
export async function discardUnread(terminal: string): Promise<boolean> {
  let descriptor: number;
  try {
    descriptor = openSync(terminal, constants.O_RDONLY | constants.O_NOCTTY | constants.O_NONBLOCK);
  } catch {
    return false;
  }
  try {
    if (!readAll(descriptor)) return false;
    for (let empty = 0; empty < EMPTY_READINGS; ) {
      await pause(TAKE_IN_MS);
      empty = readAll(descriptor) ? 0 : empty + 1;
    }
    return true;
  } finally {
    closeSync(descriptor);
  }
}

/** Whether there was anything. */
function readAll(descriptor: number): boolean {
  const piece = Buffer.allocUnsafe(4096);
  let hasRead = false;
  try {
    while (readSync(descriptor, piece) > 0) hasRead = true;
  } catch {
    // Nothing is left, or the program has ended.
  }
  return hasRead;
}
