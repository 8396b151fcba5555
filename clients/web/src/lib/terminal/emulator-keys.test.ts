/*
 * Checks, by platform, which key presses get an encoding of their own; undefined means that
 * ownEncodingOf has none and leaves the key to the emulator's own encoding.
 */
import { expect, it } from 'vitest';
import { ownEncodingOf } from './emulator-keys.ts';

const press = (key: string, held: string) => ({
  key,
  ctrlKey: held === 'Ctrl',
  shiftKey: held === 'Shift',
  altKey: held === 'Alt',
  metaKey: held === 'Cmd',
});

it.each([
  ['darwin', press('ArrowLeft', 'Alt'), '\x1bb'],
  ['darwin', press('ArrowRight', 'Alt'), '\x1bf'],
  ['darwin', press('ArrowLeft', 'Shift'), undefined],
  ['linux', press('ArrowLeft', 'Alt'), undefined],
  ['linux', press('/', 'Ctrl'), '\x1f'],
])('on %s %o is sent as %j', (platform, pressed, sent) =>
  expect(ownEncodingOf(pressed, platform)).toBe(sent),
);
