// @vitest-environment jsdom
import { act, cleanup, renderHook } from '@testing-library/react';
import { afterEach, expect, it, vi } from 'vitest';
import { openScriptedWindow } from '@/lib/session/testing/scripted-host.ts';
import { useDialogForm } from './use-dialog-form.ts';

afterEach(cleanup);

it('keeps a refused form, begins anew after a success, and leaves alone what was begun since', async () => {
  await openScriptedWindow();
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const onClose = vi.fn();
  const { result } = renderHook(() =>
    useDialogForm({
      name: 'test',
      initial: { title: '' },
      failedText: 'Failed',
      logLabel: 'Failed:',
      onClose,
    }),
  );
  const write = (title: string) => act(() => result.current.change({ title }));
  const save = (answer: Promise<unknown>) => act(async () => void result.current.save(() => answer));

  write('First');
  await save(Promise.reject(new Error('Busy')));
  expect(result.current).toMatchObject({ values: { title: 'First' }, failure: 'Failed', saving: false });

  const slow = Promise.withResolvers<void>();
  await save(slow.promise);
  act(() => result.current.leave());
  write('Second');
  await act(async () => slow.resolve());
  expect(result.current.values.title).toBe('Second');
  expect(onClose).not.toHaveBeenCalled();

  await save(Promise.resolve());
  expect(result.current.values.title).toBe('');
  expect(onClose).toHaveBeenCalledOnce();
});
