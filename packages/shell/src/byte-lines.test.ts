/*
 * Connects real WebSocket clients to a single `ByteLines`: first to see which page may take an
 * address and how often, then to break a connection midway and follow what was still unconfirmed.
 */
import { once } from 'node:events';
import { expect, it } from 'vitest';
import { WebSocket } from 'ws';
import { type ByteLine, ByteLines } from './byte-lines.ts';

const OURS = 'https://ours.example.internal';
const lines = new ByteLines(OURS);

/** "open", or why not. */
function outcomeOf(address: string, origin?: string): Promise<string> {
  // A refused handshake emits 'error', which `once` turns into a rejection; `String` makes it a
  // text with the status code.
  return once(new WebSocket(address, { origin }), 'open').then(() => 'open', String);
}

it('accepts the page that was given the address, once, and no other', async () => {
  const { address } = await lines.invite();
  expect(await outcomeOf(address, 'https://foreign.example')).toContain('401');
  expect(await outcomeOf(address)).toContain('401');
  expect(await outcomeOf(`${address}0`, OURS)).toContain('401');
  expect(await outcomeOf(address, OURS)).toBe('open');
  expect(await outcomeOf(address, OURS)).toContain('401');

  const withdrawn = await lines.invite();
  withdrawn.end();
  expect(await outcomeOf(withdrawn.address, OURS)).toContain('401');
});

it('brings everything once and in order, also when the connection breaks', async () => {
  const line: ByteLine = await lines.invite();
  const page = new WebSocket(line.address, { origin: OURS });
  const seen: number[] = [];
  page.on('message', (packets: Buffer) => {
    if (page.readyState !== WebSocket.OPEN) return;
    seen.push(packets[0] as number);
    // Its last confirmation is lost.
    if (seen.length < 3) page.send('');
    else page.terminate();
  });
  await once(page, 'open');
  // The page can be open before the host has its socket, and `listen` does nothing without one.
  await expect.poll(() => line.isOpen).toBe(true);
  line.listen(() => {});

  const deliveries = [1, 2, 3, 4, 5].map((number) => line.deliver(Uint8Array.of(number)));
  await once(page, 'close');
  const received = seen.length;
  // With two confirmations counted, 3 - 2 = 1 of the waiting 3, 4 and 5 has arrived: 3 just
  // settles, while 4, 5 and the later 6 go the other way.
  line.goOn(received, async ([number]) => void seen.push(number as number));
  await Promise.all([...deliveries, line.deliver(Uint8Array.of(6))]);
  expect(received).toBe(3);
  expect(seen).toEqual([1, 2, 3, 4, 5, 6]);
});
