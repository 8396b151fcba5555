// @vitest-environment jsdom
import { getChannelState } from '@corvantile/desktop-adapter/service-registry.ts';
import { ChannelService } from '@corvantile/schema/channel';
import { act, renderHook } from '@testing-library/react';
import { expect, it } from 'vitest';
import { useChannelStore } from '@/lib/channels/channel-store.ts';
import { openScriptedWindow } from '@/lib/session/testing/scripted-host.ts';
import { useChannelChat } from './use-channel-chat.ts';

/**
 * Runs `useChannelChat` against a scripted host, whose answers each test replaces midway to see
 * what the hook fetches again. Results arrive asynchronously, so the tests poll the cache or the
 * hook's result.
 */
const { getChannel, listChannelMembers, listChannelMessages } = ChannelService.method;

it('loads the messages that were sent while the user was not a member', async () => {
  const host = await openScriptedWindow();
  host.answer(listChannelMembers, {});
  // Sets the membership that the service reports and fetches the channel, so the hook sees
  // `is_member` change.
  const enter = (isMember: boolean) => {
    host.answer(getChannel, ({ id }) => ({ id, name: 'plans', isMember }));
    return useChannelStore.getState().fetchChannel(1);
  };
  const say = (...ids: bigint[]) =>
    host.answer(listChannelMessages, { items: ids.map((id) => ({ id, channelId: 1n, body: `${id}` })) });
  const texts = () =>
    getChannelState()
      .cache.messages(1)
      .messages.map(({ body }) => body);
  say(1n);
  await enter(true);
  renderHook(() => useChannelChat({ channelId: 1 }));
  await expect.poll(texts).toEqual(['1']);

  await enter(false);
  // Message 2 exists only in the scripted answer and no event announces it, so it reaches the
  // cache only through another fetch.
  say(1n, 2n);
  await enter(true);
  await expect.poll(texts).toEqual(['1', '2']);
});

it('retrying the messages also fetches a channel that could not be loaded', async () => {
  const host = await openScriptedWindow();
  const busy = { kind: 'http', status: 503, message: 'busy' } as const;
  for (const method of [getChannel, listChannelMembers, listChannelMessages]) host.refuse(method, busy);
  const { result } = renderHook(() => useChannelChat({ channelId: 2 }));
  // Waits until the first load has failed. If the answers changed earlier, that load could succeed
  // without a retry.
  await expect.poll(() => result.current.messagesError).toBeTruthy();
  host.answer(listChannelMessages, {});
  host.answer(getChannel, ({ id }) => ({ id, name: 'plans', memberCount: 4n }));
  // `handleRefresh` fetches the channel only while there is none, which holds here because
  // `getChannel` was refused.
  act(result.current.handleRefresh);
  await expect.poll(() => result.current.currentChannel?.member_count).toBe(4);
});
