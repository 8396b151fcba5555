// @vitest-environment jsdom
// When the draft of a form is kept after its dialog has gone.

import { act, cleanup, fireEvent, render, renderHook, screen } from '@testing-library/react';
import { afterEach, expect, it, vi } from 'vitest';
import { useFormDraft } from './form-draft.ts';
import { asScreen } from './screen-context.tsx';

/**
 * Created by `vi.hoisted` because `vi.mock` factories are lifted above the imports and could not
 * reach an ordinary constant. The tests assign to it to change user or organisation, and nothing
 * resets it, so each test begins with what the one before has left.
 */
const session = vi.hoisted(() => ({ person: 1 as number | undefined, org: 'acme' }));
vi.mock('@/lib/session/auth-store.ts', () => ({
  currentPerson: () => `${session.person}`,
  currentOrgSlug: () => session.org,
  useAuthStore: Object.assign((read: () => unknown) => read(), {
    getState: () => ({ isAuthenticated: () => session.person !== undefined }),
  }),
}));
// Unmounts the forms that a test leaves open. This runs the hook's own cleanup too, under the
// session as it is at that moment.
afterEach(cleanup);

/**
 * `form` holds the values of the first render only, so it shows what was restored, not what is
 * written later.
 */
function open(begin = { title: '', content: '' }) {
  const { result, unmount, rerender } = renderHook(() => useFormDraft('ticket', begin));
  const write = (content: string) => act(() => result.current.change({ content }));
  return {
    form: result.current.values,
    write,
    stay: rerender,
    close: unmount,
    // Looked up when called: `accept` belongs to one render, and only that of the last one knows
    // what `write` has typed. It also works after `close`.
    accept: () => result.current.accept(),
  };
}

it('is restored for the same user, and no other, after the session has ended', () => {
  const first = open();
  first.write('A long story');
  // With nobody signed in, the unmount below counts as an interruption, and the draft is kept
  // under the key of the last render.
  session.person = undefined;
  first.close();

  session.person = 2;
  const other = open();
  expect(other.form.content).toBe('');
  other.close();

  session.person = 1;
  // Another user has renamed the record meanwhile.
  const again = open({ title: 'Renamed', content: '' });
  // Only the content was typed, so only that was kept; the title comes from the record as it is
  // now.
  expect(again.form).toEqual({ title: 'Renamed', content: 'A long story' });
  again.close();
  // Opening took the draft out of the map, and closing during a session puts nothing back.
  expect(open().form.content).toBe('');
});

it('is kept for its organisation when another window changes that, unless the dialog stays open', () => {
  const taken = open();
  taken.write('For Acme');
  // No render follows before the dialog closes, so its last key is still that of Acme while the
  // current one differs. That difference marks an interruption.
  session.org = 'other';
  taken.close();
  const stays = open();
  expect(stays.form.content).toBe('');
  stays.write('For anybody');
  session.org = 'acme';
  // The render moves the dialog to Acme's key. Closing it is then an ordinary close: its text is
  // dropped and the draft that waits for Acme is left alone.
  stays.stay();
  stays.close();
  expect(open().form.content).toBe('For Acme');
  session.org = 'other';
  expect(open().form.content).toBe('');
});

it('follows the record in unchanged fields, and returns the changed ones', () => {
  const record = { title: 'Old', content: '' };
  const { result, rerender } = renderHook((initial) => useFormDraft('record', initial), {
    initialProps: record,
  });
  act(() => result.current.change({ content: 'Mine' }));
  rerender({ title: 'Renamed by a colleague', content: '' });
  expect(result.current.values).toEqual({ title: 'Renamed by a colleague', content: 'Mine' });
  // The comparison is with the record of the latest render, so the colleague's title is not
  // reported as a change.
  expect(result.current.changed()).toEqual({ content: 'Mine' });
});

it('is discarded when the service accepts the form, before or after the user leaves the dialog', () => {
  // An organisation that the tests above have not used, so none of their drafts can turn up here.
  session.org = 'harbor';
  const leave = (written: string, meanwhile?: (sent: ReturnType<typeof open>) => void) => {
    const sent = open();
    sent.write(written);
    meanwhile?.(sent);
    // Makes the close an interruption. An ordinary close would discard the draft anyway, and the
    // test would prove nothing about `accept`.
    session.org = 'other';
    sent.close();
    session.org = 'harbor';
    return sent;
  };
  const first = leave('Sent');
  first.accept();
  const next = open();
  expect(next.form.content).toBe('');
  next.close();

  // Accepted while the dialog is still open.
  leave('Sent at once', (sent) => sent.accept());
  const after = open();
  expect(after.form.content).toBe('');
  after.close();

  // A late reply for the first form keeps the draft of the next one.
  leave('Another one');
  // `accept` deletes only the very object that its own form left in the map. The entry is now that
  // of the later form, so it stays.
  first.accept();
  expect(open().form.content).toBe('Another one');
});

/**
 * Read during render and not a React state, so a change shows only after `rerender`.
 */
const isOpen = { now: true };
function LoopDialog() {
  const { values, change } = useFormDraft('loop', { prompt: '' });
  return <input value={values.prompt} onChange={({ target }) => change({ prompt: target.value })} />;
}
const Page = asScreen(() => isOpen.now && <LoopDialog />);

it('is kept when the user leaves the page with the dialog open, and discarded when they close the dialog', () => {
  const prompt = () => screen.getByRole<HTMLInputElement>('textbox');
  const page = render(<Page />);
  fireEvent.change(prompt(), { target: { value: 'Every night' } });
  page.unmount();

  const again = render(<Page />);
  expect(prompt().value).toBe('Every night');
  isOpen.now = false;
  // Only the dialog unmounts here, while the screen around it stays and `isLeft` is false: the
  // user has closed it.
  again.rerender(<Page />);
  isOpen.now = true;
  again.rerender(<Page />);
  expect(prompt().value).toBe('');
});

it('is discarded with the page when the user has closed a dialog that stays mounted', () => {
  const begin = { token: '' };
  const Dialog = asScreen(({ open }: { open: boolean }) => {
    const { values, change } = useFormDraft('credential', begin, open);
    return <input value={values.token} onChange={({ target }) => change({ token: target.value })} />;
  });
  const tokenAfterLeaving = (open: boolean) => {
    const page = render(<Dialog open />);
    const field = () => screen.getByRole<HTMLInputElement>('textbox');
    fireEvent.change(field(), { target: { value: 'secret' } });
    // With `open` false the hook stays mounted and keeps its values; the flag matters only once
    // the page goes.
    page.rerender(<Dialog open={open} />);
    expect(field().value).toBe('secret');
    page.unmount();
    const again = render(<Dialog open />);
    const { value } = field();
    again.unmount();
    return value;
  };
  expect(tokenAfterLeaving(false)).toBe('');
  expect(tokenAfterLeaving(true)).toBe('secret');
});
