// @vitest-environment jsdom
// What becomes of a half-filled form when its dialog goes away.

import { act, cleanup, renderHook } from '@testing-library/react';
import { afterEach, expect, it, vi } from 'vitest';
import { useInterruptedForm } from './interrupted-form.ts';

/**
 * Opens the same form repeatedly while `session.person` changes, and compares what each opening
 * begins with. The mocked place contains the person, so it changes from "open-forms 1 ticket" to
 * "open-forms 2 ticket". The object is hoisted because vitest moves the mock above the imports.
 */
const session = vi.hoisted(() => ({ person: 1 as number | undefined }));
vi.mock('./unsent-texts.ts', () => ({
  unsentPlace: (kind: string, id: string) => `${kind} ${session.person} ${id}`,
}));
afterEach(cleanup);

function open(begin = { title: '', content: '' }) {
  const { result, unmount } = renderHook(() => useInterruptedForm('ticket', () => begin));
  const write = (content: string) => act(() => result.current[1]((form) => ({ ...form, content })));
  return { form: result.current[0], write, close: unmount };
}

it('comes back to its person after a session that ended under it, and to nobody else', () => {
  const first = open();
  first.write('A long story');
  session.person = undefined;
  first.close();

  session.person = 2;
  const other = open();
  expect(other.form.content).toBe('');
  other.close();

  session.person = 1;
  // Others may have changed the rest of the record since.
  const again = open({ title: 'Renamed', content: '' });
  // The expected fields differ in origin: the title is the newly given one, the content what
  // person 1 typed before.
  expect(again.form).toEqual({ title: 'Renamed', content: 'A long story' });
  again.close();
  expect(open().form.content).toBe('');
});
