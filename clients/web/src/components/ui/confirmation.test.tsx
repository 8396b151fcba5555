// @vitest-environment jsdom
import { act, cleanup, render, screen, waitFor } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { useState } from 'react';
import { afterEach, expect, test, vi } from 'vitest';
import { ConfirmDialog } from './ConfirmDialog.tsx';
import { useConfirmDialog } from './use-confirm-dialog.ts';

// Follows a confirmation from the question to the place where the focus ends. `Screen` awaits the
// promise of `confirm()` and writes the answer into an `<output>`, which the tests read by its
// role `status`. With a `work` promise it also disables its button until that promise settles. The
// last test does without the hook and hands `ConfirmDialog` an action that it rejects by hand.
afterEach(cleanup);

function Screen({ work }: { work?: Promise<void> }) {
  const { dialogProps, confirm } = useConfirmDialog({ title: 'Delete?', confirmText: 'Delete' });
  const [answer, setAnswer] = useState('not asked');
  const [isBusy, setBusy] = useState(false);
  const ask = async () => {
    const confirmed = await confirm();
    setAnswer(String(confirmed));
    if (!work) return;
    setBusy(true);
    await work;
    setBusy(false);
  };
  return (
    <>
      <button type="button" disabled={isBusy} onClick={ask}>
        Ask
      </button>
      <output>{answer}</output>
      <ConfirmDialog {...dialogProps} />
    </>
  );
}

// Each case brings a function instead of an element, because the dialog's buttons can be looked up
// only after "Ask" has opened it.
test.each([
  ['the confirm button', true, () => userEvent.click(screen.getByRole('button', { name: 'Delete' }))],
  ['the cancel button', false, () => userEvent.click(screen.getByRole('button', { name: 'Cancel' }))],
  ['Escape', false, () => userEvent.keyboard('{Escape}')],
])('%s answers %s, closes, and gives the focus back', async (_way, confirmed, respond) => {
  render(<Screen />);
  await userEvent.click(screen.getByText('Ask'));
  await respond();
  expect(screen.getByRole('status').textContent).toBe(String(confirmed));
  expect(screen.queryByRole('dialog')).toBeNull();
  await waitFor(() => expect(document.activeElement).toBe(screen.getByText('Ask')));
});

test('the button that opened the dialog gets the focus back when the confirmed action has ended', async () => {
  const work = Promise.withResolvers<void>();
  render(<Screen work={work.promise} />);
  await userEvent.click(screen.getByText('Ask'));
  await userEvent.click(screen.getByRole('button', { name: 'Delete' }));
  // While `work` is pending, "Ask" is disabled and can't take the focus. Waiting for the body here
  // proves that the focus was really away before the promise resolves; otherwise the last check
  // would show nothing.
  await waitFor(() => expect(document.activeElement).toBe(document.body));
  await act(async () => work.resolve());
  await waitFor(() => expect(document.activeElement).toBe(screen.getByText('Ask')));
});

test('a failing action leaves the dialog open, and nothing closes it while the action runs', async () => {
  // Keeps the expected error out of the test output and records it for the last check.
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  const action = Promise.withResolvers<void>();
  const onOpenChange = vi.fn();
  render(<ConfirmDialog open title="Stop?" onConfirm={() => action.promise} onOpenChange={onOpenChange} />);
  await userEvent.click(screen.getByRole('button', { name: 'Confirm' }));
  // Escape comes while the promise is still pending, so `onOpenChange` must stay uncalled.
  await userEvent.keyboard('{Escape}');
  expect(screen.getByRole('button', { name: 'Loading...' })).toHaveProperty('disabled', true);

  const failure = new Error('refused');
  await act(async () => action.reject(failure));
  expect(onOpenChange).not.toHaveBeenCalled();
  expect(screen.getByRole('button', { name: 'Confirm' })).toHaveProperty('disabled', false);
  expect(log).toHaveBeenCalledWith('ConfirmDialog onConfirm error:', failure);
});
