// An ordinary page with the application's own emulator: for comparison with the application's terminals. It is fed from
// its own memory, or talks to a pod over one WebSocket.

import type { Terminal } from '@xterm/xterm';
import { createEmulator } from '@/lib/terminal/terminal-emulator.ts';

const OUTPUT = 2;
const INPUT = 3;
const RESIZE = 4;
/** As much as the emulator may have unread: it never waits, and never has too much. */
const UNREAD_BYTES = 1024 * 1024;
const PIECE_BYTES = 256 * 1024;

interface WebSocketStream {
  readonly opened: Promise<{ readable: ReadableStream<ArrayBuffer>; writable: WritableStream<Uint8Array> }>;
}
declare const WebSocketStream: new (address: string) => WebSocketStream;

const write = (emulator: Terminal, bytes: Uint8Array) =>
  new Promise<void>((resolve) => emulator.write(bytes, resolve));

/**
 * An element that blinks like the emulator's cursor. It keeps the page drawing at the screen's own pace; an idle page
 * would draw a key at once.
 */
const BLINKING = `@keyframes blink { 50% { background: none } }
body::after { content: ''; position: fixed; inset: 0 0 auto auto; width: 8px; height: 16px; background: gray;
  animation: blink 1s step-end infinite }`;

const page = {
  emulator: undefined as Terminal | undefined,
  filled: [] as Terminal[],

  open(width: number, height: number): void {
    document.body.replaceChildren();
    page.emulator = page.add(width, height);
    page.emulator.focus();
  },

  add(width: number, height: number): Terminal {
    const container = document.createElement('div');
    container.style.cssText = `width: ${width}px; height: ${height}px; overflow: hidden`;
    document.body.append(container);
    const { emulator, fitAddon } = createEmulator(container, 14);
    fitAddon.fit();
    return emulator;
  },

  /** Emulators of these sizes, each of which has been given the text. */
  async fill(sizes: readonly [width: number, height: number][], text: string): Promise<void> {
    document.body.replaceChildren();
    const bytes = new TextEncoder().encode(text);
    page.filled = sizes.map((size) => page.add(...size));
    for (const emulator of page.filled) await write(emulator, bytes);
  },

  /** Gives the milliseconds that the emulator takes for the sample, so many times. */
  async feed(address: string, times: number): Promise<number> {
    const emulator = page.emulator!;
    const sample = new Uint8Array(await (await fetch(address)).arrayBuffer());
    const start = performance.now();
    const underWay: Promise<void>[] = [];
    for (let time = 0; time < times; time++) {
      for (let offset = 0; offset < sample.length; offset += PIECE_BYTES) {
        underWay.push(write(emulator, sample.subarray(offset, offset + PIECE_BYTES)));
        if (underWay.length > UNREAD_BYTES / PIECE_BYTES) await underWay.shift();
      }
    }
    await Promise.all(underWay);
    return performance.now() - start;
  },

  /** Shows a pod's terminal; settles when the connection is open. */
  async connect(address: string): Promise<void> {
    const emulator = page.emulator!;
    const { readable, writable } = await new WebSocketStream(address).opened;
    const writer = writable.getWriter();
    const send = (type: number, payload: Uint8Array) => writer.write(new Uint8Array([type, ...payload]));
    const { cols, rows } = emulator;
    void send(RESIZE, Uint8Array.of(cols >> 8, cols & 255, rows >> 8, rows & 255));
    emulator.onData((data) => void send(INPUT, new TextEncoder().encode(data)));
    void page.show(readable);
  },

  async show(readable: ReadableStream<ArrayBuffer>): Promise<void> {
    let unread = 0;
    let room = Promise.withResolvers<void>();
    for await (const message of readable) {
      const frame = new Uint8Array(message);
      if (frame[0] !== OUTPUT) continue;
      unread += frame.length;
      page.emulator!.write(frame.subarray(1), () => {
        unread -= frame.length;
        room.resolve();
      });
      while (unread > UNREAD_BYTES) {
        room = Promise.withResolvers();
        await room.promise;
      }
    }
  },
};

export type TerminalPage = typeof page;
declare global {
  interface Window {
    terminalPage: TerminalPage;
  }
}
document.head.append(Object.assign(document.createElement('style'), { textContent: BLINKING }));
window.terminalPage = page;
