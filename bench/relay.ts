// `relay`: 100 MB of terminal output through one pod's connection, against a bare WebSocket client.

import { fork } from 'node:child_process';
import { fileURLToPath } from 'node:url';
import { socketUrl } from '@corvantile/core/connection/reconnecting-socket.ts';
import { RelayConnections } from '@corvantile/core/relay/relay-connections.ts';
import { frame } from '@corvantile/core/relay/relay-frames.ts';
import { LoopbackService } from '@corvantile/core/testing/loopback-service.ts';
import { MsgType } from '@corvantile/schema/relay-message-types.ts';
import { WebSocket } from 'ws';
import { type Figure, median } from './figure.ts';

const MEGABYTE = 1024 * 1024;
const TOTAL = 100 * MEGABYTE;
const ROUNDS = 11;
const AT_LEAST = 0.8;

export async function measure(): Promise<Figure[]> {
  // Starts this very module again. The variable makes its last line run printWhenAsked there, so
  // that the printing takes no time from the thread that is measured.
  const relay = fork(fileURLToPath(import.meta.url), { env: { ...process.env, BENCH_RELAY: '1' } });
  const url = await new Promise<string>((resolve) =>
    relay.once('message', (message) => resolve(String(message))),
  );
  try {
    const bare: number[] = [];
    const core: number[] = [];
    // Alternately, so that other load on the machine affects them alike.
    for (let round = 0; round < ROUNDS; round++) {
      bare.push(await throughBareClient(url));
      core.push(await throughCore(url));
    }
    // Neighbouring rounds meet the same machine, so each is held against the one before it.
    const ratio = median(core.map((speed, round) => speed / bare[round]!));
    const reference = median(bare);
    // Derived from the ratio instead of the median of core, so that value and limit agree with ok:
    // with a reference of 400 and a ratio of 0.9 it is 360 against a limit of 320.
    const value = reference * ratio;
    return [
      { name: 'relay', unit: 'MB/s', value, limit: reference * AT_LEAST, ratio, ok: ratio >= AT_LEAST },
    ];
  } finally {
    relay.kill();
  }
}

/** Megabytes a second from the first byte asked for to the last one taken. */
async function timed(flow: (start: () => void, take: (bytes: number) => void) => void): Promise<number> {
  const began = Promise.withResolvers<number>();
  const ended = Promise.withResolvers<number>();
  let taken = 0;
  flow(
    () => began.resolve(performance.now()),
    (bytes) => {
      taken += bytes;
      // The sum has to meet TOTAL exactly, which it does with the relay's 1600 pieces of 65,536
      // bytes. Pieces of a size that doesn't divide TOTAL would step over it and leave this
      // waiting without end.
      if (taken === TOTAL) ended.resolve(performance.now());
    },
  );
  // 100 MB in 250 ms are 100 / 250 * 1000 = 400 MB a second.
  return (TOTAL / MEGABYTE / ((await ended.promise) - (await began.promise))) * 1000;
}

async function throughBareClient(url: string): Promise<number> {
  const socket = new WebSocket(socketUrl(url, '/browser/relay'), { perMessageDeflate: false });
  await new Promise((resolve) => socket.once('open', resolve));
  const speed = await timed((start, take) => {
    // The first byte tells the kind of message and is no output, so a message of 65,537 bytes
    // counts as 65,536. The control message and the snapshot are passed over.
    socket.on('message', (data: Buffer) => data[0] === MsgType.Output && take(data.length - 1));
    start();
    socket.send(frame(MsgType.Input, 'go'));
  });
  socket.terminate();
  return speed;
}

async function throughCore(url: string): Promise<number> {
  const relays = new RelayConnections(async () => undefined);
  const speed = await timed((start, take) => {
    relays.subscribe('pod', 'view', { url, token: 't' }, (_error, bytes) => take(bytes.byteLength), {
      leaseId: 'bench',
      onAcp: () => {},
      onStatus: () => {
        if (relays.status('pod') !== 'connected') return;
        start();
        relays.input('pod', 'go');
      },
    });
  });
  relays.dispose();
  return speed;
}

/** The relay's side, in a process of its own: prints as fast as it is read, when something was typed. */
async function printWhenAsked(): Promise<void> {
  const service = await LoopbackService.start();
  const output = frame(MsgType.Output, Buffer.alloc(65536, 'x'));
  service.onRelay = (socket) => {
    const attached = { type: 'attached', stream: 'bench', position: 0, resumed: false, cols: 80, rows: 24 };
    socket.send(frame(MsgType.Control, JSON.stringify(attached)));
    socket.send(frame(MsgType.Snapshot));
    socket.on('message', () => {
      let left = TOTAL / 65536;
      const print = () => {
        // Keeps little more than 4 MB queued, so memory stays bounded when the client reads
        // slowly; setImmediate gives the socket time to send before the next look.
        while (left > 0 && socket.bufferedAmount < 4 * MEGABYTE) {
          left--;
          socket.send(output);
        }
        if (left > 0) setImmediate(print);
      };
      print();
    });
  };
  // The address goes out after onRelay is set, so that no client connects before there is an
  // answer for it.
  process.send?.(service.url);
  // Ends with the parent, even when that stops without reaching kill.
  process.on('disconnect', () => process.exit());
}

if (process.env.BENCH_RELAY) await printWhenAsked();
