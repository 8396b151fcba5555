// @vitest-environment jsdom
import { TicketService } from '@corvantile/schema/ticket';
import { act, renderHook } from '@testing-library/react';
import { toast } from 'sonner';
import { expect, it, vi } from 'vitest';
import { draftKeyOf, storeDraft } from '@/lib/drafts/draft-storage.ts';
import { openScriptedWindow } from '@/lib/session/testing/scripted-host.ts';
import { useNewTicket } from './use-new-ticket.ts';

// Runs the hook without the dialog, against a scripted host that answers or refuses the ticket
// service. Mounting it again stands for reopening the dialog or the window, since the form lives
// in the draft storage and not in the component. The cases follow a draft from its first change to
// the confirmed ticket, including late replies, failures and a second window.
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
  // The confirmed draft is removed, so the third mount starts from the empty form.
  expect(open().result.current.form).toMatchObject({ title: '', repositoryId: undefined });
});

it('opens with the readable fields of a damaged draft', async () => {
  await openScriptedWindow();
  // The title has the wrong type and falls back to '', while the content is kept. The key must
  // carry the same parent slug as the hook below.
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
    // Not awaited yet: the request has to be pending when the hook is unmounted.
    const sending = result.current.submit();
    // The isOpen option stays true here, so only the turn of the save can tell that the dialog is
    // gone.
    unmount();
    answer.resolve();
    await sending;
  }
  expect(onCreated).not.toHaveBeenCalled();
  // Only the refused ticket is reported; the created one ends without a toast.
  expect(told).toHaveBeenCalledTimes(1);
});

it('leaves the dialog to the next ticket when the user has opened it again before the reply', async () => {
  const host = await openScriptedWindow();
  const answer = Promise.withResolvers<object>();
  host.answer(TicketService.method.createTicket, () => answer.promise);
  const onDone = vi.fn();
  const { result, rerender } = renderHook((isOpen) => useNewTicket({ isOpen, onDone }), {
    initialProps: true,
  });
  act(() => result.current.change({ title: 'Door squeaks', repositoryId: 3 }));
  const sending = result.current.submit();
  // One render with false is enough for the hook to remember the closing. Opening again doesn't
  // reset that, only the next submit does.
  rerender(false);
  rerender(true);
  // Gives the draft a newer revision than the one sent, so the reply keeps it as the next ticket,
  // under a new id.
  act(() => result.current.change({ title: 'Coffee machine leaks' }));
  answer.resolve({ id: 1n, slug: 'A-1' });
  await act(() => sending);
  expect(onDone).not.toHaveBeenCalled();
  expect(result.current.form.title).toBe('Coffee machine leaks');
});

it('sends the same draft until the service has the ticket, also after the window was closed', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const { createTicket } = TicketService.method;
  const host = await openScriptedWindow();
  // One visit to the dialog: mount, change, send, leave.
  const write = async (fields: object) => {
    const { result, unmount } = renderHook(() => useNewTicket({ isOpen: true, onDone() {} }));
    act(() => result.current.change(fields));
    await act(() => result.current.submit());
    unmount();
  };
  host.refuse(createTicket, { kind: 'network', message: 'broken line' });
  await write({ title: 'Door squeaks', repositoryId: 3 });
  host.answer(createTicket, { id: 5n, slug: 'A-5' });
  // Changes no field, but sends the stored draft again with the id it got at the first attempt.
  await write({});
  // The same text as before, yet a new ticket: the success above removed the draft, so this change
  // draws a new id.
  await write({ title: 'Door squeaks', repositoryId: 3 });
  const [first, again, next] = host.draftIds;
  expect(first).toEqual(expect.any(String));
  expect([again === first, next === first]).toEqual([true, false]);
});

it('creates one ticket when it is sent from two windows that show the same form', async () => {
  let last: Promise<unknown> = Promise.resolve();
  // Runs the work of all callers one after another, whatever the lock's name.
  const request = (_name: string, work: () => Promise<unknown>) => {
    last = last.then(work);
    return last;
  };
  // The new object inherits from the real navigator, so everything but the locks stays as it was.
  vi.stubGlobal('navigator', Object.assign(Object.create(window.navigator), { locks: { request } }));
  const { createTicket } = TicketService.method;
  const host = await openScriptedWindow();
  host.answer(createTicket, ({ title }) => ({ id: 1n, slug: 'A-1', title }));
  const onDone = vi.fn();
  const windows = [1, 2].map(() => renderHook(() => useNewTicket({ isOpen: true, onDone })).result);
  act(() => windows[0]!.current.change({ title: 'Door squeaks', repositoryId: 3 }));
  // Both submits start from the same form. The second gets its turn when the first has removed the
  // draft, finds none and sends nothing.
  await act(async () => void (await Promise.all(windows.map(({ current }) => current.submit()))));
  expect(host.requests(createTicket)).toHaveLength(1);
  // The window that sent nothing is done as well, so both dialogs close.
  expect(onDone).toHaveBeenCalledTimes(2);
  vi.unstubAllGlobals();
});
