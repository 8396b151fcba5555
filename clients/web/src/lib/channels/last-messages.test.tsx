// @vitest-environment jsdom
import { getChannelState } from '@corvantile/desktop-adapter/service-registry.ts';
import { ChannelService } from '@corvantile/schema/channel';
import type { CachedChannel } from '@corvantile/state/channel/channel-records.ts';
import { renderHook } from '@testing-library/react';
import { expect, it } from 'vitest';
import { openScriptedWindow } from '@/lib/session/testing/scripted-host.ts';
import { followMessageChange, useLastMessages } from './last-messages.ts';

const { listChannelMessages } = ChannelService.method;
const channel = (id: number, is_member = true) => ({ id, is_member }) as CachedChannel;
const last = (id: number) => getChannelState().cache.lastMessage(id)?.content_preview;

it('asks once for what was said last in each joined channel, and again for what could not be had', async () => {
  const host = await openScriptedWindow();
  const asked = () => host.requests(listChannelMessages).map(({ channelId, limit }) => [channelId, limit]);
  let text = 'first';
  host.answer(listChannelMessages, ({ channelId }) => {
    if (channelId === 2n && text === 'first') throw new Error('refused');
    return { items: [{ id: channelId * 10n, channelId, body: text }], hasMore: true };
  });
  const { rerender } = renderHook(useLastMessages, {
    initialProps: [channel(1), channel(2), channel(3, false)],
  });
  await expect.poll(() => last(1)).toBe('first');
  expect(asked()).toEqual([
    [1n, 1],
    [2n, 1],
  ]);
  text = 'second';
  rerender([channel(1), channel(2)]);
  await expect.poll(() => last(2)).toBe('second');
  expect(last(1)).toBe('first');

  // Somebody corrects the first message that is shown, and one that isn't.
  followMessageChange(1, 10);
  followMessageChange(2, 19);
  await expect.poll(() => last(1)).toBe('second');
  expect(asked().slice(2)).toEqual([
    [2n, 1],
    [1n, 1],
  ]);
});
