import { describe, expect, it } from 'vitest';
import { acceleratorText, type KeyPress, matchesAccelerator, parseAccelerator } from './accelerators.ts';

const press = (key: string, held = '', code = ''): KeyPress => ({
  key,
  code,
  ctrlKey: held.includes('c'),
  shiftKey: held.includes('s'),
  altKey: held.includes('a'),
  metaKey: held.includes('m'),
});

describe('menu keys', () => {
  it.each([
    ['CmdOrCtrl+N', press('n', 'c'), true],
    ['CmdOrCtrl+N', press('N', 'cs'), false],
    ['CmdOrCtrl+N', press('n', 'm'), false],
    ['CmdOrCtrl+Shift+N', press('N', 'cs'), true],
    // On a Russian layout the key says "т"; its position is what the user means.
    ['CmdOrCtrl+N', press('т', 'c', 'KeyN'), true],
    // On a French layout the key "a" is where others have "q".
    ['CmdOrCtrl+Q', press('a', 'c', 'KeyQ'), false],
    ['CmdOrCtrl+Plus', press('+', 'c'), true],
    ['F11', press('F11'), true],
  ])('%s', (keys, pressed, matches) => {
    expect(matchesAccelerator(parseAccelerator(keys, false), pressed)).toBe(matches);
  });

  it('are the ones of the system', () => {
    expect(matchesAccelerator(parseAccelerator('CmdOrCtrl+N', true), press('n', 'm'))).toBe(true);
    expect([acceleratorText('CmdOrCtrl+Shift+N', true), acceleratorText('CmdOrCtrl+Plus', false)]).toEqual([
      '⇧⌘N',
      'Ctrl++',
    ]);
    expect(() => parseAccelerator('Hyper+N', false)).toThrow('Hyper+N');
  });
});
