// One running instance for each user-data folder. A further start hands its arguments to the running one and ends.
//
// The arguments travel through a socket beside the lock, which only the holder of the lock makes: one line of text there,
// and one back. Windows has a named pipe in its place, which can't be closed on one side only.

import { lstatSync, openSync, rmSync } from 'node:fs';
import { connect, createServer, type Socket } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import { lockFile } from './file-lock.ts';

export interface StartOfAnother {
  readonly args: readonly string[];
  readonly workingFolder: string;
}

export interface InstanceLock {
  /** Accepts no further start: a process that starts now waits for the release and runs by itself. */
  stopAnswering(): void;
  release(): void;
}

/** How long the running instance may take to answer or to end: it may be starting, or installing an update, itself. */
const PATIENCE_MS = 30_000;
const LONGEST_SOCKET_PATH = 100;
const TAKEN = 'taken\n';

/** Gives the lock, or `undefined` when the running instance has taken `start` over. */
export async function acquireInstanceLock(
  folder: string,
  start: StartOfAnother,
  onStartOfAnother: (start: StartOfAnother) => void,
): Promise<InstanceLock | undefined> {
  const socketPath = await socketPathFor(folder);
  const deadline = Date.now() + PATIENCE_MS;
  for (;;) {
    const unlock = await lockFile(join(folder, 'instance.lock'), 'exclusive');
    if (unlock) {
      const stopAnswering = await listen(socketPath, onStartOfAnother);
      return {
        stopAnswering,
        release: () => {
          stopAnswering();
          unlock();
        },
      };
    }
    if (await handOver(socketPath, start)) return undefined;
    if (Date.now() > deadline) {
      throw new Error(`Another instance uses ${folder}, but does not answer. End it and start again.`);
    }
    await delay(50);
  }
}

async function socketPathFor(folder: string): Promise<string> {
  const isWindows = process.platform === 'win32';
  const beside = join(folder, 'instance.sock');
  if (!isWindows && Buffer.byteLength(beside) <= LONGEST_SOCKET_PATH) return beside;
  // Through the open folder every path is short. It stays open as long as the process lives. In the folder for temporary
  // files another user could take the socket's name first.
  if (process.platform === 'linux') return `/proc/self/fd/${openSync(folder, 'r')}/instance.sock`;
  // Few starts need it, and it takes long to load.
  const { createHash } = await import('node:crypto');
  const name = createHash('sha256').update(folder).digest('hex').slice(0, 24);
  return isWindows ? `\\\\.\\pipe\\${name}` : join(tmpdir(), `${name}.sock`);
}

function listen(path: string, onStart: (start: StartOfAnother) => void): Promise<() => void> {
  // The lock is held, so a socket that exists was left by a process that has ended.
  if (process.platform !== 'win32') rmSync(path, { force: true });
  const server = createServer((socket) => {
    socket.on('error', () => {});
    onLine(socket, (received) => {
      let start: StartOfAnother;
      try {
        const { args, workingFolder } = JSON.parse(received);
        start = { args: args.map(String), workingFolder: String(workingFolder) };
      } catch {
        socket.destroy();
        return;
      }
      socket.end(TAKEN);
      onStart(start);
    });
  });
  server.unref();
  return new Promise((resolve, reject) => {
    server.once('error', reject);
    server.listen(path, () => resolve(() => server.close()));
  });
}

async function handOver(path: string, start: StartOfAnother): Promise<boolean> {
  // The arguments may hold a sign-in link; they are sent only to a socket that this user owns.
  if (process.platform !== 'win32' && !isOwnFile(path)) return false;
  return new Promise((resolve) => {
    const socket = connect(path, () => socket.write(`${JSON.stringify(start)}\n`));
    socket.setTimeout(PATIENCE_MS, () => socket.destroy());
    socket.on('error', () => resolve(false));
    socket.on('close', () => resolve(false));
    onLine(socket, (answer) => resolve(answer === TAKEN));
  });
}

function onLine(socket: Socket, take: (line: string) => void): void {
  let text = '';
  socket.setEncoding('utf8');
  socket.on('data', (part) => {
    text += part;
    if (text.endsWith('\n')) take(text);
  });
}

function isOwnFile(path: string): boolean {
  try {
    return lstatSync(path).uid === process.getuid?.();
  } catch {
    return false;
  }
}
