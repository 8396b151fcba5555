// @vitest-environment jsdom
import { fireEvent } from '@testing-library/dom';
import { beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { endWriting, followWriting, isTyping, isWriting, loseText, takeEarlyText } from './writing.ts';

/**
 * One clock for both sources of time: `loseText` reads `performance.now`, while the key listener
 * compares the `timeStamp` of events.
 */
let now = 0;

// Once for all tests, as the listeners on the window are not removed and the module's state
// outlives each test.
beforeAll(() => followWriting());
beforeEach(() => {
  now += 10_000;
  // Ends any text of the test before: it clears the time of the last key, a lost text and what was
  // kept for a later field.
  fireEvent.pointerDown(window);
  vi.spyOn(performance, 'now').mockImplementation(() => now);
  document.body.innerHTML =
    '<button id="send">Send</button><a id="link" href="#x">x</a><textarea id="note"></textarea><input id="name">' +
    '<div role="menu"><div id="item" tabindex="0"></div></div><div data-block-page><p id="one" tabindex="0"></p><p id="two" tabindex="0"></p></div>';
  // jsdom doesn't compute `isContentEditable`; without it the paragraphs would not count as text
  // fields.
  for (const line of document.querySelectorAll('p')) Object.assign(line, { isContentEditable: true });
});

const at = (id: string) => document.getElementById(id)!;

/** Types keys, one every 100 ms, wherever the focus is; returns those that reach it. */
function type(keys: readonly string[] | string, init: KeyboardEventInit = {}): string {
  let arrived = '';
  for (const key of keys) {
    // Far below the 1000 ms that separate two texts, so keys of successive calls also belong
    // together unless a test moves the clock.
    now += 100;
    const event = new KeyboardEvent('keydown', { key, code: key, bubbles: true, cancelable: true, ...init });
    Object.defineProperty(event, 'timeStamp', { value: now });
    // `dispatchEvent` returns false for a cancelled key, whether the module or a listener of the
    // page cancelled it.
    if ((document.activeElement ?? document.body).dispatchEvent(event)) arrived += key;
  }
  return arrived;
}

function focus(id: string): void {
  at(id).focus();
  // Otherwise the keys would go to another element, and a test could pass without trying what it
  // names.
  if (document.activeElement !== at(id)) throw new Error(`"${id}" can't have the focus`);
}

it('presses no button by a text, but by Space after Tab or a pause', () => {
  // The space comes 100 ms after "x", within the text, and is held back; so is Enter after "s".
  focus('send');
  // Letters may be shortcuts.
  expect(type([...'fix bugs', 'Enter'])).toBe('fixbugs');
  now += 1000;
  focus('link');
  expect(type(['a', 'Enter'])).toBe('a');
  // Tab is no text and clears the time of the last key, so Space presses the link although it
  // follows 100 ms later.
  expect(type(['Tab', ' '])).toBe('Tab ');
  type('a');
  // With the step in `type`, Space comes 1100 ms after "a" and counts as a new action.
  now += 1000;
  expect(type(' ')).toBe(' ');
});

it('lets Enter follow a shortcut at once, also while the page is busy', () => {
  focus('link');
  // Both letters are missing from the result because the link cancels them itself. The next key
  // finds the letter cancelled and ends the text, which frees Enter.
  at('link').addEventListener('keydown', (event) => event.key === 'j' && event.preventDefault());
  expect(type(['j', 'j', 'Enter'])).toBe('Enter');
});

it('goes by letters through a menu', () => {
  focus('item');
  expect(type(['d', 'e', 'Enter'])).toBe('deEnter');
  // It has chosen an entry, and the next key presses what has the focus.
  focus('link');
  // The Enter in the menu cleared the time of the last key, so this one isn't taken for part of
  // "de".
  expect(type(['Enter'])).toBe('Enter');
  focus('item');
  // With no text under way, Space on an entry is a press and starts none, so the next Space acts
  // too.
  type([' ']);
  focus('link');
  expect(type([' '])).toBe(' ');
});

it('lets every key arrive in a text field, wherever the text began', () => {
  focus('note');
  type('half');
  at('note').remove();
  focus('name');
  // `loseText` was not called, so nothing is dropped. The space passes as well: only outside of
  // text fields is it held back within a text.
  expect(type('of it')).toBe('of it');
});

it('lets a held Enter act only where it was pressed, or on the same page', () => {
  focus('send');
  type(['Enter']);
  focus('note');
  // The press was noted on the button, and repeats don't update that place, so both are cancelled
  // in the field.
  expect(type(['Enter', 'Enter'], { repeat: true })).toBe('');
  // Only Enter and Space are tied to the place of the press.
  expect(type(['a', 'Backspace'], { repeat: true })).toBe('aBackspace');
  focus('one');
  type(['Enter']);
  focus('two');
  // Both paragraphs count as one place, the page of blocks around them.
  expect(type(['Enter'], { repeat: true })).toBe('Enter');
});

it('drops a text that has lost its field, until the user pauses or does something else', () => {
  const lose = () => {
    focus('note');
    type('half');
    loseText();
    focus('name');
  };
  lose();
  // Each dropped key renews the time, so the whole rest is dropped, however long it is.
  expect(type([...'of it', 'Enter'])).toBe('');
  expect(type('v', { ctrlKey: true })).toBe('');
  // The last dropped key that writes was Enter; "n" comes 1200 ms after it, which ends the loss.
  now += 1000;
  expect(type('new')).toBe('new');
  lose();
  fireEvent.pointerDown(at('name'));
  expect(type('new')).toBe('new');
  // The user has deleted what had the focus.
  type(['Enter', 'Delete']);
  // Delete is no writing key and has ended the text, so this call returns at once.
  loseText();
  expect(type('b')).toBe('b');
});

it('knows that the user writes in the field that has the focus, until they ask for another place', () => {
  focus('send');
  expect(isWriting()).toBe(false);
  focus('note');
  expect([isWriting(), isTyping()]).toEqual([true, false]);
  // The focus stays in the field, which is merely remembered as the one being left. The next key
  // typed there takes that back.
  endWriting();
  expect(isWriting()).toBe(false);
  type('a');
  expect([isWriting(), isTyping()]).toEqual([true, true]);
  type(['Enter']);
  expect([isWriting(), isTyping()]).toEqual([true, false]);
  // A click into a field may make its pane the active one.
  endWriting();
  fireEvent.pointerUp(at('note'));
  expect(isWriting()).toBe(true);
});

it('carries what follows Enter in a dialog to the field that appears once it has closed', () => {
  const dialog = document.createElement('div');
  dialog.role = 'dialog';
  dialog.append(document.createElement('input'));
  document.body.append(dialog);
  dialog.querySelector('input')!.focus();
  type(['a', 'Enter', 'h', 'e']);
  // "he" is kept, but not given out while its dialog is still in the document.
  expect(takeEarlyText(at('note'))).toBe('');
  // The name was refused.
  type(['Enter']);
  // Without a busy element the second Enter started an empty text and discarded "he". From here
  // on, Enter is kept as "\r" instead.
  dialog.insertAdjacentHTML('beforeend', '<button aria-busy="true"></button>');
  type(['h', 'i', 'Enter', 'h', 'e']);
  dialog.remove();
  // The focus has fallen back to the body, and a letter there is added to the text kept from the
  // dialog.
  type('l');
  focus('note');
  expect(takeEarlyText(at('note'))).toBe('hi\rhel');
  expect(type('lo')).toBe('lo');
  // The text of another field is not for a new one.
  at('note').remove();
  // Taking the text has emptied the store, and what is typed in a field is not kept.
  expect(takeEarlyText(at('name'))).toBe('');
});

it('keeps a text for the field that appears only after the user has paused', () => {
  fireEvent.click(at('link'));
  expect(type('my')).toBe('my');
  now += 3000;
  // Space after a pause would normally be a press. Here the body is no control and "my" is already
  // kept, so it continues that text.
  expect(type(' plan')).toBe(' plan');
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
      // Typing in the field has ended the keeping of text, and its removal doesn't start it again,
      // so "rest" is noted nowhere.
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
      // Keeping starts with Enter in a dialog, and none was pressed.
      type('secret');
      at('key').parentElement!.remove();
    },
  ],
  [
    'appears after the user was in another window',
    () => {
      fireEvent.click(at('link'));
      type('rest');
      // Leaving the window replaces the kept "rest" by an empty text.
      fireEvent.blur(window);
    },
  ],
  [
    'hides what is typed',
    () => {
      fireEvent.click(at('link'));
      type('rest');
      // The text is still kept here; the field itself is refused.
      at('name').setAttribute('type', 'password');
    },
  ],
])('takes no text over to a field that %s', (_field, act) => {
  act();
  focus('name');
  expect(takeEarlyText(at('name'))).toBe('');
});

it('keeps what was pasted or composed with what was typed around it', () => {
  const paste = (text: string) =>
    fireEvent.paste(document.activeElement!, { clipboardData: { getData: () => text } });
  fireEvent.click(at('link'));
  type('see ');
  // The key adds nothing; the text comes with the paste event, whose line breaks become "\n".
  type('v', { ctrlKey: true });
  paste('a\r\nb');
  // This space is cancelled, being within a text, but is noted before that and so isn't lost.
  type(' now');
  focus('note');
  expect(takeEarlyText(at('note'))).toBe('see a\nb now');
  document.body.insertAdjacentHTML('beforeend', '<div role="dialog"><input id="channel"></div>');
  focus('channel');
  now += 1000;
  // Enter starts the keeping for this dialog. "Process" adds nothing, as its text comes when the
  // composition ends.
  type(['Enter', 'a', 'Process']);
  fireEvent.compositionEnd(at('channel'), { data: '你好' });
  at('channel').parentElement!.remove();
  focus('name');
  expect(takeEarlyText(at('name'))).toBe('a你好');
});
