// @vitest-environment jsdom
import { getAuthManager } from '@corvantile/desktop-adapter/service-registry.ts';
import { ChannelService } from '@corvantile/schema/channel';
import { OrgService } from '@corvantile/schema/org';
import { act, cleanup, fireEvent, render, renderHook, screen, waitFor } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { useChannelMessageStore, useChannelMessages } from '@/lib/channels/channel-message-store.ts';
import { draftKeyOf } from '@/lib/drafts/draft-storage.ts';
import { useAuthStore } from '@/lib/session/auth-store.ts';
import { openScriptedWindow, type ScriptedHost } from '@/lib/session/testing/scripted-host.ts';
import { useDropArrivedMessages } from './channel-drafts.ts';
import { MessageInput } from './MessageInput.tsx';

// The test's page has no layout.
Element.prototype.scrollIntoView = () => {};

let host: ScriptedHost;
beforeEach(async () => {
  host = await openScriptedWindow();
  // Ada, with the id 7, is the user at the keyboard: messages from sender 7 count as her own, and
  // the list of mentions leaves her out.
  const person = (userId: bigint, username: string, name: string) => ({ userId, user: { username, name } });
  const items = [person(7n, 'ada', 'Ada'), person(8n, 'grace', 'Grace Hopper'), person(9n, 'alan', 'Alan')];
  host.answer(OrgService.method.listMembers, { items, total: 3n });
  host.answer(ChannelService.method.listChannelPods, {
    items: [{ podKey: 'a1', alias: 'Seat map', status: 'running' }],
  });
});
afterEach(() => {
  // Unmounting stores the draft, so the storage is cleared afterwards. In the other order, a draft
  // would be left for later tests.
  cleanup();
  localStorage.clear();
});

const user = userEvent.setup();
const field = () => screen.getByRole<HTMLTextAreaElement>('textbox');

/**
 * Each test uses channel ids that no other test here uses, so drafts and messages of one can't
 * turn up in another.
 */
function compose(channelId: number, onSend = vi.fn(async () => {})) {
  const view = render(<MessageInput channelId={channelId} onSend={onSend} placeholder="Write" />);
  return { onSend, ...view };
}

it('sends on Enter, but neither a blank text nor one that is still being composed', async () => {
  const { onSend } = compose(1);
  await user.type(field(), ' {Enter}');
  await user.type(field(), 'Hi{Shift>}{Enter}{/Shift}there');
  // While a text is being composed, Enter confirms the input method's choice and must not send.
  fireEvent.keyDown(field(), { key: 'Enter', isComposing: true });
  expect(onSend).not.toHaveBeenCalled();
  await user.keyboard('{Enter}');
  expect(onSend.mock.calls).toEqual([[{ source: 'Hi\nthere' }, expect.any(String)]]);
  expect(field().value).toBe('');
});

it('returns a message to the draft when sending fails, before what was typed since', async () => {
  const refusal = Promise.withResolvers<void>();
  compose(
    2,
    vi.fn(() => refusal.promise),
  );
  // `First` leaves the field at once, so `Second` is typed into an empty field while the reply is
  // still open.
  await user.type(field(), 'First{Enter}Second');
  refusal.reject(new Error('offline'));
  await waitFor(() => expect(field().value).toBe('First\nSecond'));
});

it('returns several messages in the order in which they were sent', async () => {
  const refusals = Array.from({ length: 3 }, () => Promise.withResolvers<void>());
  // The iterator hands out one promise per call, so the order of the refusals matches the order of
  // sending.
  const onItsWay = refusals.values();
  compose(
    7,
    vi.fn(() => onItsWay.next().value!.promise),
  );
  await user.type(field(), 'One{Enter}Two{Enter}Three{Enter}Four');
  // Only the first two are refused. `Three` stays open until the window closes, and then has to
  // land between `Two` and `Four`, not at the end.
  for (const { reject } of refusals.slice(0, 2)) reject(new Error('offline'));
  await waitFor(() => expect(field().value).toBe('One\nTwo\nFour'));
  // The window closes before the last reply.
  fireEvent(window, new Event('pagehide'));
  expect(field().value).toBe('One\nTwo\nThree\nFour');
});

/**
 * Puts a message straight into the store, as if the channel had received it. The sender's id
 * decides whether it can confirm something that the user sent.
 */
const hear = (channelId: number, id: number, body: string, sender: number) =>
  act(() => {
    const message = {
      id,
      channel_id: channelId,
      body,
      is_deleted: false,
      sender_user_id: sender,
      message_type: 'text',
      created_at: '',
    };
    useChannelMessageStore.getState().addMessage(channelId, message);
  });

it('removes a returned message from the draft once the channel has it: only the reply was lost', async () => {
  // The matching is done by this hook and not by the input field, so the test has to run both on
  // the same channel.
  renderHook(() => useDropArrivedMessages(8, useChannelMessages(8).messages));
  const say = (id: number, body: string, sender: number) => hear(8, id, body, sender);
  // This older message has the same text and sender, but was there before the sending. It must not
  // count as the arrival of the new one.
  say(1, 'Yes', 7);
  compose(8, vi.fn().mockRejectedValue(new Error('offline')));
  await user.type(field(), 'Yes{Enter}');
  await waitFor(() => expect(field().value).toBe('Yes\n'));
  await user.type(field(), 'And');
  // The same text from another sender confirms nothing, so the draft stays as it is. Only the
  // message from 7 below removes the line.
  say(2, 'Yes', 9);
  expect(field().value).toBe('Yes\nAnd');
  say(3, 'Yes', 7);
  expect(field().value).toBe('And');
});

it('does not return the first message of a channel that has arrived when the window closes', async () => {
  host.answer(ChannelService.method.listChannelMessages, { items: [] });
  // Gives the channel a loaded, empty history, so that `Hello` is the first message it ever gets.
  await act(() => useChannelMessageStore.getState().fetchMessages(10));
  renderHook(() => useDropArrivedMessages(10, useChannelMessages(10).messages));
  compose(
    10,
    vi.fn(() => new Promise<void>(() => {})),
  );
  await user.type(field(), 'Hello{Enter}');
  fireEvent(window, new Event('pagehide'));
  expect(field().value).toBe('Hello\n');
  hear(10, 1, 'Hello', 7);
  expect(field().value).toBe('');
  // The sending never settles, so a second `pagehide` could return the message again. Its arrival
  // must have ended the wait.
  fireEvent(window, new Event('pagehide'));
  expect(field().value).toBe('');
});

it('keeps a failed message when the next one with the same text succeeds', async () => {
  renderHook(() => useDropArrivedMessages(12, useChannelMessages(12).messages));
  hear(12, 1, 'Hello', 9);
  const [first, second] = [Promise.withResolvers<void>(), Promise.withResolvers<void>()];
  compose(12, vi.fn().mockReturnValueOnce(first.promise).mockReturnValueOnce(second.promise));
  await user.type(field(), 'Go on{Enter}Go on{Enter}');
  await act(async () => first.reject(new Error('offline')));
  // At this moment the arrived message could be either of the two. The success of the second one
  // settles it, so the refused first one has to stay in the draft.
  hear(12, 2, 'Go on', 7);
  await act(async () => second.resolve());
  expect(field().value).toBe('Go on\n');
});

it('matches an arrived message with only one of two unconfirmed messages with the same text', async () => {
  host.answer(ChannelService.method.listChannelMessages, { items: [] });
  await act(() => useChannelMessageStore.getState().fetchMessages(11));
  renderHook(() => useDropArrivedMessages(11, useChannelMessages(11).messages));
  const first = Promise.withResolvers<void>();
  // The first call gets a promise that the test resolves, and later calls get one that never
  // settles.
  const onSend = vi.fn(() => new Promise<void>(() => {})).mockReturnValueOnce(first.promise);
  compose(11, onSend);
  await user.type(field(), 'Go on{Enter}Go on{Enter}');
  hear(11, 1, 'Go on', 7);
  // The arrival and this reply concern the same message. If each of them confirmed one, the second
  // `Go on` would be lost when the window closes.
  await act(async () => first.resolve());
  fireEvent(window, new Event('pagehide'));
  expect(field().value).toBe('Go on\n');
  hear(11, 2, 'Go on', 7);
  expect(field().value).toBe('');
});

it('keeps a message that fails after the user has left the channel', async () => {
  const refusal = Promise.withResolvers<void>();
  const { unmount } = compose(
    3,
    vi.fn(() => refusal.promise),
  );
  await user.type(field(), 'First{Enter}Second');
  unmount();
  expect(localStorage.getItem(draftKeyOf('channel-drafts', 3))).toContain('Second');
  // A new input field takes over the channel, and the refusal belongs to a sending of the old one.
  // The text still has to reach the field that is now open.
  compose(3);
  refusal.reject(new Error('offline'));
  await waitFor(() => expect(field().value).toBe('First\nSecond'));
});

it('returns a message only to the user who wrote it', async () => {
  const refusal = Promise.withResolvers<void>();
  compose(
    6,
    vi.fn(() => refusal.promise),
  );
  await user.type(field(), 'First{Enter}Second');
  const signInAs = (id: number) =>
    act(() => {
      getAuthManager().cache.setUser({ id, email: '', username: `${id}` });
      // The user is set in the cache of the auth manager, and the changed `_tick` makes the
      // components that use the store read it again.
      useAuthStore.setState(({ _tick }) => ({ _tick: _tick + 1 }));
    });
  signInAs(8);
  expect(field().value).toBe('');
  refusal.reject(new Error('offline'));
  // Lets the handlers of the refusal run first. Without this, the check below could pass before
  // anything was returned.
  await act(async () => {});
  expect(field().value).toBe('');
  signInAs(7);
  expect(field().value).toBe('First\nSecond');
});

it('offers users and pods after "@", and sends the mentions that are still in the text', async () => {
  // There is no layout in this environment, and the list renders only visible rows.
  const height = vi.spyOn(Element.prototype, 'clientHeight', 'get').mockReturnValue(100);
  onTestFinished(() => height.mockRestore());
  const { onSend, unmount } = compose(4);
  await user.type(field(), 'Hi @');
  await screen.findByRole('option', { name: /Grace/ });
  expect(screen.queryByRole('option', { name: /Ada/ })).toBeNull();
  // Tab and Enter both pick the active option, and ArrowUp goes from the first option round to the
  // last, the pod. The space in its alias becomes an underscore, since a mention ends at white
  // space.
  await user.keyboard('gra{Tab}and @{ArrowUp}{Enter}or @alan{Enter}');
  expect(field().value).toBe('Hi @grace and @Seat_map or @alan ');
  await user.keyboard('{Backspace>6/}');
  // The draft keeps its mentions.
  unmount();
  const again = compose(4, onSend);
  await user.type(field(), '{Enter}');
  expect(onSend.mock.calls).toEqual([
    [
      {
        source: 'Hi @grace and @Seat_map or',
        mentions: {
          grace: { entity_type: 'user', entity_key: '8' },
          Seat_map: { entity_type: 'pod', entity_key: 'a1' },
        },
      },
      expect.any(String),
    ],
  ]);
  again.unmount();
});

it('keeps a file that is still being uploaded for the next message', async () => {
  const upload = Promise.withResolvers<string>();
  // The upload stays open until the test resolves it, so the first message is sent while the file
  // has no address yet.
  host.handle('fileUploadFile', () => upload.promise);
  const { onSend, container } = compose(5);
  const picker = container.querySelector<HTMLInputElement>('input[type=file]')!;
  await user.upload(picker, new File(['x'], 'plan.txt'));
  await user.type(field(), 'First{Enter}');
  upload.resolve('{"file_url":"https://files.example/plan.txt"}');
  await screen.findByRole('button', { name: 'remove' });
  // The field is empty, but the finished file is enough to send a message, unlike a blank text
  // alone.
  await user.type(field(), '{Enter}');
  expect(onSend.mock.calls).toEqual([
    [{ source: 'First' }, expect.any(String)],
    [{ source: '', attachment_key: 'https://files.example/plan.txt' }, expect.any(String)],
  ]);
});
