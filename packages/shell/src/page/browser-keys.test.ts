/*
 * Pins down which key presses are held back from the browser: the same Alt+Left and Ctrl+H pass on
 * a Mac and are kept back elsewhere.
 */
import { expect, it } from 'vitest';
import { isUnwantedBrowserKey } from './browser-keys.ts';

/**
 * The modifiers are looked up as substrings of held, so 'Alt Cmd' sets altKey and metaKey, and an
 * empty text would set none.
 */
const press = (held: string, key: string, code = '') => ({
  key,
  code,
  ctrlKey: held.includes('Ctrl'),
  shiftKey: held.includes('Shift'),
  altKey: held.includes('Alt'),
  metaKey: held.includes('Cmd'),
});

it.each([
  ['writes "€" on a German keyboard', press('Alt', '€', 'KeyE'), 'passes'],
  ['begins an accent', press('Alt', 'Dead', 'KeyE'), 'passes'],
  ['moves by words', press('Alt', 'ArrowLeft'), 'passes'],
  ['hides the application', press('Cmd', 'h', 'KeyH'), 'passes'],
  ['deletes a letter', press('Ctrl', 'h', 'KeyH'), 'passes'],
  ['would open the print dialog of the system', press('Alt Cmd', 'π', 'KeyP'), 'is kept back'],
])('on a Mac the key that %s', (_what, pressed, outcome) =>
  expect(isUnwantedBrowserKey(pressed, true)).toBe(outcome !== 'passes'),
);

it('elsewhere Alt and an arrow leave no screen, and Ctrl+H opens no history', () => {
  expect(isUnwantedBrowserKey(press('Alt', 'ArrowLeft'), false)).toBe(true);
  expect(isUnwantedBrowserKey(press('Ctrl', 'h', 'KeyH'), false)).toBe(true);
});
