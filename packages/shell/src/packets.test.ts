/*
 * Sends messages through `pack`, `joinPieces` and `unpack` and compares what comes out with what
 * went in. Further cases check which values `pack` refuses and that `unpack` rejects a packet
 * written by hand.
 */
import { describe, expect, it } from 'vitest';
import { joinPieces, type Message, pack, unpack } from './packets.ts';

const across = (...messages: Message[]) => [...unpack(joinPieces(messages.flatMap(pack)))];

describe('packets', () => {
  it('carry what JSON can not, at any depth, without touching the original', () => {
    const payload = {
      podKey: 'a',
      parts: [{ data: Uint8Array.of(1, 2) }, { data: Uint8Array.of() }, Uint8Array.of(3)],
      id: 5n,
      at: [undefined, Number.NaN],
    };
    // Taken before packing, so a change that `pack` made to the original would show in the second
    // comparison.
    const copy = structuredClone(payload);
    expect(across(['push', 'output', payload])).toEqual([['push', 'output', copy]]);
    expect(payload).toEqual(copy);
  });

  it('keep their borders when several travel together', () => {
    const messages: Message[] = [
      ['result', 1, 'Grüße'],
      ['push', 'bytes', Uint8Array.of(0, 0, 0)],
      ['result', 2, undefined],
      ['failure', 3, 'no'],
    ];
    expect(across(...messages)).toEqual(messages);
  });

  it('give every byte array its own memory', () => {
    const [[, , first], [, , second]] = across(
      ['push', 'a', Uint8Array.of(1)],
      ['push', 'a', Uint8Array.of(2)],
    ) as [['push', string, Uint8Array], ['push', string, Uint8Array]];
    // `transfer` detaches the buffer: if both arrays were views of one, `second` would now be
    // empty.
    (first.buffer as ArrayBuffer).transfer();
    expect([...second]).toEqual([2]);
  });

  // `JSON.stringify` alone would turn the function in this array into null and the map into `{}`.
  it.each([
    ['a function', () => 1],
    ['a map', new Map([[1, 2]])],
    ['floats', Float32Array.of(1)],
  ])('refuse %s instead of losing it', (_name, value) =>
    expect(() => pack(['request', 1, 'x', [value]])).toThrow("can't be sent"),
  );

  it('never reach beyond the value that they hold', () => {
    // The path leads to the `{}` at index 2 and then to `__proto__`, which isn't its own property,
    // so `own` throws before anything is set.
    const text = new TextEncoder().encode(
      JSON.stringify({ m: ['push', 'x', {}], s: [[[2, '__proto__', 'polluted'], 'number', '1']] }),
    );
    const lengths = new Uint8Array(8);
    new DataView(lengths.buffer).setUint32(0, text.length, true);
    // Spreading is what runs the generator; calling `unpack` alone reads nothing.
    expect(() => [...unpack(joinPieces([lengths, text]))]).toThrow();
    expect({}).not.toHaveProperty('polluted');
  });
});
