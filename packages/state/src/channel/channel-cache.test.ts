/*
 * Checks `ChannelCache` in both of its roles: the core, which hears realtime events, and a window,
 * which follows the core's snapshots and fetches pages itself. Replies and requests go in as
 * encoded messages from the small helpers, events as plain objects, and the results are read back
 * as ids, counts and previews. Many cases deliver the same facts late, twice or in the wrong
 * order. There `askedAt` decides what wins: 0 means that a reply was asked for before any event, a
 * later time that it already knows of them.
 */
import type { MessageInitShape } from '@bufbuild/protobuf';
import {
  type ChannelMessageSchema,
  ListChannelMessagesResponseSchema,
  ListChannelsResponseSchema,
} from '@corvantile/schema/channel';
import {
  ApplyChannelMessageEditedEventRequestSchema,
  ApplyIncomingChannelMessageRequestSchema,
  InsertChannelMessageRequestSchema,
  MessagePreviewSchema,
  PatchChannelMemberCountRequestSchema,
  ReplaceChannelUnreadCountsRequestSchema,
} from '@corvantile/schema/channel_state';
import { describe, expect, it, vi } from 'vitest';
import { decodeMessage, encodeMessage } from '../messages/encoded.ts';
import { ChannelCache } from './channel-cache.ts';

/**
 * Some tests write it as '12' or 12n instead: every kind of id has to reach the same channel.
 */
const CHANNEL = 12;

/**
 * Ids go from old to new, as the cache takes the last item for the newest message. `hasMore` is
 * about messages older than the first.
 */
const page = (ids: number[], hasMore = true) =>
  encodeMessage(ListChannelMessagesResponseSchema, {
    items: ids.map((id) => ({ id: BigInt(id), channelId: BigInt(CHANNEL), body: `m${id}` })),
    hasMore,
  });
const insert = (id: number) =>
  encodeMessage(InsertChannelMessageRequestSchema, {
    channelId: BigInt(CHANNEL),
    message: { id: BigInt(id), body: `m${id}` },
  });
const unread = (fields: MessageInitShape<typeof ReplaceChannelUnreadCountsRequestSchema>) =>
  encodeMessage(ReplaceChannelUnreadCountsRequestSchema, fields);
const ids = (cache: ChannelCache) => cache.messages(CHANNEL).messages.map((message) => message.id);
/**
 * Takes the path of a realtime event, so unlike `insert` it also counts the message as unread.
 * Fields have the names of the event's JSON, such as `sender_user_id`.
 */
const arrives = (cache: ChannelCache, message: MessageInitShape<typeof ChannelMessageSchema> | object) =>
  cache.applyEvent({ type: 'channel:message', data: { channel_id: CHANNEL, message } });

it('lists a message once, whether the event or the reply came first', () => {
  const cache = new ChannelCache('window');
  const incoming = encodeMessage(ApplyIncomingChannelMessageRequestSchema, {
    channelId: BigInt(CHANNEL),
    message: { id: 1n },
  });
  expect(cache.applyIncomingMessage(incoming)).toBe(true);
  // The result tells whether the message was new, so a second delivery must give false.
  expect(cache.applyIncomingMessage(incoming)).toBe(false);
  cache.insertMessage(insert(1));
  expect(ids(cache)).toEqual([1]);
  // Only `applyEvent` assumes history before the first message it brings. One that comes by
  // request leaves `hasMore` false.
  expect(cache.messages(CHANNEL).hasMore).toBe(false);
});

it('takes a page that was written before a correction and a deletion with both of them', () => {
  for (const holder of ['core', 'window'] as const) {
    const cache = new ChannelCache(holder);
    // Taken before the events, so that both pages below count as older than the correction and the
    // deletion.
    const askedAt = Date.now();
    const data = { channel_id: CHANNEL, message: { id: 2, body: 'corrected' } };
    // Neither message 2 nor message 3 is loaded yet. The cache has to remember both events until a
    // page brings the messages.
    cache.applyEvent({ type: 'channel:message_edited', data });
    cache.applyEvent({ type: 'channel:message_deleted', data: { channel_id: CHANNEL, message_id: 3 } });
    // Another page doesn't make the event forgotten.
    cache.applyFetchedMessages(CHANNEL, page([4, 5]), askedAt);
    cache.applyFetchedMessagesPrepend(CHANNEL, page([1, 2, 3]), askedAt);
    const { messages } = cache.messages(CHANNEL);
    expect(messages.map(({ id, body }) => `${id} ${body}`)).toEqual(['1 m1', '2 corrected', '4 m4', '5 m5']);
  }
});

it('puts the missing messages of an older page in front', () => {
  const cache = new ChannelCache('window');
  cache.applyFetchedMessages(CHANNEL, page([4, 5]));
  // Message 4 is in both pages and must not be listed twice. The older page also decides
  // `hasMore`, which goes from true to false.
  cache.applyFetchedMessagesPrepend('12', page([2, 3, 4], false));
  expect(ids(cache)).toEqual([2, 3, 4, 5]);
  expect(cache.messages(12n).hasMore).toBe(false);
});

it('applies a snapshot of one message to a long conversation, and keeps the rest', () => {
  const [core, window, late] = [
    new ChannelCache('core'),
    new ChannelCache('window'),
    new ChannelCache('window'),
  ];
  core.applyFetchedMessages(CHANNEL, page([1, 2, 3, 4], false));
  window.setMessages(CHANNEL, core.messagesJson(CHANNEL), false);
  const follow = (messageId: number, cache: ChannelCache) => {
    // With a message id the core writes out only the surroundings of that message, not the whole
    // conversation.
    const snapshot = JSON.parse(core.messagesJson(CHANNEL, messageId));
    cache.setMessages(CHANNEL, snapshot, snapshot.has_more);
    return snapshot.messages.length;
  };
  arrives(core, { id: 5, body: 'm5' });
  // The 2 are message 5 and its neighbour 4. The window already holds the start of the channel, so
  // a partial snapshot must not set `hasMore` and make it load older pages again.
  expect([follow(5, window), ids(window), window.messages(CHANNEL).hasMore]).toEqual([
    2,
    [1, 2, 3, 4, 5],
    false,
  ]);
  core.applyEvent({ type: 'channel:message_deleted', data: { channel_id: CHANNEL, message_id: 3 } });
  follow(3, window);
  expect(ids(window)).toEqual([1, 2, 4, 5]);
  // A window that holds nothing of the channel loads the rest as older pages.
  follow(5, late);
  expect([ids(late), late.messages(CHANNEL).hasMore]).toEqual([[4, 5], true]);
});

it('keeps a message object, and with it its row on screen, when a snapshot repeats it', () => {
  const [core, window] = [new ChannelCache('core'), new ChannelCache('window')];
  core.applyFetchedMessages(CHANNEL, page([1, 2]));
  window.setMessages(CHANNEL, core.messagesJson(CHANNEL), true);
  const before = window.messages(CHANNEL).messages;
  arrives(core, { id: 3, body: 'new' });
  window.setMessages(CHANNEL, core.messagesJson(CHANNEL), true);
  const after = window.messages(CHANNEL).messages;
  expect(after).toHaveLength(3);
  // Compared with `===`, because parsing the JSON makes new objects each time: equal copies would
  // pass `toEqual` and still count as changed rows.
  expect(after.slice(0, 2).every((message, position) => message === before[position])).toBe(true);
});

it('shows a message whose content is broken by its text', () => {
  const cache = new ChannelCache('core');
  arrives(cache, { id: 1, body: 'still here', content_json: '{"oops', mentions_json: '[]' });
  expect(cache.messages(CHANNEL).messages[0]).toMatchObject({ body: 'still here' });
  expect(cache.messages(CHANNEL).messages[0]?.content).toBeUndefined();
});

it('changes an edited message in place', () => {
  const cache = new ChannelCache('window');
  cache.applyFetchedMessages(CHANNEL, page([1, 2]));
  const edit = {
    channelId: BigInt(CHANNEL),
    messageId: 1n,
    body: 'better',
    content: '{"a":1}',
    editedAt: 'now',
  };
  cache.applyMessageEdited(encodeMessage(ApplyChannelMessageEditedEventRequestSchema, edit));
  expect(cache.messages(CHANNEL).messages).toMatchObject([
    { id: 1, body: 'better', content: { a: 1 }, edited_at: 'now' },
    { id: 2, body: 'm2' },
  ]);
});

describe('an unread summary', () => {
  it('that was written before a reading brings no badge back', () => {
    const cache = new ChannelCache('window');
    cache.replaceUnreadCounts(unread({ counts: { 12: 3, 13: 1 }, lastRead: { 12: 5n, 13: 2n } }));
    cache.advanceLastRead(CHANNEL, 8);
    cache.clearUnread(CHANNEL);
    // Its cursor for channel 12 is 5, behind the 8 that was read here, so its count, mention and
    // mark for 12 are all out of date. For 13 the cursors agree, and the new count of 2 is taken.
    const before = { counts: { 12: 3, 13: 2 }, mentions: { 12: 1 }, manuallyUnread: { 12: true } };
    cache.replaceUnreadCounts(unread({ ...before, lastRead: { 12: 5n, 13: 2n } }));
    expect([cache.unreadCounts, cache.mentionCounts, cache.markedUnread.size]).toEqual([{ 13: 2 }, {}, 0]);
    // A cursor equal to the own one is not out of date: the 1 was written after message 8 had been
    // read. Channel 13 is missing from this summary and loses its count.
    cache.replaceUnreadCounts(unread({ counts: { 12: 1 }, lastRead: { 12: 8n } }));
    expect(cache.unreadCounts).toEqual({ 12: 1 });
  });

  it('that was asked for before a message came doesn’t take it from the count', () => {
    const cache = new ChannelCache('core');
    arrives(cache, { id: 1, sender_user_id: 8 });
    // Asked for at time 0, before the message arrived, so its silence about channel 12 proves
    // nothing.
    cache.replaceUnreadCounts(unread({}), 0);
    expect(cache.unreadCounts).toEqual({ 12: 1 });
    // The added millisecond puts the request after the arrival even if both fall into the same
    // one. Now the empty summary is right.
    cache.replaceUnreadCounts(unread({}), Date.now() + 1);
    expect(cache.unreadCounts).toEqual({});
  });

  it('counts for the next user who signs in, regardless of what the former one had read', () => {
    const cache = new ChannelCache('window');
    cache.advanceLastRead(CHANNEL, 9);
    // If the cursor 9 outlived this call, the next summary with its 5 would look out of date and
    // its 4 unread messages would be lost.
    cache.clear();
    cache.replaceUnreadCounts(unread({ counts: { 12: 4 }, lastRead: { 12: 5n } }));
    expect([cache.unreadCounts, cache.getLastReadId(CHANNEL)]).toEqual([{ 12: 4 }, 5]);
  });

  it('passes the read state on to another window', () => {
    const [core, window] = [new ChannelCache('core'), new ChannelCache('window')];
    core.replaceUnreadCounts(
      unread({ counts: { 12: 3 }, mentions: { 12: 1 }, lastRead: { 12: 5n }, manuallyUnread: { 13: true } }),
    );
    // The core passes its state on in the same form as the service's summary, so a window needs
    // only one way to read it.
    window.replaceUnreadCounts(core.readStateBytes());
    expect([window.unreadCounts, window.mentionCounts]).toEqual([{ 12: 3 }, { 12: 1 }]);
    expect([window.getLastReadId(12), [...window.markedUnread]]).toEqual([5, [13]]);
  });
});

it('gives the same empty lists for a channel of which nothing was fetched', () => {
  const cache = new ChannelCache('window');
  // Identity matters here: a new empty list on each call would pass `toEqual`.
  expect(cache.members(CHANNEL)).toBe(cache.members(CHANNEL));
  expect(cache.pods(CHANNEL)).toBe(cache.pods(CHANNEL));
});

it('puts a message that was written before the user’s own, but arrived after it, in its place', () => {
  const cache = new ChannelCache('core');
  cache.applyFetchedMessages(CHANNEL, page([1, 2]));
  // The user's own message 4 is listed first, and 3 comes later. Order follows the ids, not the
  // arrival.
  cache.insertMessage(insert(4));
  arrives(cache, { id: 3 });
  expect(ids(cache)).toEqual([1, 2, 3, 4]);
});

it('moves the last-read cursor only forward', () => {
  const cache = new ChannelCache('window');
  expect(cache.getLastReadId(CHANNEL)).toBe(-1);
  // A cursor of 0 is an answer, that nothing has been read, and has to replace the -1 for "never
  // fetched".
  cache.replaceUnreadCounts(unread({ lastRead: { 12: 0n, 13: 5n } }));
  expect(cache.getLastReadId(CHANNEL)).toBe(0);
  cache.advanceLastRead(CHANNEL, 9);
  cache.advanceLastRead(CHANNEL, 3);
  cache.replaceUnreadCounts(unread({ lastRead: { 12: 7n } }));
  // A summary that leaves a channel out doesn't reset its cursor: 13 keeps its 5, and 12 stays at
  // 9 despite the 3 and the 7.
  cache.replaceUnreadCounts(unread({}));
  expect([cache.getLastReadId(12), cache.getLastReadId('13')]).toEqual([9, 5]);
});

it('counts unread messages of listed channels only, and forgets them when they are read', () => {
  const cache = new ChannelCache('window');
  cache.applyFetchedChannels(
    encodeMessage(ListChannelsResponseSchema, { items: [{ id: 12n, memberCount: 2n }] }),
  );
  cache.replaceUnreadCounts(unread({ counts: { 12: 3, 99: 40 }, manuallyUnread: { 12: true, 99: false } }));
  // Channel 99 isn't listed, so its 40 stay out of the total. An entry of `false` is no mark
  // either.
  expect(cache.totalUnreadCount()).toBe(3);
  expect([...cache.markedUnread]).toEqual([12]);
  cache.clearUnread(12n);
  expect(cache.totalUnreadCount()).toBe(0);
  expect(cache.markedUnread.size).toBe(0);

  // 2 - 5 would be -3; the count stops at 0.
  const leave = { channelId: 12n, delta: -5 };
  cache.patchMemberCount(encodeMessage(PatchChannelMemberCountRequestSchema, leave));
  expect(cache.channel(12)?.member_count).toBe(0);
});

it.each([
  [{ senderUser: { id: 1n, username: 'ada', name: 'Ada' } }, 'Ada'],
  [{ senderUser: { id: 1n, username: 'ada' } }, 'ada'],
  [{ senderPodInfo: { podKey: 'pod-1', alias: 'docs' } }, 'docs'],
  [{ senderPodInfo: { podKey: 'pod-1' } }, 'pod-1'],
  [{}, ''],
])('previews the newest message of %o as from "%s"', (sender, senderName) => {
  const cache = new ChannelCache('window');
  expect(cache.lastMessageBytes(CHANNEL)).toHaveLength(0);
  // Longer than a preview, which is cut after 80 characters.
  const message = { id: 1n, body: 'x'.repeat(100), ...sender };
  cache.insertMessage(encodeMessage(InsertChannelMessageRequestSchema, { channelId: 12n, message }));
  const preview = decodeMessage(MessagePreviewSchema, cache.lastMessageBytes(CHANNEL));
  expect(preview).toMatchObject({ senderName, contentPreview: 'x'.repeat(80) });
});

it('counts, in the core, what others write elsewhere, and forgets mentions with the rest', () => {
  const cache = new ChannelCache('core');
  cache.setCurrentUser(7);
  arrives(cache, { id: 1, sender_user_id: 7 });
  arrives(cache, { id: 2, sender_user_id: 8 });
  arrives(cache, { id: 2, sender_user_id: 8 });
  arrives(cache, { id: 3, sender_pod: 'p', mentions_json: '{"users":[7]}' });
  arrives(cache, { id: 4, sender_user_id: 8, mentions_json: '{"users":[8]}' });
  arrives(cache, { id: 9, message_type: 'system', body: 'Ada joined' });
  // Unread are 2, 3 and 4. Message 1 is the user's own, the second delivery of 2 isn't new, and 9
  // is a notice. Only 3 mentions user 7; the mention in 4 is for user 8.
  expect([cache.unreadCounts[CHANNEL], cache.mentionCounts[CHANNEL]]).toEqual([3, 1]);
  cache.clearUnread(CHANNEL);
  expect([cache.unreadCountsJson(), cache.mentionCountsJson()]).toEqual(['{}', '{}']);
  cache.setShownChannels([CHANNEL]);
  arrives(cache, { id: 5, sender_user_id: 8 });
  expect(cache.unreadCounts).toEqual({});
});

it('merges pages in the core: a second window’s first page doesn’t shorten the history of others', () => {
  const cache = new ChannelCache('core');
  cache.applyFetchedMessages(CHANNEL, page([4, 5, 6]));
  cache.applyFetchedMessagesPrepend(CHANNEL, page([1, 2, 3], false));
  arrives(cache, { id: 7 });
  // The page of another window: asked for before 7 arrived, and without 5, which was deleted.
  cache.applyFetchedMessages(CHANNEL, page([4, 6]), 0);
  // The page reaches from 4 to 6 without 5, so 5 is gone. 7 arrived after the page was asked for
  // and stays, as do 1 to 3, which lie before the page.
  expect(ids(cache)).toEqual([1, 2, 3, 4, 6, 7]);
  // The late page says that there is more before 4, but the core has already loaded back to the
  // beginning.
  expect(cache.messages(CHANNEL).hasMore).toBe(false);
});

it('keeps only the newest messages of a channel that is not on show, in the core and in a window', () => {
  const core = new ChannelCache('core');
  const window = new ChannelCache('window');
  const arrive = (from: number, to: number) => {
    for (let id = from; id <= to; id++) {
      arrives(core, { id });
      const { messages, has_more } = JSON.parse(core.messagesJson(CHANNEL, id));
      // `continues` is set by hand: true from the second message on, since the first has nothing
      // to follow.
      window.setMessages(CHANNEL, { messages, continues: id > 1 }, has_more);
    }
  };
  core.setShownChannels([CHANNEL]);
  window.setCurrentChannel(CHANNEL);
  arrive(1, 1000);
  for (const cache of [core, window]) expect(ids(cache)).toHaveLength(1000);
  // Hiding alone drops nothing. The cache shortens the list when the next message or snapshot
  // comes in, hence the second thousand.
  core.setShownChannels([]);
  window.setCurrentChannel(null);
  arrive(1001, 2000);
  for (const cache of [core, window]) {
    expect(ids(cache).length).toBeLessThanOrEqual(200);
    expect(ids(cache).at(-1)).toBe(2000);
    // What was dropped must be loadable again as older pages.
    expect(cache.messages(CHANNEL).hasMore).toBe(true);
  }
});

it('drops old messages when those in between are missing', () => {
  const cache = new ChannelCache('core');
  cache.applyFetchedMessages(CHANNEL, page([1, 2], false));
  // Nothing links 2 to 8, and the page says that there is more before it. Keeping 1 and 2 would
  // hide the gap, so they go and `hasMore` turns true.
  cache.applyFetchedMessages(CHANNEL, page([8, 9]));
  expect(ids(cache)).toEqual([8, 9]);
  expect(cache.messages(CHANNEL).hasMore).toBe(true);

  // Also when an event has brought the newest one already.
  arrives(cache, { id: 20 });
  // The page shares message 20 with the list, but 20 came by event and says nothing of what lies
  // between 9 and 19. So 8 and 9 have to go.
  cache.applyFetchedMessages(CHANNEL, page([19, 20]));
  expect(ids(cache)).toEqual([19, 20]);
});

it('assumes that there is history before a message that just arrived', () => {
  const cache = new ChannelCache('core');
  arrives(cache, { id: 5 });
  expect(cache.messages(CHANNEL).hasMore).toBe(true);
  cache.applyEvent({ type: 'channel:message_deleted', data: { channel_id: '12', message_id: '5' } });
  expect(ids(cache)).toEqual([]);
});

describe('a page that was written before an event and arrives after it', () => {
  it.each(['window', 'core'] as const)('doesn’t undo what a %s has heard', (holder) => {
    const cache = new ChannelCache(holder);
    const core = new ChannelCache('core');
    core.applyFetchedMessages(CHANNEL, page([1, 2, 3]));
    const events = [
      { type: 'channel:message', data: { channel_id: CHANNEL, message: { id: 4, body: 'm4' } } },
      { type: 'channel:message_edited', data: { channel_id: CHANNEL, message: { id: 3, body: 'better' } } },
      { type: 'channel:message_deleted', data: { channel_id: CHANNEL, message_id: 2 } },
    ];
    cache.applyFetchedMessages(CHANNEL, page([1, 2, 3]), 0);
    for (const event of events) {
      // The core hears the event itself; a window learns of it from the core's snapshot. Both must
      // end up with the same list.
      if (holder === 'core') cache.applyEvent(event);
      core.applyEvent(event);
      if (holder === 'window') cache.setMessages(CHANNEL, core.messagesJson(CHANNEL), true);
    }
    // The same old page once more: it must not drop 4, restore the old text of 3 or bring back 2.
    cache.applyFetchedMessages(CHANNEL, page([1, 2, 3]), 0);
    expect(cache.messages(CHANNEL).messages.map(({ body }) => body)).toEqual(['m1', 'better', 'm4']);
  });

  it('removes what was deleted while no events came', () => {
    // Fixes the arrival of message 3 at 1000, so that the page asked for at 2000 is surely later.
    // A message missing from a later page was deleted, not overlooked.
    vi.useFakeTimers({ toFake: ['Date'], now: 1000 });
    const cache = new ChannelCache('core');
    arrives(cache, { id: 3 });
    cache.applyFetchedMessages(CHANNEL, page([1, 2]), 2000);
    expect(ids(cache)).toEqual([1, 2]);
    vi.useRealTimers();
  });
});

it('keeps a page that the core doesn’t have yet when a snapshot comes', () => {
  vi.useFakeTimers({ toFake: ['Date'], now: 1000 });
  const [core, window] = [new ChannelCache('core'), new ChannelCache('window')];
  const snapshot = () => {
    const { has_more } = JSON.parse(core.messagesJson(CHANNEL));
    window.setMessages(CHANNEL, core.messagesJson(CHANNEL), has_more);
  };
  window.applyFetchedMessages(CHANNEL, page([1, 2]));
  // The core has no messages yet. Its empty snapshot must not wipe out the page that the window
  // has just fetched.
  snapshot();
  arrives(core, { id: 3 });
  snapshot();
  expect(ids(window)).toEqual([1, 2, 3]);

  // Later the core knows better: here it has missed messages, and older ones load again.
  vi.setSystemTime(60_000);
  // The same snapshot as before, and only the clock has moved. The window's own page is no longer
  // recent enough to hold out against it.
  snapshot();
  expect(ids(window)).toEqual([3]);
  vi.useRealTimers();
});

it('previews the newest message of a channel that is not loaded, until a newer one is or it is deleted', () => {
  const cache = new ChannelCache('window');
  const last = () => cache.lastMessage(CHANNEL)?.content_preview;
  cache.applyFetchedMessages(CHANNEL, page([4, 5]));
  cache.applyNewestMessage(CHANNEL, page([7]));
  // Message 7 serves the preview only. Listed behind 5 it would hide that 6 may be missing.
  expect([last(), ids(cache)]).toEqual(['m7', [4, 5]]);
  cache.removeMessage(CHANNEL, 7);
  // With 7 deleted, the preview falls back to the newest message of the loaded list.
  expect(last()).toBe('m5');
  cache.applyNewestMessage(CHANNEL, page([7]));
  cache.insertMessage(insert(8));
  expect(last()).toBe('m8');
});
