// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { useState } from 'react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { EditableText, type EditableTextProps } from './EditableText.tsx';

// The fake clock has to be in place before a field is drawn, since the tests move time forward by
// hand.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  // Unmounting comes first, so that the field is removed while the fake clock still runs its
  // timers.
  cleanup();
  vi.useRealTimers();
});

const field = () => screen.getByRole('textbox');
/**
 * Replaces the whole text instead of appending to it, then reports it with an input event, as a
 * browser does after an edit.
 */
const type = (text: string) => {
  field().textContent = text;
  fireEvent.input(field());
};
/**
 * Long enough for the field to treat it as a pause. `act` lets React finish its updates before the
 * test looks at the result.
 */
const pause = () => act(() => void vi.advanceTimersByTime(300));

/**
 * All saves of the current test in order, emptied by `draw`.
 */
let saved: string[];
/**
 * Changes the value without going through `save`, like an edit by another user, so it leaves no
 * entry in `saved`.
 */
let writeElsewhere: (text: string) => void;
/** A block whose text comes back as its new value, as it does from the cache. */
function Block(props: Partial<EditableTextProps>) {
  const [value, setValue] = useState('');
  writeElsewhere = (text) => act(() => setValue(text));
  const save = (text: string) => {
    saved.push(text);
    setValue(text);
  };
  return <EditableText value={value} onChange={save} placeholder="Text" {...props} />;
}
const draw = (props: Partial<EditableTextProps> = {}) => {
  saved = [];
  return render(<Block {...props} />);
};

// The second round ends at 'abc', which is already saved, so its pause adds nothing.
it('saves once per pause in typing, and not at all when the text is the same again', () => {
  draw();
  for (const text of ['a', 'ab', 'abc']) type(text);
  pause();
  type('abcd');
  type('abc');
  pause();
  expect(saved).toEqual(['abc']);
});

// The pause after the blur shows that no timer saves 'left' a second time. The second text has no
// pause, so only unmounting can have saved it.
it('saves at once when it loses the focus or unmounts', () => {
  const { unmount } = draw();
  type('left');
  fireEvent.blur(field());
  pause();
  type('left behind');
  unmount();
  expect(saved).toEqual(['left', 'left behind']);
});

it('saves the last words when the window closes', () => {
  draw();
  type('last');
  fireEvent(window, new Event('beforeunload'));
  expect(saved).toEqual(['last']);
});

// Both sides start from the saved 'the boat': one adds 'red ', the other ' sails', and the merge
// keeps both. The field changes only after the pause.
it('merges the changes of other users after a pause in typing', () => {
  draw();
  type('the boat');
  pause();
  type('the red boat');
  writeElsewhere('the boat sails');
  expect(field().textContent).toBe('the red boat');
  pause();
  expect([field().textContent, saved.at(-1)]).toEqual(['the red boat sails', 'the red boat sails']);
  // Nothing is unsaved here, so the new value replaces the text at once and isn't saved back.
  writeElsewhere('gone fishing');
  expect(field().textContent).toBe('gone fishing');
  expect(saved).toHaveLength(2);
});

// From 'he', one side adds 'l' and the other ' and' at the same place. The typed letter has to
// come first, or the result would be 'he andl'.
it('does not split a word when another user inserts text at its end', () => {
  draw();
  type('he');
  pause();
  type('hel');
  writeElsewhere('he and');
  pause();
  expect(saved.at(-1)).toBe('hel and');
  type('hello and');
  writeElsewhere('hel and so');
  pause();
  expect(saved.at(-1)).toBe('hello and so');
});

// `onEnter` writes to the same list as the saves, so the list shows their order. The Enter pressed
// during the composition leaves no entry.
it('saves before Enter adds a block, and does not interrupt a composition', () => {
  const onEnter = vi.fn(() => saved.push('Enter'));
  draw({ onEnter });
  fireEvent.compositionStart(field());
  type('にほ');
  fireEvent.keyDown(field(), { key: 'Enter', isComposing: true });
  fireEvent.compositionEnd(field());
  fireEvent.keyDown(field(), { key: 'Enter' });
  expect(saved).toEqual(['にほ', 'Enter']);
});

it('saves a composition merged with the changes of others, and shows those after the composition', () => {
  draw();
  fireEvent.compositionStart(field());
  type('안녕하');
  pause();
  expect(saved).toEqual(['안녕하']);
  // While composing, the field keeps showing what was typed, but the saved text already contains
  // the other user's '1. ' and '!'.
  writeElsewhere('1. 안녕하!');
  type('안녕하세');
  pause();
  expect([field().textContent, saved.at(-1)]).toEqual(['안녕하세', '1. 안녕하세!']);
  type('안녕하세요');
  fireEvent(window, new Event('beforeunload'));
  expect([field().textContent, saved.at(-1)]).toEqual(['안녕하세요', '1. 안녕하세요!']);
  // Now the field shows the merged text. It equals the last save, so the count stays at 3.
  fireEvent.compositionEnd(field());
  pause();
  expect([field().textContent, saved.length]).toEqual(['1. 안녕하세요!', 3]);
});

it('handles Backspace and / only in an empty field', () => {
  const onBackspaceEmpty = vi.fn();
  const onSlashOnEmpty = vi.fn();
  draw({ onBackspaceEmpty, onSlashOnEmpty });
  // `fireEvent` returns false if a handler cancelled the event: the slash is swallowed in an empty
  // field, but typed as usual after 'a'.
  expect(fireEvent.keyDown(field(), { key: '/' })).toBe(false);
  fireEvent.keyDown(field(), { key: 'Backspace' });
  type('a');
  expect(fireEvent.keyDown(field(), { key: '/' })).toBe(true);
  fireEvent.keyDown(field(), { key: 'Backspace' });
  expect([onBackspaceEmpty.mock.calls.length, onSlashOnEmpty.mock.calls.length]).toEqual([1, 1]);
});

it('stops the events of typed characters, but not of shortcuts or of other fields', () => {
  draw();
  const heard: string[] = [];
  const hear = ({ key }: KeyboardEvent) => heard.push(key);
  // Listens in the capture phase, where `document` comes before the field. A stop in the field's
  // own handler would be too late to keep characters from this listener.
  document.addEventListener('keydown', hear, true);
  for (const key of ['a', 'Ä', ' ', '語', 'Enter', 'Escape', '/']) fireEvent.keyDown(field(), { key });
  // With a modifier, 'k' is a shortcut and not text, so it is heard three times.
  for (const modifier of ['ctrlKey', 'metaKey', 'altKey'])
    fireEvent.keyDown(field(), { key: 'k', [modifier]: true });
  fireEvent.keyDown(document.body, { key: 'b' });
  document.removeEventListener('keydown', hear, true);
  expect(heard).toEqual(['Enter', 'Escape', '/', 'k', 'k', 'k', 'b']);
});
