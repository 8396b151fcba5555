// @vitest-environment jsdom
import { serviceErrorToError } from '@corvantile/state/service-error/service-error.ts';
import { act, cleanup, renderHook } from '@testing-library/react';
import { afterEach, expect, it, vi } from 'vitest';
import { openScriptedWindow } from '@/lib/session/testing/scripted-host.ts';
import { useDialogForm } from './use-dialog-form.ts';

afterEach(cleanup);

const options = { name: 'test', initial: { title: '' }, failedText: 'Failed', logLabel: 'Failed:' };

it('sends the same draft again only if the service may have accepted it unheard', async () => {
  await openScriptedWindow();
  // `useDialogSave` logs each failure, and this test causes several on purpose.
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const { result } = renderHook(() => useDialogForm({ ...options, onClose() {} }));
  const sent: string[] = [];
  const save = (answer: () => Promise<unknown>) =>
    act(() =>
      result.current.save((draftId) => {
        sent.push(draftId);
        return answer();
      }),
    );
  // A lost reply leaves open whether the service has acted, whereas status 400 is a definite
  // answer.
  const lose = () => Promise.reject(serviceErrorToError({ kind: 'network', message: 'lost' }));
  const refuse = () => Promise.reject(serviceErrorToError({ kind: 'http', status: 400, message: 'no' }));
  for (const answer of [lose, lose, refuse, async () => 'done', lose]) await save(answer);
  act(() => result.current.leave());
  await save(lose);
  // Each id becomes the index of its first use, so equal numbers mean equal ids. Calls 0 to 2
  // share one, as the first two replies were lost. Call 3 follows a refusal, 4 a success and 5 a
  // `leave()`, and each has a new id, although the reply to 4 was lost too.
  expect(sent.map((id) => sent.indexOf(id))).toEqual([0, 0, 0, 3, 4, 5]);
});

it('keeps a refused form, begins anew after a success, and leaves alone what was begun since', async () => {
  await openScriptedWindow();
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const onClose = vi.fn();
  const { result } = renderHook(() => useDialogForm({ ...options, onClose }));
  const write = (title: string) => act(() => result.current.change({ title }));
  // Doesn't wait for the save itself, so that a request can stay pending while the test goes on.
  const save = (answer: Promise<unknown>) => act(async () => void result.current.save(() => answer));

  write('First');
  await save(Promise.reject(new Error('Busy')));
  expect(result.current).toMatchObject({ values: { title: 'First' }, failure: 'Failed', saving: false });

  const slow = Promise.withResolvers<void>();
  await save(slow.promise);
  // The dialog is left and written in again while the first request is pending. Its late success
  // must neither clear the new text nor close the dialog.
  act(() => result.current.leave());
  write('Second');
  await act(async () => slow.resolve());
  expect(result.current.values.title).toBe('Second');
  expect(onClose).not.toHaveBeenCalled();

  // Nobody has left since this save began, so its success empties the form and closes the dialog.
  await save(Promise.resolve());
  expect(result.current.values.title).toBe('');
  expect(onClose).toHaveBeenCalledOnce();
});
