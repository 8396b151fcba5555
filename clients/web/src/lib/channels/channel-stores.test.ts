// @vitest-environment jsdom
import { getChannelState } from '@corvantile/desktop-adapter/service-registry.ts';
import { ChannelService } from '@corvantile/schema/channel';
import { beforeEach, expect, it } from 'vitest';
import { reconnectRegistry } from '@/lib/realtime/reconnect-registry.ts';
import { useAuthStore } from '@/lib/session/auth-store.ts';
import { openScriptedWindow, type ScriptedHost } from '@/lib/session/testing/scripted-host.ts';
import { EMPTY_CACHE, useChannelMessageStore, withLoadState } from './channel-message-store.ts';
import { useChannelStore } from './channel-store.ts';

/**
 * Runs the channel and message stores against a scripted host and compares the outcome with the
 * cache behind getChannelState(). A test sets replies with host.answer or host.refuse, drives the
 * stores through channels() and messages(), and then reads the cache, the store state or the log
 * in host.called. An interrupted connection is played by changing the replies and calling
 * reconnectRegistry.execute(). What that call starts can't be awaited, so such tests poll for the
 * result. The stores outlive a single test, and therefore beforeEach puts them back to their
 * initial state.
 */
const {
  getChannel,
  listChannels,
  listChannelMessages,
  sendChannelMessage,
  markChannelRead,
  markChannelUnread,
  archiveChannel,
  getChannelUnreadCounts,
} = ChannelService.method;
/**
 * The state is read anew at each call, because setState replaces the state object and a stored one
 * would go stale.
 */
const channels = () => useChannelStore.getState();
const messages = () => useChannelMessageStore.getState();
const initialChannels = useChannelStore.getInitialState();
const initialMessages = useChannelMessageStore.getInitialState();

let host: ScriptedHost;
beforeEach(async () => {
  host = await openScriptedWindow();
  // With `true` the state is replaced rather than merged, so that nothing a previous test has
  // added survives.
  useChannelStore.setState(initialChannels, true);
  useChannelMessageStore.setState(initialMessages, true);
  // A default reply for tests that merely select a channel. A later host.answer for the same
  // method takes its place.
  host.answer(getChannel, ({ id }) => ({ id, name: `channel ${id}` }));
});

it('does not select a channel again whose reply comes after it was left', async () => {
  const slow = Promise.withResolvers<void>();
  host.answer(getChannel, async ({ id }) => {
    // Only channel 1 is held back, so the replies arrive in the opposite order of the selections.
    if (id === 1n) await slow.promise;
    return { id, name: `channel ${id}` };
  });
  channels().setSelectedChannelId(1);
  channels().setSelectedChannelId(2);
  await expect.poll(() => getChannelState().cache.currentChannel?.id).toBe(2);
  slow.resolve();
  // The name shows that the late reply has been handled. Without this wait, the check below could
  // pass before the reply had any chance to change the selection.
  await expect.poll(() => getChannelState().cache.channel(1)?.name).toBe('channel 1');
  expect(getChannelState().cache.currentChannel?.id).toBe(2);
});

it('closes the open channel and forgets the read state with the organisation', async () => {
  channels().setSelectedChannelId(1);
  // Gives the cache a count to forget. Otherwise the empty unreadCounts below would prove nothing.
  messages().incrementUnread(1);
  await useAuthStore.getState().setCurrentOrg({ id: 2, name: 'Other', slug: 'other' });
  expect(channels().selectedChannelId).toBeNull();
  expect(getChannelState().cache.unreadCounts).toEqual({});
});

it('lists a sent message once, under the sender’s own name', async () => {
  host.answer(sendChannelMessage, ({ source }) => ({
    id: 5n,
    channelId: 1n,
    body: source,
    senderUserId: 7n,
  }));
  const sent = await messages().sendMessage(1, { source: 'hello', mentions: {} });
  // Adds the message that sendMessage has already listed a second time. It must be recognised by
  // its id.
  messages().addMessage(1, sent);
  const view = getChannelState().cache.messages(1);
  // The reply contains only senderUserId 7, so the name has to be filled in on this side.
  expect(view.messages.map(({ body, sender_user }) => [body, sender_user?.name])).toEqual([['hello', 'Ada']]);
  expect(host.requests(sendChannelMessage)[0]).toMatchObject({ orgSlug: 'acme', mentions: {} });
  expect(host.requests(sendChannelMessage)[0]?.contentJson).toBeUndefined();
});

/**
 * The ids in the order of the list, so that a comparison also finds duplicates and misplaced
 * messages.
 */
const shown = () =>
  getChannelState()
    .cache.messages(1)
    .messages.map(({ id }) => id);

it('adds messages to the open channel that were sent while the connection was down', async () => {
  const serve = (...ids: bigint[]) =>
    host.answer(listChannelMessages, { items: ids.map((id) => ({ id, channelId: 1n })), hasMore: true });
  channels().setSelectedChannelId(1);
  await expect.poll(() => getChannelState().cache.currentChannelId).toBe(1);
  serve(3n, 4n);
  await messages().fetchMessages(1);
  serve(1n, 2n);
  // Loads the page before message 3. The cache then holds 1 to 4.
  await messages().fetchMessages(1, 30, 3);
  // The new page overlaps the known messages at 4, so it can be joined without a gap, and 4 must
  // not appear twice.
  serve(4n, 5n, 6n);
  reconnectRegistry.execute();
  await expect.poll(shown).toEqual([1, 2, 3, 4, 5, 6]);

  // If the page leaves a gap, a larger one is fetched, so that a user who has scrolled up keeps their position.
  host.answer(listChannelMessages, ({ limit = 0 }) => ({
    items: (limit === 200 ? [6n, 7n, 8n, 9n] : [8n, 9n]).map((id) => ({ id, channelId: 1n })),
    hasMore: true,
  }));
  // The newest known message is 6, and a page of 8 and 9 would leave out 7. Only the request with
  // a limit of 200 returns 6 to 9, which meets the list at 6.
  reconnectRegistry.execute();
  await expect.poll(shown).toEqual([1, 2, 3, 4, 5, 6, 7, 8, 9]);
});

it('removes older messages that were deleted while the connection was down', async () => {
  let ids = Array.from({ length: 60 }, (_, index) => BigInt(index + 1));
  // Reads `ids` at each request, so assigning a new array changes what the service has. Without
  // beforeId the page ends at the newest message, since 100 is above all ids.
  host.answer(listChannelMessages, ({ beforeId = 100n, limit = 0 }) => {
    const before = ids.filter((id) => id < beforeId);
    return {
      items: before.slice(-limit).map((id) => ({ id, channelId: 1n })),
      hasMore: before.length > limit,
    };
  });
  channels().setSelectedChannelId(1);
  await expect.poll(() => getChannelState().cache.currentChannelId).toBe(1);
  await messages().fetchMessages(1);
  // Of the 40 messages before 41, the last 30 are 11 to 40, which brings 12 into the list.
  await messages().fetchMessages(1, 30, 41);
  expect(shown()).toContain(12);

  // The newest 30 messages are now 32 to 61. Such a page alone can't tell that 12 is gone.
  ids = [...ids.filter((id) => id !== 12n), 61n];
  reconnectRegistry.execute();
  // The arrival of 61 shows that the list was refreshed. Only then does the absence of 12 mean
  // anything.
  await expect.poll(shown).toContain(61);
  expect(shown()).not.toContain(12);
});

it('leaves no gap when a channel is opened again while older messages are being loaded', async () => {
  const older = Promise.withResolvers<void>();
  host.answer(listChannelMessages, async ({ beforeId = 10n, limit = 0 }) => {
    if (beforeId === 6n) await older.promise;
    // Counts up to the message before beforeId: 10 with a limit of 2 gives 8 and 9.
    const items = Array.from({ length: limit }, (_, index) => ({ id: beforeId - BigInt(limit - index) }));
    return { items, hasMore: true };
  });
  await messages().fetchMessages(1, 2);
  await messages().fetchMessages(1, 2, 8);
  const scrolling = messages().fetchMessages(1, 2, 6);
  await messages().fetchMessages(1, 2);
  // The cache held 6 to 9 when 4 and 5 were requested, but opening the channel again has cut it to
  // 8 and 9. Adding the late page now would leave out 6 and 7, so it must be dropped.
  older.resolve();
  await scrolling;
  expect(shown()).toEqual([8, 9]);
  expect(messages().cache[1]).toEqual(EMPTY_CACHE);
});

it('finds the first message of a channel that was empty, or could not be loaded, when the connection broke', async () => {
  host.refuse(listChannelMessages, { kind: 'network', message: 'offline' });
  channels().setSelectedChannelId(1);
  // A failed fetch doesn't reject. It leaves its reason in the load state, which the successful
  // fetch has to clear.
  await messages().fetchMessages(1);
  host.answer(listChannelMessages, { items: [{ id: 1n, channelId: 1n }] });
  reconnectRegistry.execute();
  await expect.poll(() => getChannelState().cache.messages(1).messages).toHaveLength(1);
  expect(messages().cache[1]?.error).toBeNull();
});

it('inserts nothing when sending failed, and hands the failure to the composer', async () => {
  host.refuse(sendChannelMessage, { kind: 'network', message: 'offline' });
  await expect(messages().sendMessage(1, { source: 'hello' })).rejects.toThrow('offline');
  expect(getChannelState().cache.messages(1).messages).toEqual([]);
});

it('clears a badge at once, even while the service cannot be reached', async () => {
  host.refuse(markChannelRead, { kind: 'network', message: 'offline' });
  messages().incrementUnread(1);
  // Not awaited yet: the count must be 0 before the request has ended.
  const marking = messages().markRead(1, 12);
  expect(getChannelState().cache.unreadCounts[1] ?? 0).toBe(0);
  await marking;
  expect(getChannelState().get_last_read_id(1)).toBe(12);

  // After the reconnection it is reported before the counts are fetched.
  host.answer(markChannelRead, {});
  host.answer(getChannelUnreadCounts, {});
  host.called.length = 0;
  await messages().fetchUnreadCounts();
  // The second call shows that the report is sent once and isn't repeated after it has succeeded.
  await messages().fetchUnreadCounts();
  expect(host.called).toEqual(['MarkChannelRead', 'GetChannelUnreadCounts', 'GetChannelUnreadCounts']);
});

it('leaves a channel unread that was marked so after the service missed that it was read', async () => {
  host.refuse(markChannelRead, { kind: 'network', message: 'offline' });
  await messages().markRead(1, 12);
  host.answer(markChannelRead, {});
  host.answer(markChannelUnread, {});
  host.answer(getChannelUnreadCounts, {});
  host.called.length = 0;
  // The refused report for message 12 is still outstanding. Were it sent before the counts are
  // fetched, the channel would become read again, so marking it unread must discard the report.
  await messages().markUnread(1);
  expect(host.called).toEqual(['MarkChannelUnread', 'GetChannelUnreadCounts']);
});

it('fetches a first page only once at a time, and keeps the reason of a failure', async () => {
  host.refuse(listChannelMessages, { kind: 'network', message: 'offline' });
  // The first two calls share one request. The third asks for the page before message 9 and needs
  // its own, hence two requests for three calls.
  await Promise.all([
    messages().fetchMessages(1),
    messages().fetchMessages(1),
    messages().fetchMessages(1, 30, 9),
  ]);
  expect(host.called).toEqual(['ListChannelMessages', 'ListChannelMessages']);
  expect(messages().cache[1]).toEqual({ ...EMPTY_CACHE, error: 'offline' });
});

it('keeps the load states of the last 20 channels', () => {
  let cache = {};
  for (let id = 1; id <= 20; id++) cache = withLoadState(cache, id, { loading: true });
  // Objects list integer keys in ascending order, so 0 comes first although it was added last.
  // Removing simply the first key would drop the newest entry, while 1 is the one that has to go.
  const next = withLoadState(cache, 0, { loading: true });
  expect(Object.keys(next)).toHaveLength(20);
  expect([0 in next, 1 in next, 2 in next]).toEqual([true, false, true]);
});

it('shows a channel as archived though the service’s copy still says otherwise, and keeps it pinned', async () => {
  host.answer(listChannels, { items: [{ id: 3n, name: 'general', isPinned: true }] });
  host.answer(archiveChannel, { message: 'ok' });
  await channels().fetchChannels();
  // The channel is read again after archiving, and the default reply has neither an archived nor a
  // pinned mark. Both must hold against it.
  await channels().archiveChannel(3);
  expect(getChannelState().cache.channel(3)).toMatchObject({ is_archived: true, is_pinned: true });
});

it('has archived a channel though it could not be read again', async () => {
  host.answer(listChannels, { items: [{ id: 3n, name: 'general' }] });
  host.answer(archiveChannel, { message: 'ok' });
  await channels().fetchChannels();
  // Refused only after the list was loaded, so that a known record exists that can be marked as
  // archived.
  host.refuse(getChannel, { kind: 'network', message: 'offline' });
  await channels().archiveChannel(3);
  expect(getChannelState().cache.channel(3)).toMatchObject({ name: 'general', is_archived: true });
});

it('lists the channels anew after a break of the connection, and says nothing when that fails', async () => {
  host.answer(listChannels, { items: [{ id: 1n, name: 'general' }] });
  reconnectRegistry.execute();
  await expect.poll(() => getChannelState().cache.channel(1)?.name).toBe('general');
  host.refuse(listChannels, { kind: 'network', message: 'offline' });
  host.called.length = 0;
  reconnectRegistry.execute();
  await expect.poll(() => host.called).toContain('ListChannels');
  expect(channels()).toMatchObject({ error: null, loading: false });
});

it('keeps the list when fetching it failed', async () => {
  host.answer(listChannels, { items: [{ id: 1n, name: 'general' }] });
  await channels().fetchChannels({ includeArchived: true });
  host.refuse(listChannels, { kind: 'http', status: 500, message: '' });
  await channels().fetchChannels();
  expect(channels()).toMatchObject({ error: 'Failed to fetch channels', loading: false });
  expect(getChannelState().cache.channels).toHaveLength(1);
});
