// @vitest-environment jsdom
import { TicketService } from '@corvantile/schema/ticket';
import { act, renderHook } from '@testing-library/react';
import { toast } from 'sonner';
import { expect, it, vi } from 'vitest';
import { openScriptedWindow } from '@/lib/session/testing/scripted-host.ts';
import { useNewTicket } from './use-new-ticket.ts';

it('keeps a half-written ticket for whoever looks something up elsewhere, until it is created', async () => {
  const host = await openScriptedWindow();
  host.answer(TicketService.method.createTicket, ({ title }) => ({ id: 1n, slug: 'A-1', title }));
  const open = () => renderHook(() => useNewTicket({ isOpen: true, onDone() {} }));
  const first = open();
  act(() => first.result.current.change({ title: 'Door squeaks' }));
  first.unmount();

  const second = open();
  expect(second.result.current.form.title).toBe('Door squeaks');
  act(() => second.result.current.change({ repositoryId: 3 }));
  await act(() => second.result.current.submit());
  second.unmount();
  expect(open().result.current.form).toMatchObject({ title: '', repositoryId: undefined });
});

it('takes nobody to a ticket, and tells of a refusal, once the form is no longer there', async () => {
  const host = await openScriptedWindow();
  const told = vi.spyOn(toast, 'error');
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const onCreated = vi.fn();
  for (const title of ['Door squeaks', 'Refused']) {
    const answer = Promise.withResolvers<void>();
    host.answer(TicketService.method.createTicket, async () => {
      await answer.promise;
      if (title === 'Refused') throw new Error('Busy');
      return { id: 1n, slug: 'A-1', title };
    });
    const { result, unmount } = renderHook(() => useNewTicket({ isOpen: true, onCreated, onDone() {} }));
    act(() => result.current.change({ title, repositoryId: 3 }));
    const sending = result.current.submit();
    unmount();
    answer.resolve();
    await sending;
  }
  expect(onCreated).not.toHaveBeenCalled();
  expect(told).toHaveBeenCalledTimes(1);
});
