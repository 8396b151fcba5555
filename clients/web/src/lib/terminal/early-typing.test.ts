// @vitest-environment jsdom
import { beforeAll, beforeEach, expect, it } from 'vitest';
import { followWriting, loseEarlyText } from '@/lib/focus/writing.ts';
import { collectEarlyTyping } from './early-typing.ts';
import { takeInput } from './waiting-input.ts';

let container: HTMLElement;

beforeAll(followWriting);
beforeEach(() => {
  // As after a click.
  window.dispatchEvent(new Event('pointerdown'));
  // The textarea that collectEarlyTyping adds is the only one in the page, so the tests find it by
  // its tag.
  document.body.innerHTML = '<button>Open</button><div data-text-place></div>';
  container = document.querySelector('div')!;
});

/** Presses a key where the focus is, and gives whether it acts there. */
function press(key: string, afterPause = 0): boolean {
  // Has to be cancelable: dispatchEvent gives false only after a preventDefault, and that is how a
  // swallowed key shows.
  const event = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true });
  // The time of an event can't be set, so an own property hides it. A pause is tested without
  // waiting for it.
  Object.defineProperty(event, 'timeStamp', { value: performance.now() + afterPause });
  return (document.activeElement ?? document.body).dispatchEvent(event);
}

it('keeps what was typed before the pane was there, in front of what follows', () => {
  document.querySelector('button')?.focus();
  // Backspace takes the x away and Enter becomes \r, which leaves "ls .\rm".
  for (const key of ['l', 's', ' ', 'x', 'Backspace', '.', 'Enter', 'm']) press(key);
  const early = collectEarlyTyping(container, 'pod');
  expect(press('v')).toBe(true);
  // A dispatched key inserts no text, so the field is filled by hand. end() keeps this as a second
  // entry.
  document.querySelector('textarea')!.value += 'v';
  early.end();
  expect(takeInput('pod')).toEqual(['ls .\rm', 'v']);
});

it('keeps nothing that was typed while the pod was starting, nor the rest of it until a pause', () => {
  press('r');
  press('m');
  loseEarlyText();
  const early = collectEarlyTyping(container, 'pod');
  expect(press('x')).toBe(false);
  expect(press('Enter')).toBe(false);
  expect(press('l', 1500)).toBe(true);
  early.end();
  expect(takeInput('pod')).toEqual([]);
});

it('keeps pasted text apart from keys, in the order in which both came', () => {
  const early = collectEarlyTyping(container, 'pod');
  const field = document.querySelector('textarea')!;
  // Still in the field when the paste comes, so the handler has to keep it first. Typed line ends
  // become \r, while those of the paste stay \n.
  field.value = 'cat <<E\n';
  const paste = Object.assign(new Event('paste'), { clipboardData: { getData: () => 'a\nb\x1b' } });
  field.dispatchEvent(paste);
  field.value = '\nE\n';
  early.end();
  expect(takeInput('pod')).toEqual(['cat <<E\r', { pasted: 'a\nb' }, '\rE\r']);
});
