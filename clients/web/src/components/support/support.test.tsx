// @vitest-environment jsdom
import { create } from '@bufbuild/protobuf';
import { SupportTicketMessageSchema, SupportTicketService } from '@corvantile/schema/support_ticket';
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { MemoryRouter } from 'react-router';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { openScriptedWindow, type ScriptedHost } from '@/lib/session/testing/scripted-host.ts';
import { CreateTicketDialog } from './CreateTicketDialog.tsx';
import { authorOf } from './message-author.ts';
import { ReplyBox } from './ReplyBox.tsx';
import { SupportTicketsContent } from './SupportTicketsContent.tsx';

/**
 * Runs the ticket components against a scripted host that answers or refuses each service method
 * and records the requests. The tests follow text and files through lost replies, closed windows
 * and repeated attempts, and check that nothing is lost or sent twice. Others cover the paging of
 * the list and the author's name. Translations appear as their keys, so buttons are found by names
 * such as `common.next`.
 */
const { addSupportTicketMessage: add, listSupportTickets: list } = SupportTicketService.method;

let host: ScriptedHost;
beforeEach(async () => {
  // Text stored by one test would otherwise turn up in the fields of the next.
  localStorage.clear();
  // The components log the failures that these tests provoke, which would clutter the output.
  vi.spyOn(console, 'error').mockImplementation(() => {});
  host = await openScriptedWindow();
});
afterEach(() => {
  cleanup();
  vi.restoreAllMocks();
});

const field = () => screen.getByRole<HTMLTextAreaElement>('textbox');
/**
 * Replaces the whole value of the field; it doesn't type at the end.
 */
const type = (value: string) => fireEvent.change(field(), { target: { value } });
const press = () => fireEvent.keyDown(field(), { key: 'Enter', ctrlKey: true });

it.each([
  ['accepted', { id: 1n }, 'Or the sun?'],
  ['refused', new Error('busy'), 'Is it the moon?\nOr the sun?'],
])('keeps what is typed while a reply is on its way that is %s', async (_what, outcome, kept) => {
  // Holds the service's answer back until `resolve`, so that the second press and the new text
  // surely fall into the time when the reply is on its way.
  const answer = Promise.withResolvers<void>();
  host.answer(add, async () => {
    await answer.promise;
    if (outcome instanceof Error) throw outcome;
    return outcome;
  });
  const onSent = vi.fn();
  render(<ReplyBox ticketId={4} messages={[]} onSent={onSent} />);
  type('Is it the moon?');
  press();
  // Must have no effect while the first is running; the last line of the test counts a single
  // request.
  press();
  // The field now holds only this text. If the reply is accepted, just this remains; if it is
  // refused, the sent text returns in front of it on a line of its own.
  type('Or the sun?');
  answer.resolve();
  // Also called after a refused reply, so it marks the end of the attempt in both cases.
  await waitFor(() => expect(onSent).toHaveBeenCalled());
  expect(field().value).toBe(kept);
  expect(host.requests(add).map(({ content }) => content)).toEqual(['Is it the moon?']);
});

it('keeps a reply that could not be sent, even after leaving the page, and sends no blank ones', async () => {
  host.refuse(add, { kind: 'http', status: 503, message: 'busy' });
  const { unmount } = render(<ReplyBox ticketId={5} messages={[]} onSent={() => {}} />);
  type('   ');
  press();
  // Only blanks were typed, so no request at all may have gone out.
  expect(host.called).toEqual([]);
  type('Is it the moon?');
  press();
  await screen.findByRole('alert');
  unmount();
  render(<ReplyBox ticketId={5} messages={[]} onSent={() => {}} />);
  // The text comes back with a line break at its end, so that whatever is typed next starts on a
  // new line.
  expect(field().value).toBe('Is it the moon?\n');

  // The conversation has it after all: only the service's reply was lost.
  cleanup();
  // The same text in the conversation shows that the reply has arrived, so the field must not
  // offer it again.
  const there = create(SupportTicketMessageSchema, { id: 9n, content: 'Is it the moon?' });
  render(<ReplyBox ticketId={5} messages={[there]} onSent={() => {}} />);
  expect(field().value).toBe('');
});

it('keeps a failed reply with the same text as the saved one before it', async () => {
  const reply = (id: bigint) => create(SupportTicketMessageSchema, { id, content: 'Still broken' });
  const onSent = vi.fn();
  const { rerender } = render(<ReplyBox ticketId={6} messages={[]} onSent={onSent} />);
  // The id with which the first reply is confirmed. It is what lets message 9 be told apart from
  // the second, failed reply with equal text.
  host.answer(add, { id: 9n });
  type('Still broken');
  press();
  await waitFor(() => expect(onSent).toHaveBeenCalledOnce());
  host.refuse(add, { kind: 'http', status: 503, message: 'busy' });
  type('Still broken');
  press();
  await screen.findByRole('alert');
  // The conversation is refreshed only now.
  rerender(<ReplyBox ticketId={6} messages={[reply(9n)]} onSent={onSent} />);
  // Message 9 is the first reply, so it proves nothing about the second one, which has to stay.
  expect(field().value).toBe('Still broken\n');
  // Message 10 is one more with this text and can only be the reply that seemed to fail, so now
  // the field is cleared.
  rerender(<ReplyBox ticketId={6} messages={[reply(9n), reply(10n)]} onSent={onSent} />);
  expect(field().value).toBe('');
});

it.each([
  ['on the same page', false],
  ['when the ticket is opened again', true],
])('attaches the file to a reply that has arrived although the request failed, %s', async (_when, isLeft) => {
  const { presignAttachmentUpload, associateAttachments } = SupportTicketService.method;
  // A broken connection leaves open whether the service has the reply; the message passed in below
  // shows that it does.
  host.refuse(add, { kind: 'network', message: 'broken line' });
  // An upload takes three steps: ask for an address, send the file there with `fetch`, then link
  // it to the message. All three are answered here.
  host.answer(presignAttachmentUpload, { putUrl: 'https://store/a', storageKey: 'a' });
  host.answer(associateAttachments, {});
  vi.stubGlobal('fetch', async () => new Response());
  const onSent = vi.fn();
  const { rerender, container, unmount } = render(<ReplyBox ticketId={7} messages={[]} onSent={onSent} />);
  fireEvent.change(container.querySelector('input[type=file]')!, {
    target: { files: [new File(['x'], 'a')] },
  });
  type('See the picture');
  press();
  await screen.findByRole('alert');
  const there = create(SupportTicketMessageSchema, { id: 9n, content: 'See the picture' });
  const box = <ReplyBox ticketId={7} messages={[there]} onSent={onSent} />;
  // The file has to survive both a new render and a new mount, where no component state is left.
  if (isLeft) {
    unmount();
    render(box);
  } else {
    rerender(box);
  }
  // The failed attempt accounts for the first call; the second comes after the reply has been
  // found in the conversation.
  await waitFor(() => expect(onSent).toHaveBeenCalledTimes(2));
  // The failed request returned no id, so 9 can only come from the message found in the
  // conversation.
  expect(host.requests(associateAttachments)[0]?.attachments).toMatchObject([
    { messageId: 9n, filename: 'a' },
  ]);
  expect([field().value, screen.queryByRole('alert'), screen.queryByText('a')]).toEqual(['', null, null]);
  // Restoring the mocks after each test doesn't take back stubbed globals.
  vi.unstubAllGlobals();
});

it('sends the same ticket again when the reply was lost and the window closed', async () => {
  const { createSupportTicket } = SupportTicketService.method;
  host.refuse(createSupportTicket, { kind: 'network', message: 'broken line' });
  const onOpenChange = vi.fn();
  // Can be called again after `cleanup` to open the dialog anew. The text boxes are taken in their
  // order on the page: title, then content.
  const open = () => {
    render(
      <MemoryRouter>
        <CreateTicketDialog open onOpenChange={onOpenChange} />
      </MemoryRouter>,
    );
    const [title, content] = screen.getAllByRole<HTMLInputElement>('textbox');
    return { title: title!, content: content! };
  };
  const submit = () => fireEvent.click(screen.getByRole('button', { name: 'support.submit' }));
  const { title, content } = open();
  fireEvent.change(title, { target: { value: 'No tides' } });
  fireEvent.change(content, { target: { value: 'Since noon' } });
  submit();
  await screen.findByText('support.error.createFailed');
  // Unmounts without closing the dialog through its own controls, so the draft is not discarded.
  cleanup();
  expect(open().content.value).toBe('Since noon');
  host.answer(createSupportTicket, { id: 4n });
  submit();
  // Exactly one call: the failed attempt must leave the dialog open.
  await waitFor(() => expect(onOpenChange).toHaveBeenCalledExactlyOnceWith(false));
  // The host's two lists run in parallel, so the index picks the ids that belong to calls of this
  // method.
  const draftIds = host.draftIds.filter((_id, index) => host.called[index] === createSupportTicket.name);
  // Both attempts carry the same id. It is made with the first change to the form and stored in
  // the draft, so it outlives the unmounting.
  expect(draftIds).toEqual([expect.any(String), draftIds[0]]);
  cleanup();
  // Once the ticket is created its draft is gone, and the next dialog starts empty.
  expect(open().content.value).toBe('');
});

it('keeps the page on show until the next one is loaded, and goes back when the last page is gone', async () => {
  // One more than two full pages of 20, so page 3 holds a single ticket.
  let total = 41;
  const slow = Promise.withResolvers<void>();
  host.answer(list, async ({ offset, limit }) => {
    // True only for page 2, where both are 20; the other pages are answered at once.
    if (offset === limit) await slow.promise;
    // Limited at both ends: offset 40 gives one ticket of 41, and none once the total is 40.
    const items = Array.from({ length: Math.max(0, Math.min(limit, total - offset)) }, (_, index) => ({
      id: BigInt(offset + index),
      title: `Ticket ${offset + index}`,
    }));
    return { items, total: BigInt(total) };
  });
  render(
    <MemoryRouter>
      <SupportTicketsContent />
    </MemoryRouter>,
  );
  const next = () => fireEvent.click(screen.getByRole('button', { name: 'common.next' }));
  await screen.findByText('Ticket 0');
  next();
  // The counter has already moved on while the old tickets are still there.
  screen.getByText('Ticket 0');
  screen.getByText('2 / 3');
  slow.resolve();
  await screen.findByText('Ticket 20');
  // Page 3 is the last, so this button is about to be disabled while it has the focus.
  screen.getByRole('button', { name: 'common.next' }).focus();
  next();
  await screen.findByText('Ticket 40');
  expect(document.activeElement).toBe(screen.getByRole('button', { name: 'common.previous' }));

  total = 40;
  // Stands for the user's return to the window, which makes the list load again. Page 3 is now
  // empty, so the view goes back to page 2.
  window.dispatchEvent(new Event('focus'));
  await screen.findByText('Ticket 20');
  screen.getByText('2 / 2');
});

it('names the author of a message by name, e-mail address or role', () => {
  // Leaving out the name leaves out the whole user, which is different from a user whose name is
  // empty.
  const author = (isAdminReply: boolean, name?: string, email = '') =>
    authorOf({ isAdminReply, user: name === undefined ? undefined : { name, email } } as never);
  expect([author(true, 'Ada', 'a@b'), author(true, '', 'a@b'), author(true), author(false)]).toEqual([
    'Ada',
    'a@b',
    'Admin',
    '',
  ]);
});
