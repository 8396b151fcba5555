// @vitest-environment jsdom
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { OutputTurns } from './output-turns.ts';
import { TerminalWriteScheduler } from './terminal-write-scheduler.ts';

/**
 * The fake clock runs animation frames every 16 ms.
 */
const FRAME_MS = 16;
let isHidden: boolean;
let isInFront: boolean;
let written: Uint8Array[];
let terminal: TerminalWriteScheduler;

beforeEach(() => {
  vi.useFakeTimers();
  isHidden = false;
  isInFront = true;
  vi.spyOn(document, 'hidden', 'get').mockImplementation(() => isHidden);
  vi.spyOn(document, 'hasFocus').mockImplementation(() => isInFront);
  // Runs each task on a timer of zero, so that tasks too move only with the fake clock. An abort
  // clears the timer and rejects with the signal's reason, as the platform's own postTask does.
  vi.stubGlobal('scheduler', {
    postTask: (task: () => void, { signal }: { signal?: AbortSignal } = {}) =>
      new Promise<void>((resolve, reject) => {
        const timer = setTimeout(() => resolve(task()));
        signal?.addEventListener('abort', () => {
          clearTimeout(timer);
          reject(signal.reason);
        });
      }),
  });
  written = [];
  // A set of turns of its own keeps terminals of other tests from holding this one up.
  terminal = new TerminalWriteScheduler((output) => written.push(output), new OutputTurns());
});
afterEach(() => {
  terminal.dispose();
  vi.useRealTimers();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

const bytes = (text: string) => new TextEncoder().encode(text);
const texts = () => written.map((output) => new TextDecoder().decode(output));
const hide = () => {
  isHidden = true;
  document.dispatchEvent(new Event('visibilitychange'));
};

it('writes what came since the last frame at once, in order', async () => {
  for (const text of ['one ', 'two ', 'three']) terminal.schedule(bytes(text));
  await vi.advanceTimersByTimeAsync(1);
  expect(texts()).toEqual([]);
  await vi.advanceTimersByTimeAsync(FRAME_MS);
  expect(texts()).toEqual(['one two three']);
});

// The promise covers only what came before the call. Another 50,000 bytes arrive in every frame,
// and waiting for an empty queue might never end.
it('tells when it has written what came until now, however much still comes', async () => {
  const snapshot = new Uint8Array(50_000);
  terminal.schedule(snapshot);
  let isRead = false;
  void terminal.hasRead().then(() => {
    isRead = true;
  });
  await vi.advanceTimersByTimeAsync(1);
  expect(isRead).toBe(false);
  for (let frame = 0; frame < 3; frame++) {
    terminal.schedule(snapshot);
    await vi.advanceTimersByTimeAsync(FRAME_MS);
  }
  expect(isRead).toBe(true);
});

it('shows the echo of a key without waiting for a frame, and only the first piece of output so', async () => {
  terminal.isFocused = true;
  terminal.schedule(bytes('k'));
  await vi.advanceTimersByTimeAsync(0);
  expect(texts()).toEqual(['k']);
  // The first piece has used up the immediate write, so these two wait for the frame and go out
  // together.
  terminal.schedule(bytes('e'));
  terminal.schedule(bytes('y'));
  await vi.advanceTimersByTimeAsync(0);
  expect(texts()).toEqual(['k']);
  await vi.advanceTimersByTimeAsync(FRAME_MS);
  expect(texts()).toEqual(['k', 'ey']);
});

it('pauses the other terminals between a key and its echo, though not for long', async () => {
  const turns = new OutputTurns();
  const order: string[] = [];
  const mine = new TerminalWriteScheduler(() => order.push('echo'), turns);
  const other = new TerminalWriteScheduler(() => order.push('other'), turns);
  mine.isFocused = true;
  // The key holds the other terminal back although its output comes first. The echo is written
  // ahead of it, and the flood follows a frame later.
  mine.typed();
  other.schedule(bytes('flood'));
  await vi.advanceTimersByTimeAsync(FRAME_MS);
  mine.schedule(bytes('k'));
  await vi.advanceTimersByTimeAsync(FRAME_MS);
  expect(order).toEqual(['echo']);
  await vi.advanceTimersByTimeAsync(FRAME_MS);
  expect(order).toEqual(['echo', 'other']);

  // A program that says nothing to a key, such as one that asks for a password.
  mine.typed();
  other.schedule(bytes('flood'));
  // No echo comes to end the pause, so it has to run out by itself within these five frames.
  await vi.advanceTimersByTimeAsync(5 * FRAME_MS);
  expect(order).toEqual(['echo', 'other', 'other']);
});

it('draws more rarely while the window is not in front, and at once when it is again', async () => {
  isInFront = false;
  terminal.isFocused = true;
  for (let frame = 0; frame < 12; frame++) {
    terminal.schedule(bytes('.'));
    await vi.advanceTimersByTimeAsync(FRAME_MS);
  }
  expect(texts()[0]).toBe('.');
  // Twelve pieces in twelve frames make fewer than six writes; the rest collects and is written in
  // the first frame after the window is in front again.
  expect(written.length).toBeLessThan(6);
  isInFront = true;
  await vi.advanceTimersByTimeAsync(FRAME_MS);
  expect(texts().join('')).toBe('.'.repeat(12));
});

it.each(['before the output', 'while the output waits'])('goes on in a window hidden %s', async (when) => {
  // A hidden window draws no frames.
  vi.stubGlobal('requestAnimationFrame', () => 1);
  if (when === 'before the output') hide();
  terminal.schedule(bytes('unseen'));
  if (when === 'while the output waits') hide();
  await vi.advanceTimersByTimeAsync(1);
  expect(texts()).toEqual(['unseen']);
});

it.each([true, false])('makes a flood wait and loses none of it (in focus: %s)', async (isFocused) => {
  // Reading takes its time, so that no turn is long enough for everything.
  let now = 0;
  vi.spyOn(performance, 'now').mockImplementation(() => now);
  const write = (output: Uint8Array) => {
    written.push(output);
    // Every write costs 5 ms on the clock that the scheduler sees, which uses up a turn before the
    // flood is through.
    now += 5;
  };
  terminal = new TerminalWriteScheduler(write, new OutputTurns());
  terminal.isFocused = isFocused;
  // The pattern repeats every 251 bytes, a prime, so pieces of a round size that were lost or
  // swapped would show in the comparison.
  const flood = Uint8Array.from({ length: 300_000 }, (_, index) => index % 251);
  const isTaken = vi.fn();
  // A small amount gives no promise: the sender may go on at once. With the other 299,000 bytes it
  // gets one, which settles only after part of the flood has been written.
  expect(terminal.schedule(flood.subarray(0, 1000))).toBeUndefined();
  void terminal.schedule(flood.subarray(1000))?.then(isTaken);
  await vi.advanceTimersByTimeAsync(0);
  expect(isTaken).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(100 * FRAME_MS);
  expect(isTaken).toHaveBeenCalledOnce();
  expect(Buffer.concat(written).equals(flood)).toBe(true);
});

it('does not wait for frames with a flood in the focused terminal', async () => {
  // Longer than a turn: every piece is a slice of its own.
  let now = 0;
  // Every look at the clock finds 20 ms gone. All 150,000 bytes still have to be out after 8 ms of
  // fake time, before the first frame at 16.
  vi.spyOn(performance, 'now').mockImplementation(() => (now += 20));
  terminal.isFocused = true;
  terminal.schedule(new Uint8Array(150_000));
  await vi.advanceTimersByTimeAsync(FRAME_MS / 2);
  expect(Buffer.concat(written)).toHaveLength(150_000);
});

it('writes nothing more once disposed, and settles what waits', async () => {
  const taken = terminal.schedule(new Uint8Array(100_000));
  // Whoever waits for the output to be taken must not hang on a terminal that is gone, so the
  // promise resolves although nothing was written.
  terminal.dispose();
  await expect(taken).resolves.toBeUndefined();
  await vi.advanceTimersByTimeAsync(10 * FRAME_MS);
  expect(written).toEqual([]);
});
