// @vitest-environment jsdom
import { OrgService } from '@corvantile/schema/org';
import { TicketService } from '@corvantile/schema/ticket';
import { TicketRelationsService } from '@corvantile/schema/ticket_relations';
import { act, cleanup, render, screen, waitFor } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { afterEach, expect, test, vi } from 'vitest';
import { draftKeyOf } from '@/lib/drafts/draft-storage.ts';
import { reconnectRegistry } from '@/lib/realtime/reconnect-registry.ts';
import { readCurrentUser } from '@/lib/session/auth-store.ts';
import { openScriptedWindow } from '@/lib/session/testing/scripted-host.ts';
import type { TicketCommentRecord } from '@/lib/tickets/ticket-relations-client.ts';
import { type CommentActions, useTicketExtraData } from '../detail/use-ticket-extra-data.ts';
import { CommentsList } from './CommentsList.tsx';

afterEach(cleanup);

const open = (ticketSlug: string, comments: TicketCommentRecord[], actions: object) =>
  render(<CommentsList ticketSlug={ticketSlug} comments={comments} actions={actions as CommentActions} />);

function LoadedComments() {
  const { comments, missing, ...actions } = useTicketExtraData('A-7', true);
  return (
    <>
      <output>{missing.comments ?? comments.length}</output>
      <CommentsList ticketSlug="A-7" comments={comments} actions={actions} />
    </>
  );
}

test('a comment on its way is no draft any more, and a refused one comes back before what was typed since', async () => {
  const host = await openScriptedWindow();
  host.answer(OrgService.method.listMembers, { items: [], total: 0n });
  const user = userEvent.setup();
  const refusals: (() => void)[] = [];
  const addComment = vi.fn(
    () => new Promise<void>((_, reject) => refusals.push(() => reject(new Error('busy')))),
  );
  const { unmount } = open('A-1', [], { addComment });
  await user.type(screen.getByRole('textbox'), 'first{Enter}next');
  expect(addComment).toHaveBeenCalledWith('first', undefined, []);
  // Also when the ticket was left meanwhile.
  unmount();
  refusals[0]?.();
  open('A-1', [], { addComment });
  await waitFor(() => expect(screen.getByRole<HTMLTextAreaElement>('textbox').value).toBe('first\nnext'));
});

test('a window that closes on its comments brings them back, but not those that the ticket has', async () => {
  const host = await openScriptedWindow();
  host.answer(OrgService.method.listMembers, { items: [], total: 0n });
  const user = userEvent.setup();
  const own = (id: number, content: string) =>
    ({ id, user_id: readCurrentUser()?.id, content }) as TicketCommentRecord;
  const actions = { addComment: () => new Promise<void>(() => {}) };
  const text = () => screen.getAllByRole<HTMLTextAreaElement>('textbox')[0]?.value;
  const { unmount } = open('A-6', [own(1, 'Done')], actions);
  await user.type(screen.getByRole('textbox'), 'Done{Enter}Next{Enter}And');
  act(() => void window.dispatchEvent(new Event('pagehide')));
  unmount();
  const { unmount: leave } = open('A-6', [own(1, 'Done')], actions);
  expect(text()).toBe('Done\nNext\nAnd');
  leave();
  open('A-6', [own(1, 'Done'), own(2, 'Done')], actions);
  expect(text()).toBe('Next\nAnd');
});

test('a refused comment that says the same as the accepted one before it comes back, and stays', async () => {
  const host = await openScriptedWindow();
  host.answer(OrgService.method.listMembers, { items: [], total: 0n });
  host.answer(TicketService.method.getSubTickets, {});
  const { listRelations, listCommits, listComments, createComment } = TicketRelationsService.method;
  host.answer(listRelations, {});
  host.answer(listCommits, {});
  host.answer(listComments, {});
  render(<LoadedComments />);
  const listed = (what: string) => waitFor(() => expect(screen.getByRole('status').textContent).toBe(what));
  await listed('0');
  const user = userEvent.setup();
  const box = () => screen.getAllByRole<HTMLTextAreaElement>('textbox')[0]!;
  const own = (id: bigint) => ({ id, userId: BigInt(readCurrentUser()!.id), content: 'Done' });
  // The line breaks right after the first: neither the list nor the second comment comes through.
  const busy = { kind: 'http', status: 503, message: 'busy' } as const;
  host.refuse(listComments, busy);
  host.answer(createComment, () => {
    host.refuse(createComment, busy);
    return own(5n);
  });
  await user.type(box(), 'Done{Enter}Done{Enter}');
  await waitFor(() => expect(box().value).toBe('Done\n'));
  host.answer(listComments, { items: [own(5n)] });
  reconnectRegistry.execute();
  await listed('1');
  expect(box().value).toBe('Done\n');
  host.answer(listComments, { items: [own(5n), own(6n)] });
  reconnectRegistry.execute();
  await listed('2');
  expect(box().value).toBe('');
});

test('a begun answer is still one when its writer comes back to the ticket', async () => {
  const host = await openScriptedWindow();
  host.answer(OrgService.method.listMembers, { items: [], total: 0n });
  const user = userEvent.setup();
  const addComment = vi.fn(async () => {});
  const question = { id: 4, user_id: 2, content: 'Which runner?' } as TicketCommentRecord;
  const { unmount } = open('A-2', [question], { addComment });
  await user.click(screen.getByRole('button', { name: 'tickets.detail.reply' }));
  await user.keyboard('the first');
  unmount();
  open('A-2', [question], { addComment });
  await user.type(screen.getByRole('textbox'), '{Enter}');
  expect(addComment).toHaveBeenCalledWith('the first', 4, []);
});

test('an answer to a comment that was deleted meanwhile can be sent as a comment of its own', async () => {
  const host = await openScriptedWindow();
  host.answer(OrgService.method.listMembers, { items: [], total: 0n });
  const user = userEvent.setup();
  const gone = new Error(JSON.stringify({ kind: 'http', status: 404, message: 'Gone' }));
  const addComment = vi.fn().mockRejectedValueOnce(gone);
  open('A-5', [{ id: 4, user_id: 2, content: 'Which runner?' } as TicketCommentRecord], { addComment });
  await user.click(screen.getByRole('button', { name: 'tickets.detail.reply' }));
  await user.keyboard('the first{Enter}');
  await waitFor(() => expect(screen.getByRole<HTMLTextAreaElement>('textbox').value).toBe('the first\n'));
  await user.type(screen.getByRole('textbox'), '{Enter}');
  expect(addComment.mock.calls).toEqual([
    ['the first', 4, []],
    ['the first', undefined, []],
  ]);
});

test('a begun correction is kept until it is saved or given up, and nobody is sent back into it', async () => {
  const host = await openScriptedWindow();
  host.answer(OrgService.method.listMembers, { items: [], total: 0n });
  const user = userEvent.setup();
  const updateComment = vi.fn(async () => {});
  const own = { id: 7, user_id: readCurrentUser()?.id, content: 'At noon' } as TicketCommentRecord;
  const { unmount } = open('A-3', [own], { updateComment });
  const edit = () => user.click(screen.getByRole('button', { name: 'tickets.detail.edit' }));
  const boxes = () => screen.getAllByRole<HTMLTextAreaElement>('textbox').map(({ value }) => value);
  await edit();
  await user.keyboard(', or later');
  unmount();
  const { unmount: leave } = open('A-3', [own], { updateComment });
  expect(boxes()).toEqual(['', 'At noon, or later']);
  expect(document.activeElement).toBe(document.body);
  await user.type(screen.getByDisplayValue('At noon, or later'), '{Enter}');
  expect(updateComment).toHaveBeenCalledWith(7, 'At noon, or later', []);
  await waitFor(() => expect(boxes()).toEqual(['']));

  // Nothing was changed: there is nothing to come back to.
  await edit();
  leave();
  open('A-3', [own], { updateComment });
  expect(boxes()).toEqual(['']);
});

test('a correction that is begun in another window shows, and leaves the focus where it is', async () => {
  const host = await openScriptedWindow();
  host.answer(OrgService.method.listMembers, { items: [], total: 0n });
  open('A-4', [{ id: 8, user_id: readCurrentUser()?.id, content: 'At six' } as TicketCommentRecord], {});
  const box = screen.getByRole('textbox');
  box.focus();
  const key = draftKeyOf('ticket-comments', 'edit/8');
  window.localStorage.setItem(key, JSON.stringify('At seven'));
  act(() => void window.dispatchEvent(new StorageEvent('storage', { key })));
  expect(screen.getByDisplayValue('At seven')).toBeTruthy();
  expect(document.activeElement).toBe(box);
});
