// The application's log: one current file in the logs folder, a few older ones beside it.

import * as fs from 'node:fs';
import * as path from 'node:path';
import type { LogLevel } from '@corvantile/host-contract/desktop-api.ts';

export type { LogLevel };

const LEVELS: readonly LogLevel[] = ['trace', 'debug', 'info', 'warn', 'error'];
const CURRENT_FILE = 'corvantile.log';
/** `corvantile.1.log` is the newest of the older files. */
const OLDER_FILES = 4;
const MAX_FILE_BYTES = 5 * 1024 * 1024;
const MAX_MESSAGE_LENGTH = 8000;
/** Quiet entries wait this long, so that a busy moment costs one write. Warnings and errors are written at once. */
const WRITE_DELAY_MS = 200;

interface OpenLog {
  readonly folder: string;
  readonly minimum: number;
  file: number;
  size: number;
  waiting: string;
  timer: NodeJS.Timeout | undefined;
}

let log: OpenLog | undefined;

/** Starts the log in that folder, or moves it there. Throws when the folder cannot be written. */
export function initLogger(logsDir: string, level: string): void {
  const file = openCurrent(logsDir);
  const known = LEVELS.indexOf(level as LogLevel);
  if (log) {
    write(log);
    fs.closeSync(log.file);
  } else {
    process.on('exit', () => log && write(log));
  }
  log = {
    folder: logsDir,
    minimum: known === -1 ? LEVELS.indexOf('debug') : known,
    file,
    size: fs.fstatSync(file).size,
    waiting: '',
    timer: undefined,
  };
}

/** Writes one entry; without a started log it does nothing. Never throws. */
export function logEvent(level: LogLevel, target: string, message: string): void {
  const rank = LEVELS.indexOf(level);
  if (!log || rank < log.minimum) return;
  log.waiting += `${new Date().toISOString()} ${level.toUpperCase().padEnd(5)} ${oneLine(target)}: ${oneLine(message)}\n`;
  if (rank >= LEVELS.indexOf('warn')) write(log);
  else log.timer ??= setTimeout(write, WRITE_DELAY_MS, log).unref();
}

function openCurrent(folder: string): number {
  fs.mkdirSync(folder, { recursive: true });
  return fs.openSync(path.join(folder, CURRENT_FILE), 'a', 0o600);
}

function write(to: OpenLog): void {
  clearTimeout(to.timer);
  to.timer = undefined;
  const text = to.waiting;
  to.waiting = '';
  if (!text) return;
  try {
    const isFull = to.size > MAX_FILE_BYTES;
    if (isFull) moveAside(to.folder);
    // Users delete log files while the application runs.
    if (isFull || fs.fstatSync(to.file).nlink === 0) openAnew(to);
    to.size += fs.writeSync(to.file, text);
  } catch (error) {
    // A full disk must not stop the application, and there is no better place to say so.
    console.warn('[core] writing the log failed:', error);
  }
}

function moveAside(folder: string): void {
  const name = (age: number) => path.join(folder, age === 0 ? CURRENT_FILE : `corvantile.${age}.log`);
  fs.rmSync(name(OLDER_FILES), { force: true });
  for (let age = OLDER_FILES - 1; age >= 0; age--) {
    if (fs.existsSync(name(age))) fs.renameSync(name(age), name(age + 1));
  }
}

/**
 * The new file is opened before the old one is closed. If opening fails after that, the old descriptor's number may
 * already belong to another file or socket, and log lines would go there.
 */
function openAnew(to: OpenLog): void {
  const file = openCurrent(to.folder);
  fs.closeSync(to.file);
  to.file = file;
  to.size = fs.fstatSync(file).size;
}

// What windows copy here from their console may quote an address or a reply. Secrets in them are not logged.
const SECRET =
  /(\bBearer\s+|\b[\w-]*(?:token|password|passwd|secret|api[_-]?key|authorization)\\?["']?\s*[=:]\s*\\?["']?(?:Bearer\s+)?)([^\s"'\\&,;}]{4,})/gi;

/** In the address of a server. Without a password, what stands before the "@" is mostly a token. */
const ADDRESS_PASSWORD = /(:\/\/(?:[^\s/:@]*:)?)[^\s/@]+(?=@)/g;

export function withoutSecrets(text: string): string {
  return text.replace(SECRET, '$1[hidden]').replace(ADDRESS_PASSWORD, '$1[hidden]');
}

function oneLine(text: string): string {
  const short = text.length > MAX_MESSAGE_LENGTH ? `${text.slice(0, MAX_MESSAGE_LENGTH)}…` : text;
  return withoutSecrets(short).replace(/[\r\n]+/g, '\\n');
}
