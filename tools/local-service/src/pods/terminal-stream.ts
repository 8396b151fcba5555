// A terminal's output: sent to all its clients, and kept for a while for those that connect or reconnect later.

import { randomUUID } from 'node:crypto';
import { MsgType } from '@corvantile/schema/relay-message-types.ts';
import type { Ending } from './pod-session.ts';
import type { RelayClient } from './relay-client.ts';
import { encodeFrame, type TerminalSize } from './relay-frames.ts';
import { forReplay, type Printed, PrivateModes, withSizes, withWholeScreen } from './terminal-sequences.ts';

const KEPT_BYTES = 1024 * 1024;
const BATCH_MS = 4;
/** A client that takes nothing for so long is cut off, so that it doesn't hold up the others for good. */
const LONGEST_LAG_MS = 30_000;

/** What the stream asks of the program that writes it. */
export interface StreamSource {
  /** The clients can't keep up, or can again. */
  setPaused(isPaused: boolean): void;
  /** Of the present screen a client has got only a part. */
  drawAgain(): void;
}

export class TerminalStream {
  readonly id = randomUUID();
  size: TerminalSize;
  readonly #clients = new Set<RelayClient>();
  readonly #source: StreamSource | undefined;
  /** The newest output, oldest chunk first. */
  #kept: Printed[] = [];
  #keptBytes = 0;
  /** Output bytes since the stream began. */
  #position = 0;
  /** As they were before the output that is kept. */
  readonly #earlierModes = new PrivateModes();
  #unflushed: Buffer[] = [];
  #lastFlush = 0;
  #pressed = false;
  /** The terminal has another size since the last output. */
  #isResized = false;
  #lagTimer: NodeJS.Timeout | undefined;

  constructor(size: TerminalSize, source?: StreamSource) {
    this.size = size;
    this.#source = source;
  }

  get clients(): ReadonlySet<RelayClient> {
    return this.#clients;
  }

  /** Takes output. A single piece leaves at once, a flood in frames of a few milliseconds each. */
  write(bytes: Buffer): void {
    if (this.#unflushed.length === 0) {
      if (performance.now() - this.#lastFlush > BATCH_MS) setImmediate(() => this.#flush());
      else setTimeout(() => this.#flush(), BATCH_MS);
    }
    const output = this.#isResized ? withWholeScreen(bytes) : bytes;
    if (output !== bytes) this.#isResized = false;
    this.#unflushed.push(output);
  }

  attach(client: RelayClient): void {
    this.#flush();
    const missed = client.resume && this.#since(client.resume.stream, client.resume.position);
    client.control({
      type: 'attached',
      stream: this.id,
      position: missed ? client.resume?.position : this.#position,
      resumed: missed !== undefined,
      taken: client.taken.frames,
      ...this.size,
    });
    if (client.findsRunnerAway) client.signal(MsgType.RunnerDisconnected);
    if (!missed) this.sendSnapshot(client);
    else if (missed.length) client.send(encodeFrame(MsgType.Output, missed), () => this.#judgePressure());
    this.#clients.add(client);
  }

  detach(client: RelayClient): void {
    this.#clients.delete(client);
    this.#judgePressure();
  }

  /** Everything that rebuilds the screen, beginning with a full reset. */
  sendSnapshot(client: RelayClient): void {
    this.#flush();
    const isWhole = this.#position === this.#keptBytes;
    const kept = this.#keptOutput();
    // The first line may have lost its beginning.
    const start = isWhole ? 0 : kept.indexOf(0x0a) + 1;
    const modes = new PrivateModes(this.#earlierModes);
    modes.read(kept.subarray(0, start));
    const before = modes.restore();
    modes.read(kept.subarray(start));
    const screen = `\x1bc${before}${forReplay(withSizes(this.#kept, start))}${modes.restoreFocusReports()}`;
    client.send(encodeFrame(MsgType.Snapshot, Buffer.from(screen, 'latin1')), () => this.#judgePressure());
    if (!isWhole && modes.isOnOtherScreen) this.#source?.drawAgain();
  }

  resize(size: TerminalSize): void {
    if (size.cols === this.size.cols && size.rows === this.size.rows) return;
    this.#flush();
    this.size = size;
    this.#isResized = true;
    for (const client of this.#clients) client.control({ type: 'size', ...size });
  }

  dispose(ending: Ending): void {
    this.#flush();
    clearTimeout(this.#lagTimer);
    for (const client of this.#clients) {
      if (ending === 'for good') client.end();
      else client.cut();
    }
    this.#clients.clear();
  }

  #flush(): void {
    if (this.#unflushed.length === 0) return;
    const bytes = this.#unflushed.length === 1 ? this.#unflushed[0]! : Buffer.concat(this.#unflushed);
    this.#unflushed = [];
    this.#lastFlush = performance.now();
    this.#keep(bytes);
    const frame = encodeFrame(MsgType.Output, bytes);
    for (const client of this.#clients) client.send(frame, () => this.#judgePressure());
    this.#judgePressure();
  }

  #keep(bytes: Buffer): void {
    this.#position += bytes.length;
    this.#kept.push({ bytes, size: this.size });
    this.#keptBytes += bytes.length;
    while (this.#keptBytes - this.#kept[0]!.bytes.length >= KEPT_BYTES) {
      const dropped = this.#kept.shift()!.bytes;
      this.#keptBytes -= dropped.length;
      this.#earlierModes.read(dropped);
    }
  }

  /** The output from a position on; undefined when it belongs to another stream or is no longer kept. */
  #since(stream: string, position: number): Buffer | undefined {
    const missing = this.#position - position;
    if (stream !== this.id || missing < 0 || missing > this.#keptBytes) return undefined;
    return missing === 0 ? Buffer.alloc(0) : this.#keptOutput().subarray(-missing);
  }

  #keptOutput(): Buffer {
    return Buffer.concat(this.#kept.map(({ bytes }) => bytes));
  }

  #judgePressure(): void {
    const pressed = [...this.#clients].some((client) => client.lagging);
    if (pressed === this.#pressed) return;
    this.#pressed = pressed;
    clearTimeout(this.#lagTimer);
    if (pressed) this.#lagTimer = setTimeout(() => this.#cutLaggards(), LONGEST_LAG_MS);
    this.#source?.setPaused(pressed);
  }

  #cutLaggards(): void {
    for (const client of this.#clients) if (client.lagging) client.cut();
  }
}
