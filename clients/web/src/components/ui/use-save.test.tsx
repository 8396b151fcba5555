// @vitest-environment jsdom
import { act, renderHook } from '@testing-library/react';
import { expect, it, vi } from 'vitest';
import { openScriptedWindow } from '@/lib/session/testing/scripted-host.ts';
import { useSave } from './use-save.ts';

// One mounted hook goes through a submit, a repeated submit, a close and a new submit. The test
// settles both promises by hand, so that the first request can fail while the second is still
// running.
it('sends once while a request is running, and keeps a late failure out of the form that is open again', async () => {
  await openScriptedWindow();
  const { result } = renderHook(() => useSave());
  const first = Promise.withResolvers<void>();
  const work = vi.fn(() => first.promise);
  const submit = () => act(async () => void result.current.save(work, () => 'Refused'));

  await submit();
  await submit();
  expect(work).toHaveBeenCalledOnce();

  // Leaving clears `saving`, so the next submit goes through although the first promise is still
  // pending.
  act(() => result.current.leave());
  const second = Promise.withResolvers<void>();
  work.mockReturnValue(second.promise);
  await submit();
  await act(async () => first.reject(new Error('Late')));
  expect(result.current).toMatchObject({ saving: true, failure: undefined });

  await act(async () => second.reject(new Error('Busy')));
  expect(result.current).toMatchObject({ saving: false, failure: 'Refused' });
});
