// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { useState } from 'react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { EditableText, type EditableTextProps } from './EditableText.tsx';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  cleanup();
  vi.useRealTimers();
});

const field = () => screen.getByRole('textbox');
const type = (text: string) => {
  field().textContent = text;
  fireEvent.input(field());
};
const pause = () => act(() => void vi.advanceTimersByTime(300));

let saved: string[];
let writeElsewhere: (text: string) => void;
/** A block whose text comes back as its new value, as it does through the cache. */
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

it('saves once a pause, and nothing that was taken back', () => {
  draw();
  for (const text of ['a', 'ab', 'abc']) type(text);
  pause();
  type('abcd');
  type('abc');
  pause();
  expect(saved).toEqual(['abc']);
});

it('saves at once when it is left, and when it goes away', () => {
  const { unmount } = draw();
  type('left');
  fireEvent.blur(field());
  pause();
  type('left behind');
  unmount();
  expect(saved).toEqual(['left', 'left behind']);
});

it('saves the last words when the window goes away', () => {
  draw();
  type('last');
  fireEvent(window, new Event('beforeunload'));
  expect(saved).toEqual(['last']);
});

it('takes in what others write once the typing rests, around what was typed', () => {
  draw();
  type('the boat');
  pause();
  type('the red boat');
  writeElsewhere('the boat sails');
  expect(field().textContent).toBe('the red boat');
  pause();
  expect([field().textContent, saved.at(-1)]).toEqual(['the red boat sails', 'the red boat sails']);
  writeElsewhere('gone fishing');
  expect(field().textContent).toBe('gone fishing');
  expect(saved).toHaveLength(2);
});

it('keeps a word in one piece while somebody else begins at its end', () => {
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

it('saves before Enter goes on, and ends no composition', () => {
  const onEnter = vi.fn(() => saved.push('Enter'));
  draw({ onEnter });
  fireEvent.compositionStart(field());
  type('にほ');
  fireEvent.keyDown(field(), { key: 'Enter', isComposing: true });
  fireEvent.compositionEnd(field());
  fireEvent.keyDown(field(), { key: 'Enter' });
  expect(saved).toEqual(['にほ', 'Enter']);
});

it('saves what is being composed together with what others write, which shows after it', () => {
  draw();
  fireEvent.compositionStart(field());
  type('안녕하');
  pause();
  expect(saved).toEqual(['안녕하']);
  writeElsewhere('1. 안녕하!');
  type('안녕하세');
  pause();
  expect([field().textContent, saved.at(-1)]).toEqual(['안녕하세', '1. 안녕하세!']);
  type('안녕하세요');
  fireEvent(window, new Event('beforeunload'));
  expect([field().textContent, saved.at(-1)]).toEqual(['안녕하세요', '1. 안녕하세요!']);
  fireEvent.compositionEnd(field());
  pause();
  expect([field().textContent, saved.length]).toEqual(['1. 안녕하세요!', 3]);
});

it('offers its keys on an empty field alone', () => {
  const onBackspaceEmpty = vi.fn();
  const onSlashOnEmpty = vi.fn();
  draw({ onBackspaceEmpty, onSlashOnEmpty });
  expect(fireEvent.keyDown(field(), { key: '/' })).toBe(false);
  fireEvent.keyDown(field(), { key: 'Backspace' });
  type('a');
  expect(fireEvent.keyDown(field(), { key: '/' })).toBe(true);
  fireEvent.keyDown(field(), { key: 'Backspace' });
  expect([onBackspaceEmpty.mock.calls.length, onSlashOnEmpty.mock.calls.length]).toEqual([1, 1]);
});

it('keeps letters to itself, and leaves shortcuts and the keys of its neighbours to everybody', () => {
  draw();
  const heard: string[] = [];
  const hear = ({ key }: KeyboardEvent) => heard.push(key);
  document.addEventListener('keydown', hear, true);
  for (const key of ['a', 'Ä', ' ', '語', 'Enter', 'Escape', '/']) fireEvent.keyDown(field(), { key });
  for (const modifier of ['ctrlKey', 'metaKey', 'altKey'])
    fireEvent.keyDown(field(), { key: 'k', [modifier]: true });
  fireEvent.keyDown(document.body, { key: 'b' });
  document.removeEventListener('keydown', hear, true);
  expect(heard).toEqual(['Enter', 'Escape', '/', 'k', 'k', 'k', 'b']);
});
