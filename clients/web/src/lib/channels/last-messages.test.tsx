// @vitest-environment jsdom
import { getChannelState } from '@corvantile/desktop-adapter/service-registry.ts';
import { ChannelService } from '@corvantile/schema/channel';
import type { CachedChannel } from '@corvantile/state/channel/channel-records.ts';
import { cleanup, renderHook } from '@testing-library/react';
import { afterEach, expect, it } from 'vitest';
import { reconnectRegistry } from '@/lib/realtime/reconnect-registry.ts';
import { openScriptedWindow, type ScriptedHost } from '@/lib/session/testing/scripted-host.ts';
import { handleMessageChange, useLastMessage, useMissedMessages } from './last-messages.ts';

/**
 * Renders the hooks of last-messages.ts against a scripted host, and compares the cached previews
 * and the order of the channels asked for. The rows and the sets of known and due channels belong
 * to the module and not to a component, so each test uses channel ids of its own.
 */
const { listChannelMessages } = ChannelService.method;
/**
 * The cast is enough because the hooks read just these three fields.
 */
const channel = (id: number, is_member = true, updated_at = '') =>
  ({ id, is_member, updated_at }) as CachedChannel;
const last = (id: number) => getChannelState().cache.lastMessage(id)?.content_preview;
const showRow = (shown: CachedChannel) => renderHook(() => useLastMessage(shown));
const askedOf = (host: ScriptedHost) =>
  host.requests(listChannelMessages).map(({ channelId }) => Number(channelId));

// Unmounting takes the rows out of the module's set. A row left there could be fetched again in
// the next test.
afterEach(cleanup);

it('fetches the last message of each joined channel in view once, and retries after a failure', async () => {
  const host = await openScriptedWindow();
  const asked = () => askedOf(host);
  const answer = (body: string) =>
    host.answer(listChannelMessages, ({ channelId }) => ({
      items: [{ id: channelId * 10n, channelId, body }],
      hasMore: true,
    }));
  answer('first');
  for (const shown of [channel(1), channel(3, false)]) showRow(shown);
  await expect.poll(() => last(1)).toBe('first');
  // The error must count as the service being out of reach, since a retry is scheduled only for
  // that.
  host.answer(listChannelMessages, () => {
    throw new Error(JSON.stringify({ kind: 'network', message: 'offline' }));
  });
  showRow(channel(2));
  await expect.poll(asked).toEqual([1, 2]);
  answer('second');
  // The retry comes after a delay, so the poll needs more than its default time.
  await expect.poll(() => last(2), { timeout: 10_000 }).toBe('second');
  expect(last(1)).toBe('first');

  // Two messages are edited: one that the list shows, and one that it doesn't.
  handleMessageChange(1, 10);
  // The cached message of channel 2 is 20, so a change of 19 is counted but fetches nothing. For
  // channel 1 the id 10 matches.
  handleMessageChange(2, 19);
  await expect.poll(() => last(1)).toBe('second');
  // Channel 2 appears twice because of its retry, and channel 1 again because of the edit. Channel
  // 3 is missing since the user hasn't joined it.
  expect(asked()).toEqual([1, 2, 2, 1]);
});

it('fetches after a reconnection what is in view, and what has changed in the meantime', async () => {
  const host = await openScriptedWindow();
  const at = (minute: number) => new Date(Date.UTC(2026, 0, 1, 9, minute)).toISOString();
  const answer = (body: string) =>
    host.answer(listChannelMessages, ({ channelId }) => ({
      items: [{ id: channelId * 10n, channelId, body, createdAt: at(0) }],
      hasMore: true,
    }));
  answer('before');
  const rows = [71, 72, 73].map((id) => showRow(channel(id, true, at(0))));
  await expect.poll(() => [71, 72, 73].map(last)).toEqual(['before', 'before', 'before']);
  for (const row of rows) row.unmount();

  answer('after');
  reconnectRegistry.execute();
  showRow(channel(71, true, at(0)));
  renderHook(() =>
    useMissedMessages([channel(71, true, at(0)), channel(72, true, at(5)), channel(73, true, at(0))]),
  );
  // 71 is fetched because its row is in view, and 72 because its channel changed five minutes
  // after the known message. 73 has no newer time and keeps its old text.
  await expect.poll(() => [71, 72, 73].map(last)).toEqual(['after', 'after', 'before']);
  expect(askedOf(host)).toEqual([71, 72, 73, 71, 72]);
});

it('does not show a message that was deleted while it was being fetched', async () => {
  const host = await openScriptedWindow();
  const slow = Promise.withResolvers<void>();
  host.answer(listChannelMessages, async () => {
    await slow.promise;
    return { items: [{ id: 90n, channelId: 9n, body: 'deleted' }] };
  });
  showRow(channel(9));
  await expect.poll(() => host.called).toEqual(['ListChannelMessages']);
  // Nothing is cached yet, so this only raises the channel's change count. When the reply arrives,
  // the differing count makes the channel due again.
  handleMessageChange(9, 90);
  // Set before the first reply is released, so that the second request already finds message 89.
  host.answer(listChannelMessages, { items: [{ id: 89n, channelId: 9n, body: 'there' }] });
  slow.resolve();
  await expect.poll(() => last(9)).toBe('there');
});
