// @vitest-environment jsdom
import { fireEvent } from '@testing-library/dom';
import { beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { followWriting, isWriting, loseKeysFor, noteReturn, takeEarlyText } from './writing.ts';

let now = 0;

beforeAll(() => followWriting());
beforeEach(() => {
  now += 10_000;
  vi.spyOn(performance, 'now').mockImplementation(() => now);
  document.body.innerHTML =
    '<button id="send">Send</button><a id="link" href="#x">x</a><textarea id="note"></textarea><input id="name">' +
    '<div role="menu"><div id="item" tabindex="0"></div></div><div data-block-page><p id="one" tabindex="0"></p><p id="two" tabindex="0"></p></div>';
  for (const line of document.querySelectorAll('p')) Object.assign(line, { isContentEditable: true });
});

const at = (id: string) => document.getElementById(id)!;

/** Types keys, one every 100 ms, wherever the focus is; returns those that reach it. */
function type(keys: readonly string[] | string, init: KeyboardEventInit = {}): string {
  let arrived = '';
  for (const key of keys) {
    now += 100;
    const event = new KeyboardEvent('keydown', { key, code: key, bubbles: true, cancelable: true, ...init });
    Object.defineProperty(event, 'timeStamp', { value: now });
    if ((document.activeElement ?? document.body).dispatchEvent(event)) arrived += key;
  }
  return arrived;
}

function focus(id: string): void {
  at(id).focus();
  if (document.activeElement !== at(id)) throw new Error(`"${id}" can't have the focus`);
}

it('lets a text do nothing outside text fields, but Tab and then Space does', () => {
  focus('send');
  // The first letter may be a shortcut.
  expect(type([...'fix bugs', 'Enter'])).toBe('f');
  now += 1000;
  focus('link');
  expect(type(['a', 'Enter'])).toBe('a');
  expect(type(['Tab', ' '])).toBe('Tab ');
  type('a');
  now += 1000;
  expect(type(' ')).toBe(' ');
});

it('lets Enter follow a shortcut at once, also while the page is busy', () => {
  focus('link');
  at('link').addEventListener('keydown', (event) => event.key === 'j' && event.preventDefault());
  expect(type(['j', 'j', 'Enter'])).toBe('Enter');
});

it('goes by letters through a menu', () => {
  focus('item');
  expect(type(['d', 'e', 'Enter'])).toBe('deEnter');
});

it('opens no dialog again that was closed with the mouse', () => {
  fireEvent.pointerDown(at('link'));
  focus('send');
  noteReturn(at('send'));
  expect(type(' and so on')).toBe('');
  now += 1000;
  expect(type(' ')).toBe(' ');
  noteReturn(at('send'));
  expect(type(' ')).toBe(' ');
});

it('keeps the rest of a text from another place until the user pauses', () => {
  focus('note');
  expect(type('half')).toBe('half');
  at('note').remove();
  focus('name');
  expect(type('of it')).toBe('');
  now += 1000;
  expect(type('new')).toBe('new');
  type(['Process']);
  type('a long composition', { isComposing: true });
  at('name').remove();
  focus('send');
  expect(type(['Enter'])).toBe('');
});

it('follows a text from line to line on a page, and where the user goes with it', () => {
  focus('one');
  type('# ');
  focus('two');
  expect(type('Title')).toBe('Title');
  fireEvent.pointerDown(at('note'));
  focus('note');
  type('ab');
  fireEvent.pointerDown(at('name'));
  focus('name');
  expect(type('cd')).toBe('cd');
  type(['Enter']);
  focus('note');
  expect(type('ef')).toBe('ef');
});

it('lets a held key act only where it was pressed, unless it moves the focus', () => {
  focus('send');
  type(['Enter']);
  focus('note');
  expect(type(['Enter', 'Enter'], { repeat: true })).toBe('');
  focus('send');
  type(['ArrowDown']);
  focus('link');
  expect(type(['ArrowDown'], { repeat: true })).toBe('ArrowDown');
  focus('note');
  type(['Backspace'], { isComposing: true });
  expect(type(['Backspace'], { repeat: true })).toBe('Backspace');
});

it('drops what is typed when a request disappears that the user has not answered', () => {
  fireEvent.click(at('link'));
  loseKeysFor(at('send'));
  focus('note');
  expect(type(['Enter', 'a'])).toBe('');
  now += 1000;
  fireEvent.click(at('send'));
  loseKeysFor(at('send'));
  expect(type('b')).toBe('b');
});

it('knows that the user writes in a field that they typed into or chose', async () => {
  focus('note');
  expect(isWriting()).toBe(false);
  type('a');
  expect(isWriting()).toBe(true);
  fireEvent.pointerDown(at('send'));
  focus('send');
  await vi.waitFor(() => expect(isWriting()).toBe(false));
});

it('follows a text to the field that takes over from the one in which it began', () => {
  for (const id of ['note', 'name']) at(id).dataset.textPlace = 'palette';
  focus('note');
  type('sum');
  at('note').remove();
  focus('name');
  expect(type('mer')).toBe('mer');
});

it('carries what follows Enter in a dialog to the field that appears once it has closed', () => {
  const dialog = document.createElement('div');
  dialog.role = 'dialog';
  dialog.append(document.createElement('input'));
  document.body.append(dialog);
  dialog.querySelector('input')!.focus();
  type(['a', 'Enter', 'h', 'e']);
  expect(takeEarlyText(at('note'))).toBe('');
  dialog.remove();
  expect(type('l')).toBe('');
  focus('note');
  expect(takeEarlyText(at('note'))).toBe('hel');
  expect(type('lo')).toBe('lo');
  // The text of another field is not for a new one.
  at('note').remove();
  expect(takeEarlyText(at('name'))).toBe('');
});

it('keeps a text for the field that appears only after the user has paused', () => {
  fireEvent.click(at('link'));
  expect(type(' my')).toBe(' m');
  now += 3000;
  expect(type(' plan')).toBe('');
  now += 3000;
  focus('note');
  expect(takeEarlyText(at('note'))).toBe('my plan');
});

it.each<[string, () => void]>([
  [
    'appears by itself',
    () => {
      focus('note');
      type('half');
      at('note').remove();
      now += 1000;
      type('rest');
    },
  ],
  [
    'appears because a colleague closed the dialog that the user was filling in',
    () => {
      document.body.insertAdjacentHTML('beforeend', '<div role="dialog"><input id="key"></div>');
      fireEvent.click(at('link'));
      focus('key');
      type('secret');
      at('key').parentElement!.remove();
    },
  ],
  [
    'appears after the user was in another window',
    () => {
      fireEvent.click(at('link'));
      type('rest');
      fireEvent.blur(window);
    },
  ],
  [
    'hides what is typed',
    () => {
      fireEvent.click(at('link'));
      type('rest');
      at('name').setAttribute('type', 'password');
    },
  ],
])('takes no text over to a field that %s', (_field, act) => {
  act();
  focus('name');
  expect(takeEarlyText(at('name'))).toBe('');
});

it('takes the rest of a text nowhere when the page has crashed and is loaded again', () => {
  focus('note');
  type('half');
  vi.spyOn(performance, 'timeOrigin', 'get').mockReturnValue(performance.timeOrigin + now + 300);
  now = 0;
  followWriting();
  focus('name');
  expect(type('of it')).toBe('');
  expect(type('v', { ctrlKey: true })).toBe('');
  now += 1000;
  expect(type('new')).toBe('new');
});

it('keeps what was pasted or composed with what was typed around it', () => {
  const paste = (text: string) =>
    fireEvent.paste(document.activeElement!, { clipboardData: { getData: () => text } });
  fireEvent.click(at('link'));
  type('see ');
  type('v', { ctrlKey: true });
  paste('a\r\nb');
  type(' now');
  focus('note');
  expect(takeEarlyText(at('note'))).toBe('see a\nb now');
  document.body.insertAdjacentHTML('beforeend', '<div role="dialog"><input id="channel"></div>');
  focus('channel');
  now += 1000;
  type(['Enter', 'a', 'Process']);
  fireEvent.compositionEnd(at('channel'), { data: '你好' });
  at('channel').parentElement!.remove();
  focus('name');
  expect(takeEarlyText(at('name'))).toBe('a你好');
});
