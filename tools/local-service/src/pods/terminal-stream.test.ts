/*
 * Feeds output to a real TerminalStream and checks the snapshot that a later client gets. The
 * client sits on a fake socket that collects its frames. It is never attached: sendSnapshot itself
 * takes in what was written, so no timer has to run first. The cases cover replay, history beyond
 * the limit, and resizes.
 */
import { MsgType } from '@corvantile/schema/relay-message-types.ts';
import { expect, it } from 'vitest';
import type { WebSocket } from 'ws';
import { RelayClient } from './relay-client.ts';
import { TerminalStream } from './terminal-stream.ts';

const LONG = 'a line of a long output\r\n'.repeat(100_000);
const RESET = '\x1bc';

function openClient(): { client: RelayClient; frames: Buffer[] } {
  const frames: Buffer[] = [];
  const socket = { readyState: 1, OPEN: 1, send: (frame: Buffer) => frames.push(frame) };
  const client = new RelayClient(socket as unknown as WebSocket, {
    resume: undefined,
    findsRunnerAway: false,
    taken: { frames: 0 },
  });
  return { client, frames };
}

const SIZES = new RegExp(`${RESET[0]}\\[\\?8[\\d;]*t`, 'g');
/** Without the sizes in which it was printed. */
const textOf = (snapshot: Buffer | undefined) => snapshot!.toString('utf8', 1).replace(SIZES, '');

/** What a client is shown that connects after that output, and how often the program had to draw its screen again. */
function snapshotAfter(...output: string[]): { screen: string; drawings: number } {
  const { client, frames } = openClient();
  let drawings = 0;
  const stream = new TerminalStream(
    { cols: 80, rows: 24 },
    { setPaused() {}, drawAgain: () => void drawings++ },
  );
  for (const text of output) {
    // Chunks are dropped whole, and the newest stays whatever its length. In one write all
    // 2,500,000 bytes of LONG would be kept; in pieces the older ones go.
    for (let at = 0; at < text.length; at += 50_000) {
      stream.write(Buffer.from(text.slice(at, at + 50_000)));
      // Takes in what was written, which else waits for more.
      stream.sendSnapshot(client);
    }
  }
  // The snapshots taken on the way have left frames and perhaps drawings behind; only the last one
  // is judged.
  drawings = 0;
  frames.length = 0;
  stream.sendSnapshot(client);
  const [snapshot] = frames;
  expect(snapshot?.[0]).toBe(MsgType.Snapshot);
  return { screen: textOf(snapshot), drawings };
}

/** Takes minutes unless its end is looked for first. */
const ENDLESS = `\x1b]4;${'?;'.repeat(200_000)}`;

// 1004 asks for focus reports. Switching it on is cut out, so 1004;2004 becomes 2004, and it
// returns at the very end if still on; switching it off stays.
it.each([
  ['an editor that has ended', '\x1b[?1004htext\x1b[?1004l$ ', 'text\x1b[?1004l$ '],
  ['an editor that runs', '\x1b[?1004;2004htext', '\x1b[?2004htext\x1b[?1004h'],
  ['a question for several colours', 'a\x1b]10;?;?\x07b\x1b]4;1;?;2;?\x1b\\c', 'abc'],
  ['a question for colours that never ends', ENDLESS, ENDLESS],
  ['a colour that is set', '\x1b]10;#aabbcc\x07', '\x1b]10;#aabbcc\x07'],
])('shows the output of %s without anything that a terminal answers', (_what, output, shown) => {
  expect(snapshotAfter(output)).toEqual({ screen: RESET + shown, drawings: 0 });
});

// A drawing is asked for only if the beginning is lost and the other screen is still on at the
// end. In the second case it is left within the kept part, so none is needed.
it.each([
  [
    'begins as the lost part has left it',
    ['\x1b[?1049h\x1b[?25l\x1b[?1004h', LONG],
    '\x1b[?1049h\x1b[?25l',
    1,
  ],
  ['begins on the screen that was left later', ['\x1b[?1049h', LONG, '\x1b[?1049l$ '], '\x1b[?1049h', 0],
  ['begins plain after a reset', ['\x1b[?1049h\x1b[?25l\x1bc', LONG], '', 0],
])('a screen whose history is too long %s', (_what, output, modes, drawings) => {
  const snapshot = snapshotAfter(...output);
  expect(snapshot.screen.slice(0, 40)).toBe(`${RESET}${modes}${LONG}`.slice(0, 40));
  expect(snapshot.screen.length).toBeLessThan(1_200_000);
  expect(snapshot.screen.endsWith('\x1b[?1004h')).toBe(output[0]!.includes('1004'));
  expect(snapshot.drawings).toBe(drawings);
});

// The whole-screen sequence goes in once, before the first line end or sequence. ESC with a
// backslash ends a title and doesn't count; 'plain ' has neither, so the next write gets it.
it.each([
  ['a screen that is drawn again', ['\x1b[H', '\x1b[2Jtext'], '<whole>\x1b[H\x1b[2Jtext'],
  ['a colour behind the end of a title', ['le\x1b\\\x1b[31mred'], 'le\x1b\\<whole>\x1b[31mred'],
  ['a colour behind plain text', ['plain ', '\x1b[31mred'], 'plain <whole>\x1b[31mred'],
])('scrolls the whole screen again after a resize, before %s', (_what, output, shown) => {
  const stream = new TerminalStream({ cols: 80, rows: 24 });
  stream.resize({ cols: 80, rows: 30 });
  for (const text of output) stream.write(Buffer.from(text));
  const { client, frames } = openClient();
  stream.sendSnapshot(client);
  expect(textOf(frames[0])).toBe(RESET + shown.replace('<whole>', '\x1b7\x1b[r\x1b8'));
});

it('tells in which sizes the screen was printed, between two sequences', () => {
  const stream = new TerminalStream({ cols: 80, rows: 24 });
  stream.write(Buffer.from('wide \x1b[3'));
  // This falls inside the sequence ESC[31m, so the new size is told only behind 'red', at the next
  // boundary.
  stream.resize({ cols: 40, rows: 24 });
  stream.write(Buffer.from('1mred\rnarrow'));
  const { client, frames } = openClient();
  stream.sendSnapshot(client);
  expect(frames[0]!.toString('utf8', 1)).toBe(
    `${RESET}\x1b[?8;24;80twide \x1b[31mred\x1b[?8;24;40t\x1b7\x1b[r\x1b8\rnarrow\x1b[?8t`,
  );
});
