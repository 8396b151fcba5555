// @vitest-environment jsdom
import { getAuthManager } from '@corvantile/desktop-adapter/service-registry.ts';
import { act, cleanup, render, screen, waitFor } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { toast } from 'sonner';
import { afterEach, expect, it, vi } from 'vitest';
import { draftKeyOf, storeDraft } from '@/lib/drafts/draft-storage.ts';
import { useAuthStore } from '@/lib/session/auth-store.ts';
import { openScriptedWindow } from '@/lib/session/testing/scripted-host.ts';
import { InlineEditableText } from './InlineEditableText.tsx';

// Drives the field with real key presses and checks what reaches `onSave`. A rerender with another
// `value` plays the change of another user, an unmount plays the closing page. The `value` stays
// what the test passes, even after a save, so a closed field shows the old text again. All tests
// share the draft id `title`, which is why storage is cleared between them.
afterEach(() => {
  cleanup();
  localStorage.clear();
});

it('keeps what another user has changed, unless this user has replaced the same words', async () => {
  const user = userEvent.setup();
  const onSave = vi.fn(async () => {});
  const shown = (value: string) => (
    <InlineEditableText draftId="title" label="Title" value={value} onSave={onSave} />
  );
  const { rerender } = render(shown('Pier'));
  await user.click(screen.getByRole('button', { name: 'Pier' }));
  rerender(shown('Harbour'));
  // Focus may stop at the field's own buttons, which doesn't count as leaving, so the click on the
  // body follows. The text still equals its base `Pier`, so the merge gives `Harbour`, and nothing
  // is left to save.
  await user.tab();
  await user.click(document.body);
  expect(onSave).not.toHaveBeenCalled();

  await user.click(screen.getByRole('button', { name: 'Harbour' }));
  rerender(shown('Quay'));
  // Opening selects the whole text, so typing replaces it. Base `Harbour`, typed `Pier` and
  // current `Quay` clash on the same word, and the typed one wins.
  await user.keyboard('Pier{Enter}');
  expect(onSave).toHaveBeenCalledExactlyOnceWith('Pier');

  await user.click(await screen.findByRole('button', { name: 'Quay' }));
  rerender(shown('Quay of Lanholm'));
  // `{Home}` drops the selection, so the words go in front of `Quay` and both changes fit
  // together.
  await user.keyboard('{Home}Repair the {Enter}');
  expect(onSave).toHaveBeenLastCalledWith('Repair the Quay of Lanholm');
});

it('saves an open field when its page closes, unless the edit was cancelled', async () => {
  const user = userEvent.setup();
  const onSave = vi.fn(async () => {});
  const open = () =>
    render(<InlineEditableText draftId="title" label="Title" value="Pier" onSave={onSave} />);
  const { unmount } = open();
  await user.click(screen.getByRole('button', { name: 'Pier' }));
  await user.keyboard('Harbour');
  unmount();
  expect(onSave).toHaveBeenCalledExactlyOnceWith('Harbour');

  const { unmount: leave } = open();
  await user.click(screen.getByRole('button', { name: 'Pier' }));
  await user.keyboard('Quay{Escape}');
  leave();
  expect(onSave).toHaveBeenCalledOnce();
});

it('shows a title that could not be saved to its author again, and to no other user', async () => {
  const told = vi.spyOn(toast, 'error');
  vi.spyOn(console, 'error').mockImplementation(() => {});
  await openScriptedWindow();
  const user = userEvent.setup();
  // Stays pending, so that the user can change while the save is under way.
  const refusal = Promise.withResolvers<void>();
  const open = (value: string) =>
    render(<InlineEditableText draftId="title" label="Title" value={value} onSave={() => refusal.promise} />);
  const signInAs = (id: number) =>
    act(() => {
      getAuthManager().cache.setUser({ id, email: '', username: `${id}` });
      useAuthStore.setState(({ _tick }) => ({ _tick: _tick + 1 }));
    });
  const { unmount } = open('Pier');
  await user.click(screen.getByRole('button', { name: 'Pier' }));
  await user.keyboard('Harbour{Enter}');
  signInAs(8);
  expect(screen.queryByDisplayValue('Harbour')).toBeNull();
  await act(async () => refusal.reject(new Error('offline')));
  unmount();
  expect(told).not.toHaveBeenCalled();

  signInAs(7);
  const { unmount: leave } = open('Pier');
  screen.getByDisplayValue('Harbour');
  // A restored draft opens the field without taking the focus, because nobody has clicked it in
  // this mount.
  expect(document.activeElement).toBe(document.body);
  leave();
  // It was saved after all: only the reply was lost.
  open('Harbour');
  screen.getByRole('button', { name: 'Harbour' });
});

it('saves a title that a closed window could not, unless another user has changed it since', async () => {
  const onSave = vi.fn(async () => {});
  const open = (value: string, window?: string) => {
    cleanup();
    storeDraft(draftKeyOf('inline-edits', 'title'), { text: 'Harbour', base: 'Pier', window });
    render(<InlineEditableText draftId="title" label="Title" value={value} onSave={onSave} />);
  };
  open('Quay', 'closed');
  // Lets the asynchronous check for abandoned drafts run; otherwise the next expectations would
  // pass too early.
  await act(async () => {});
  screen.getByDisplayValue('Harbour');
  expect(onSave).not.toHaveBeenCalled();
  open('Pier', 'closed');
  await waitFor(() => expect(onSave).toHaveBeenCalledExactlyOnceWith('Harbour'));
  await screen.findByRole('button', { name: 'Pier' });
});
