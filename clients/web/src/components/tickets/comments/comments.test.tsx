// @vitest-environment jsdom
import { OrgService } from '@corvantile/schema/org';
import { TicketService } from '@corvantile/schema/ticket';
import { TicketRelationsService } from '@corvantile/schema/ticket_relations';
import { act, cleanup, render, screen, waitFor, within } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { afterEach, expect, test, vi } from 'vitest';
import { Announcer } from '@/components/ui/Announcer.tsx';
import { draftKeyOf } from '@/lib/drafts/draft-storage.ts';
import { reconnectRegistry } from '@/lib/realtime/reconnect-registry.ts';
import { readCurrentUser } from '@/lib/session/auth-store.ts';
import { openScriptedWindow } from '@/lib/session/testing/scripted-host.ts';
import type { TicketCommentRecord } from '@/lib/tickets/ticket-relations-client.ts';
import { type CommentActions, useTicketExtraData } from '../detail/use-ticket-extra-data.ts';
import { CommentsList } from './CommentsList.tsx';

// The tests render into one document, where a list left over would give `getByRole` a second
// textbox.
afterEach(cleanup);

/**
 * Tests pass just the actions they trigger; the cast covers the absent ones.
 */
const open = (ticketSlug: string, comments: TicketCommentRecord[], actions: object) =>
  render(<CommentsList ticketSlug={ticketSlug} comments={comments} actions={actions as CommentActions} />);

/**
 * Takes the comments and actions from the real hook, so the scripted host answers for the service.
 * The `output` has the role "status" and shows the number of comments, or what the hook reports as
 * missing, so a test can wait for a reload.
 */
function LoadedComments() {
  const { comments, missing, ...actions } = useTicketExtraData('A-7', true);
  return (
    <>
      <output>{missing.comments ?? comments.length}</output>
      <CommentsList ticketSlug="A-7" comments={comments} actions={actions} />
    </>
  );
}

test('a comment leaves the draft when it is sent, and is returned before what was typed since if that fails', async () => {
  const host = await openScriptedWindow();
  host.answer(OrgService.method.listMembers, { items: [], total: 0n });
  const user = userEvent.setup();
  // Keeps the reject functions, so that the test decides when sending fails.
  const refusals: (() => void)[] = [];
  const addComment = vi.fn(
    () => new Promise<void>((_, reject) => refusals.push(() => reject(new Error('busy')))),
  );
  const { unmount } = open('A-1', [], { addComment });
  // Enter sends "first" and "next" is typed while that is pending, which works because new text
  // ends the waiting state.
  await user.type(screen.getByRole('textbox'), 'first{Enter}next');
  expect(addComment).toHaveBeenCalledWith('first', undefined, [], expect.any(String));
  // Even if the user has left the ticket meanwhile.
  unmount();
  // The list is unmounted by now, so the text can come back only through the stored draft.
  refusals[0]?.();
  open('A-1', [], { addComment });
  await waitFor(() => expect(screen.getByRole<HTMLTextAreaElement>('textbox').value).toBe('first\nnext'));
});

test('a closing window returns unconfirmed comments to the draft, but not those that the ticket has', async () => {
  const host = await openScriptedWindow();
  host.answer(OrgService.method.listMembers, { items: [], total: 0n });
  const user = userEvent.setup();
  const own = (id: number, content: string) =>
    ({ id, user_id: readCurrentUser()?.id, content }) as TicketCommentRecord;
  // Never settles, so each comment sent stays unconfirmed.
  const actions = { addComment: () => new Promise<void>(() => {}) };
  // The field for a new comment is drawn above the list, so it is the first textbox.
  const text = () => screen.getAllByRole<HTMLTextAreaElement>('textbox')[0]?.value;
  const { unmount } = open('A-6', [own(1, 'Done')], actions);
  await user.type(screen.getByRole('textbox'), 'Done{Enter}Next{Enter}And');
  // Stands for the closing of the window; the promises above never return the texts by themselves.
  act(() => void window.dispatchEvent(new Event('pagehide')));
  unmount();
  const { unmount: leave } = open('A-6', [own(1, 'Done')], actions);
  // Comment 1 has the same text but was there before sending: the highest known id was 1, so only
  // a later one can be the comment that was sent.
  expect(text()).toBe('Done\nNext\nAnd');
  leave();
  open('A-6', [own(1, 'Done'), own(2, 'Done')], actions);
  // Comment 2 is newer than 1 and has the text "Done", so that text is dropped and the other two
  // stay.
  expect(text()).toBe('Next\nAnd');
});

test('a failed comment with the same text as the saved one before it stays in the draft', async () => {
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
  // The connection breaks after the first comment: the list and the second comment fail.
  const busy = { kind: 'http', status: 503, message: 'busy' } as const;
  // Refused from here on, so the first comment is saved while the list still shows none.
  host.refuse(listComments, busy);
  // The first call succeeds with id 5 and makes the later ones fail.
  host.answer(createComment, () => {
    host.refuse(createComment, busy);
    return own(5n);
  });
  await user.type(box(), 'Done{Enter}Done{Enter}');
  // The failed text is put before an empty field, hence the line break at its end.
  await waitFor(() => expect(box().value).toBe('Done\n'));
  host.answer(listComments, { items: [own(5n)] });
  reconnectRegistry.execute();
  await listed('1');
  // Comment 5 is the first one, which was saved. Its equal text must not be taken as proof that
  // the second arrived.
  expect(box().value).toBe('Done\n');
  host.answer(listComments, { items: [own(5n), own(6n)] });
  reconnectRegistry.execute();
  await listed('2');
  // Comment 6 is a second one with this text, so the failed comment did arrive and leaves the
  // draft.
  await waitFor(() => expect(box().value).toBe(''));
});

test('the draft of a reply is still a reply when its author comes back to the ticket', async () => {
  const host = await openScriptedWindow();
  host.answer(OrgService.method.listMembers, { items: [], total: 0n });
  const user = userEvent.setup();
  const addComment = vi.fn(async () => {});
  const question = { id: 4, user_id: 2, content: 'Which runner?' } as TicketCommentRecord;
  const { unmount } = open('A-2', [question], { addComment });
  // This also moves the focus to the field, so the keyboard input below needs no click.
  await user.click(screen.getByRole('button', { name: 'tickets.detail.reply' }));
  await user.keyboard('the first');
  // Leaving drops the reply target only if the text is blank, and here it isn't.
  unmount();
  open('A-2', [question], { addComment });
  await user.type(screen.getByRole('textbox'), '{Enter}');
  expect(addComment).toHaveBeenCalledWith('the first', 4, [], expect.any(String));
});

test('a reply to a comment that was deleted meanwhile can be sent as a comment of its own', async () => {
  const host = await openScriptedWindow();
  host.answer(OrgService.method.listMembers, { items: [], total: 0n });
  const user = userEvent.setup();
  // The message carries the error as JSON; its status 404 marks the comment as already gone.
  const gone = new Error(JSON.stringify({ kind: 'http', status: 404, message: 'Gone' }));
  // Only the first call is rejected.
  const addComment = vi.fn().mockRejectedValueOnce(gone);
  open('A-5', [{ id: 4, user_id: 2, content: 'Which runner?' } as TicketCommentRecord], { addComment });
  await user.click(screen.getByRole('button', { name: 'tickets.detail.reply' }));
  await user.keyboard('the first{Enter}');
  await waitFor(() => expect(screen.getByRole<HTMLTextAreaElement>('textbox').value).toBe('the first\n'));
  // The line break at the end is trimmed, so the second call has the same text as the first.
  await user.type(screen.getByRole('textbox'), '{Enter}');
  // The failure removed the reply target, so the second call names no parent comment.
  expect(addComment.mock.calls).toEqual([
    ['the first', 4, [], expect.any(String)],
    ['the first', undefined, [], expect.any(String)],
  ]);
});

test('an edit is kept until it is saved or cancelled, and ended after that', async () => {
  const host = await openScriptedWindow();
  host.answer(OrgService.method.listMembers, { items: [], total: 0n });
  const user = userEvent.setup();
  const updateComment = vi.fn(async () => {});
  const own = { id: 7, user_id: readCurrentUser()?.id, content: 'At noon' } as TicketCommentRecord;
  const { unmount } = open('A-3', [own], { updateComment });
  const edit = () => user.click(screen.getByRole('button', { name: 'tickets.detail.edit' }));
  const boxes = () => screen.getAllByRole<HTMLTextAreaElement>('textbox').map(({ value }) => value);
  await edit();
  // Lands in the edit field: the clicked button has gone, so the focus moved there, with the
  // cursor at the end.
  await user.keyboard(', or later');
  unmount();
  const { unmount: leave } = open('A-3', [own], { updateComment });
  expect(boxes()).toEqual(['', 'At noon, or later']);
  // An edit that is already open on the first render is no change, so it doesn't take the focus.
  expect(document.activeElement).toBe(document.body);
  await user.type(screen.getByDisplayValue('At noon, or later'), '{Enter}');
  expect(updateComment).toHaveBeenCalledWith(7, 'At noon, or later', []);
  // The comment passed in still says "At noon", so it is the successful save that ends the edit,
  // not a match with the new text.
  await waitFor(() => expect(boxes()).toEqual(['']));

  // An edit that changes nothing is not kept.
  await edit();
  leave();
  open('A-3', [own], { updateComment });
  expect(boxes()).toEqual(['']);
});

test('an edit that starts in another window is shown, and doesn’t move the focus', async () => {
  const host = await openScriptedWindow();
  host.answer(OrgService.method.listMembers, { items: [], total: 0n });
  open('A-4', [{ id: 8, user_id: readCurrentUser()?.id, content: 'At six' } as TicketCommentRecord], {});
  const box = screen.getByRole('textbox');
  box.focus();
  // Must have the form that useCommentEditKey builds: the ticket, "edit" and the id of the
  // comment.
  const key = draftKeyOf('ticket-comments', 'A-4/edit/8');
  window.localStorage.setItem(key, JSON.stringify('At seven'));
  // Browsers send this event only to other windows, so the test has to dispatch it after writing
  // the value itself.
  act(() => void window.dispatchEvent(new StorageEvent('storage', { key })));
  expect(screen.getByDisplayValue('At seven')).toBeTruthy();
  // The focus was in the field and not on the body, so the effect in CommentItem leaves it there.
  expect(document.activeElement).toBe(box);
});

test('after a comment was deleted, the user can type the next one', async () => {
  const host = await openScriptedWindow();
  host.answer(OrgService.method.listMembers, { items: [], total: 0n });
  host.answer(TicketService.method.getSubTickets, {});
  const { listRelations, listCommits, listComments, deleteComment } = TicketRelationsService.method;
  host.answer(listRelations, {});
  host.answer(listCommits, {});
  host.answer(listComments, { items: [{ id: 5n, userId: BigInt(readCurrentUser()!.id), content: 'Done' }] });
  // From the deletion on, the list is answered without the comment, so a reload doesn't bring it
  // back.
  host.answer(deleteComment, () => {
    host.answer(listComments, {});
    return {};
  });
  render(<LoadedComments />);
  const user = userEvent.setup();
  await user.click(await screen.findByRole('button', { name: 'common.delete' }));
  // The button in the comment has the same name, so the search is limited to the dialog.
  await user.click(within(screen.getByRole('dialog')).getByRole('button', { name: 'common.delete' }));
  await waitFor(() => expect(screen.queryByText('Done')).toBeNull());
  // The delete button went away with its comment, which would leave the focus on the body.
  expect(document.activeElement).toBe(screen.getByRole('textbox'));
});

test("a colleague's comments and replies are announced once, the user's own and the older ones aren't", async () => {
  const host = await openScriptedWindow();
  host.answer(OrgService.method.listMembers, { items: [], total: 0n });
  const ownId = readCurrentUser()!.id;
  const comment = (id: number, user_id: number, content: string, replies: TicketCommentRecord[] = []) =>
    ({ id, user_id, content, replies, user: { name: 'Lena' } }) as TicketCommentRecord;
  const draw = (comments: TicketCommentRecord[], isPartial = false) => (
    <>
      <Announcer />
      <CommentsList
        ticketSlug="A-9"
        comments={comments}
        isPartial={isPartial}
        actions={{} as CommentActions}
      />
    </>
  );
  // Starts with a partial list, so the comments that the next render adds count as older ones and
  // stay silent.
  const { rerender } = render(draw([], true));
  rerender(draw([comment(1, 99, 'old')]));
  // Adds a colleague's reply and an own comment; just the reply may be announced.
  rerender(draw([comment(1, 99, 'old', [comment(3, 99, 'a reply')]), comment(2, ownId, 'my own')]));
  // Changes a text under a known id, which is no new comment.
  rerender(draw([comment(1, 99, 'edited', [comment(3, 99, 'a reply')]), comment(2, ownId, 'my own')]));
  // The exact match also proves that the reply was not announced twice.
  expect(screen.getByRole('log').textContent).toBe('Lena: a reply');
});
