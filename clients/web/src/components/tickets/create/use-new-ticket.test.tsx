// @vitest-environment jsdom
import { TicketService } from '@corvantile/schema/ticket';
import { act, renderHook, waitFor } from '@testing-library/react';
import { toast } from 'sonner';
import { expect, it, vi } from 'vitest';
import { draftKeyOf, storeDraft } from '@/lib/drafts/draft-storage.ts';
import { openScriptedWindow } from '@/lib/session/testing/scripted-host.ts';
import { useNewTicket } from './use-new-ticket.ts';

it('keeps the form when the user leaves the dialog, until the ticket is created', async () => {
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

it('opens with the readable fields of a damaged draft', async () => {
  await openScriptedWindow();
  storeDraft(draftKeyOf('new-tickets', 'A-1'), { title: {}, content: 'Since Monday' });
  const { result } = renderHook(() => useNewTicket({ isOpen: true, parentTicketSlug: 'A-1', onDone() {} }));
  expect(result.current.form).toMatchObject({ title: '', assigneeIds: [], content: 'Since Monday' });
});

it('does not open the ticket after the dialog was closed, and reports a failure by a toast', async () => {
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

it('takes the ticket whose first reply was lost, with a text that was changed since; another title makes another ticket', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const { createTicket, listTickets, updateTicket } = TicketService.method;
  const host = await openScriptedWindow();
  const createdAt = new Date().toISOString();
  const created = { id: 5n, slug: 'A-5', title: 'Door squeaks', createdAt };
  host.answer(listTickets, ({ query }) => ({ items: query === created.title ? [created] : [] }));
  host.answer(updateTicket, ({ ticketSlug }) => ({ ...created, slug: ticketSlug }));
  host.refuse(createTicket, { kind: 'network', message: 'broken line' });
  const onCreated = vi.fn();
  const open = () => renderHook(() => useNewTicket({ isOpen: true, onCreated, onDone() {} }));

  const { result, unmount } = open();
  act(() => result.current.change({ title: 'Door squeaks', repositoryId: 3 }));
  await act(() => result.current.submit());
  act(() => result.current.change({ content: 'Since Monday' }));
  await act(() => result.current.submit());
  const creations = () => host.called.filter((name) => name === createTicket.name).length;
  expect(creations()).toBe(1);
  expect(onCreated).toHaveBeenCalledExactlyOnceWith(5, 'A-5');
  expect(host.requests(updateTicket)).toMatchObject([{ ticketSlug: 'A-5', content: 'Since Monday' }]);

  for (const title of ['Door squeaks', 'Coffee machine leaks']) {
    act(() => result.current.change({ title, repositoryId: 3 }));
    await act(() => result.current.submit());
  }
  expect(creations()).toBe(3);
  expect(host.requests(updateTicket)).toHaveLength(1);
  act(() => result.current.clear());

  // The window closes before the reply: the form is empty again.
  act(() => result.current.change({ title: 'Door squeaks', repositoryId: 3 }));
  await act(() => result.current.submit());
  unmount();
  await waitFor(() => expect(open().result.current.form.title).toBe(''));
});

it('creates one ticket when it is sent from two windows that show the same form', async () => {
  let last: Promise<unknown> = Promise.resolve();
  const request = (_name: string, work: () => Promise<unknown>) => {
    last = last.then(work);
    return last;
  };
  vi.stubGlobal('navigator', Object.assign(Object.create(window.navigator), { locks: { request } }));
  const { createTicket } = TicketService.method;
  const host = await openScriptedWindow();
  host.answer(createTicket, ({ title }) => ({ id: 1n, slug: 'A-1', title }));
  const onDone = vi.fn();
  const windows = [1, 2].map(() => renderHook(() => useNewTicket({ isOpen: true, onDone })).result);
  act(() => windows[0]!.current.change({ title: 'Door squeaks', repositoryId: 3 }));
  await act(async () => void (await Promise.all(windows.map(({ current }) => current.submit()))));
  expect(host.requests(createTicket)).toHaveLength(1);
  expect(onDone).toHaveBeenCalledTimes(2);
  vi.unstubAllGlobals();
});
