// What is typed into a terminal. A program that isn't reading takes only so much, and a blocking write would stop the whole
// service: the rest waits here.
import { writeSync } from 'node:fs';
import type { IPty } from '@lydell/node-pty';
import { discardUnread, maySendSignal, sendsSignal } from './unread-input.ts';

const MOST_WAITING_BYTES = 16 * 1024 * 1024;
/** More at once would keep other pods waiting. */
const PIECE_BYTES = 64 * 1024;
/** How soon a program is tried again that takes nothing. */
const FULL_PAUSE_MS = 5;
/** However little a program reads, the system still notices Ctrl+C behind so much. */
const NEVER_IN_THE_WAY_BYTES = 1000;

/** Of Linux and macOS; not part of the library's types. */
interface UnixPty extends IPty {
  readonly fd: number;
  readonly ptsName: string;
  /** Destroyed in the very moment in which the descriptor is closed; its number may soon belong to another file. */
  readonly _socket: { readonly destroyed: boolean };
}

export class TerminalInput {
  readonly #pty: IPty;
  #waiting: Buffer[] = [];
  #waitingBytes = 0;
  #isScheduled = false;
  /** Of what was written, the program may have left so much unread. */
  #perhapsUnreadBytes = 0;
  /** A key such as Ctrl+C is about to overtake what waits; nothing is written until then. */
  #isOvertaken = false;

  constructor(pty: IPty) {
    this.#pty = pty;
  }

  /** False when the program has left too much unread: then nothing of these bytes arrives. */
  write(bytes: Buffer): boolean {
    if (process.platform === 'win32') {
      // It writes what it is given to a socket; typed text may hold bytes that are no text.
      this.#pty.write(bytes as unknown as string);
      return true;
    }
    const isSignal = maySendSignal(bytes);
    if (!isSignal && this.#waitingBytes + bytes.length > MOST_WAITING_BYTES) return false;
    if (isSignal && !this.#isOvertaken && this.#perhapsUnreadBytes > NEVER_IN_THE_WAY_BYTES)
      void this.#overtake(bytes, this.#waiting.length);
    this.#waiting.push(bytes);
    this.#waitingBytes += bytes.length;
    if (!this.#isScheduled) this.#writeOn();
    return true;
  }

  dispose(): void {
    this.#waiting = [];
    this.#waitingBytes = 0;
  }

  /** A user who interrupts a program doesn't want it to read first what was pasted into it. */
  async #overtake(key: Buffer, waitingBefore: number): Promise<void> {
    this.#isOvertaken = true;
    const terminal = (this.#pty as UnixPty).ptsName;
    if (await sendsSignal(terminal, key)) {
      for (const { length } of this.#waiting.splice(0, waitingBefore)) this.#waitingBytes -= length;
      if (!(await discardUnread(terminal))) this.#perhapsUnreadBytes = 0;
    }
    this.#isOvertaken = false;
    if (!this.#isScheduled) this.#writeOn();
  }

  #writeOn(): void {
    this.#isScheduled = false;
    if (this.#isOvertaken) return;
    const [next] = this.#waiting;
    const { fd, _socket } = this.#pty as UnixPty;
    if (!next || _socket.destroyed) return;
    let written = 0;
    try {
      written = writeSync(fd, next, 0, Math.min(next.length, PIECE_BYTES));
    } catch (error) {
      // Otherwise its program has ended.
      if ((error as NodeJS.ErrnoException).code !== 'EAGAIN') {
        this.dispose();
        return;
      }
    }
    this.#waitingBytes -= written;
    this.#perhapsUnreadBytes += written;
    if (written < next.length) this.#waiting[0] = next.subarray(written);
    else this.#waiting.shift();
    if (this.#waiting.length === 0) return;
    this.#isScheduled = true;
    if (written > 0) setImmediate(() => this.#writeOn());
    else setTimeout(() => this.#writeOn(), FULL_PAUSE_MS);
  }
}
