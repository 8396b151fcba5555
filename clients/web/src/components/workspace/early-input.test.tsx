// @vitest-environment jsdom
import { cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, beforeAll, beforeEach, expect, it } from 'vitest';
import { followWriting } from '@/lib/focus/writing.ts';
import { takeInput } from '@/lib/terminal/waiting-input.ts';
import { EarlyTerminalInput } from './EarlyTerminalInput.tsx';

// Runs once, ahead of the pointer press before each test. The first test presses keys while
// nothing is rendered, so they have to be collected outside the component.
beforeAll(followWriting);
// As after a click.
beforeEach(() => void fireEvent.pointerDown(window));
// Without unmounting, the next test would find two text boxes, and `getByRole` throws on more than
// one match.
afterEach(cleanup);

const show = () => render(<EarlyTerminalInput podKey="pod" isKnown focusRequest={{}} />);
const field = () => screen.getByRole<HTMLTextAreaElement>('textbox');
/**
 * Goes to whatever has the focus, which is the body until the field exists.
 */
const press = (key: string, init = {}) => fireEvent.keyDown(document.activeElement!, { key, ...init });
const type = (text: string) => fireEvent.input(field(), { target: { value: text } });

it('keeps what was typed before the pane was there, in front of what follows', () => {
  // The first Backspace takes the `x` out of the collected `ls x`, which leaves `ls .\rm` at the
  // end. The one pressed after `v` is instead passed on as `\x7f`.
  for (const key of ['l', 's', ' ', 'x', 'Backspace', '.', 'Enter', 'm']) press(key);
  show();
  expect(document.activeElement).toBe(field());
  type('v');
  press('Backspace');
  press('Enter');
  expect(takeInput('pod')).toEqual(['ls .\rm', 'v', '\x7f', '\r']);
});

it('keeps pasted text apart from keys, in the order in which both came', () => {
  show();
  type('cat');
  // The escape character is dropped from the paste, while the line break stays.
  fireEvent.paste(field(), { clipboardData: { getData: () => 'a\nb\x1b' } });
  press('Enter');
  expect(takeInput('pod')).toEqual(['cat', { pasted: 'a\nb' }, '\r']);
});

it('forgets the command that nobody has seen when the user presses Ctrl+C', () => {
  show();
  type('rm -r build');
  // The waiting text is discarded and no `\x03` takes its place, so `ls` is all that is left.
  press('c', { ctrlKey: true });
  type('ls');
  expect(takeInput('pod')).toEqual(['ls']);
});
