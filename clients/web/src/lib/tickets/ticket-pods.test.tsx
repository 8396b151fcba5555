// @vitest-environment jsdom
import { act, renderHook } from '@testing-library/react';
import { expect, it, vi } from 'vitest';
import { openScriptedWindow } from '@/lib/session/testing/scripted-host.ts';
import { useTicketPods } from './ticket-pods.ts';

it('tells a ticket without pods from one whose pods are unknown', async () => {
  // Keeps the expected warnings out of the output, and counts them for the wait below.
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const host = await openScriptedWindow();
  const answer = (reply: () => string) => host.handle('ticketGetTicketPods', reply);
  const refuse = () => {
    throw new Error('busy');
  };
  answer(refuse);
  const { result } = renderHook(() => useTicketPods('TASK-1'));
  const missing = () => result.current.missing;
  expect(missing()).toBe('loading');
  await vi.waitFor(() => expect(missing()).toBe('failed'));

  answer(() => '{"pods":[]}');
  act(result.current.retry);
  // `retry` forgets a failed outcome at once, so the state is 'loading' before the reply arrives.
  expect(missing()).toBe('loading');
  await vi.waitFor(() => expect(missing()).toBeUndefined());

  answer(refuse);
  act(result.current.retry);
  // The second warning is the only sign that this request has failed too. The hook keeps the
  // earlier success, so the empty list still counts as loaded.
  await vi.waitFor(() => expect(console.warn).toHaveBeenCalledTimes(2));
  expect(missing()).toBeUndefined();
});
