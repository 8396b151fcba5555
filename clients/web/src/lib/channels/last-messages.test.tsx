// @vitest-environment jsdom
import { getChannelState } from '@corvantile/desktop-adapter/service-registry.ts';
import { ChannelService } from '@corvantile/schema/channel';
import type { CachedChannel } from '@corvantile/state/channel/channel-records.ts';
import { renderHook } from '@testing-library/react';
import { expect, it } from 'vitest';
import { reconnectRegistry } from '@/lib/realtime/reconnect-registry.ts';
import { openScriptedWindow } from '@/lib/session/testing/scripted-host.ts';
import { handleMessageChange, useLastMessages } from './last-messages.ts';

const { listChannelMessages } = ChannelService.method;
const channel = (id: number, is_member = true) => ({ id, is_member }) as CachedChannel;
const last = (id: number) => getChannelState().cache.lastMessage(id)?.content_preview;

it('fetches the last message of each joined channel once, and retries after a failure', async () => {
  const host = await openScriptedWindow();
  const asked = () => host.requests(listChannelMessages).map(({ channelId }) => Number(channelId));
  const answer = (body: string) =>
    host.answer(listChannelMessages, ({ channelId }) => ({
      items: [{ id: channelId * 10n, channelId, body }],
      hasMore: true,
    }));
  answer('first');
  const { rerender } = renderHook(useLastMessages, { initialProps: [channel(1), channel(3, false)] });
  await expect.poll(() => last(1)).toBe('first');
  host.answer(listChannelMessages, () => {
    throw new Error(JSON.stringify({ kind: 'network', message: 'offline' }));
  });
  rerender([channel(1), channel(2)]);
  await expect.poll(asked).toEqual([1, 2]);
  answer('second');
  const listAgain = () => {
    rerender([channel(1), channel(2)]);
    return last(2);
  };
  await expect.poll(listAgain).toBe('second');
  expect(last(1)).toBe('first');

  // Two messages are edited: one that the list shows, and one that it doesn't.
  handleMessageChange(1, 10);
  handleMessageChange(2, 19);
  await expect.poll(() => last(1)).toBe('second');
  expect(asked()).toEqual([1, 2, 2, 1]);
});

it('fetches again after a reconnection that came while no list was shown', async () => {
  const host = await openScriptedWindow();
  const answer = (body: string) =>
    host.answer(listChannelMessages, { items: [{ id: 70n, channelId: 7n, body }], hasMore: true });
  answer('before');
  const list = renderHook(useLastMessages, { initialProps: [channel(7)] });
  await expect.poll(() => last(7)).toBe('before');
  list.unmount();
  answer('after');
  reconnectRegistry.execute();
  renderHook(useLastMessages, { initialProps: [channel(7)] });
  await expect.poll(() => last(7)).toBe('after');
});

it('does not show a message that was deleted while it was being fetched', async () => {
  const host = await openScriptedWindow();
  const slow = Promise.withResolvers<void>();
  host.answer(listChannelMessages, async () => {
    await slow.promise;
    return { items: [{ id: 90n, channelId: 9n, body: 'deleted' }] };
  });
  renderHook(useLastMessages, { initialProps: [channel(9)] });
  await expect.poll(() => host.called).toEqual(['ListChannelMessages']);
  handleMessageChange(9, 90);
  host.answer(listChannelMessages, { items: [{ id: 89n, channelId: 9n, body: 'there' }] });
  slow.resolve();
  await expect.poll(() => last(9)).toBe('there');
});
