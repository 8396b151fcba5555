// @vitest-environment jsdom
import { TicketService } from '@corvantile/schema/ticket';
import { act, renderHook } from '@testing-library/react';
import { expect, it } from 'vitest';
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
