// One channel, behind every screen that shows it: what it is, and what people do in it. Its messages: `use-conversation.ts`.
import { getChannelState } from '@corvantile/desktop-adapter/service-registry.ts';
import type { CachedChannel } from '@corvantile/state/channel/channel-records.ts';
import { useEffect, useMemo, useRef } from 'react';
import type { ChannelMessagePayload } from '@/lib/channels/channel-client.ts';
import {
  EMPTY_CACHE,
  INITIAL_MESSAGE_LIMIT,
  useChannelMessageStore,
} from '@/lib/channels/channel-message-store.ts';
import { useChannel, useChannelMembers, useChannelStore } from '@/lib/channels/channel-store.ts';
import { useMeshStore, useTopology } from '@/lib/mesh/mesh-store.ts';
import { useCurrentUser } from '@/lib/session/auth-store.ts';
import { sendInTurn } from './messages-on-their-way.ts';

const READ_BEFORE = 5;
const LARGEST_PAGE = 200;

/** So much that the first unread message is among them, and something that was read before it. */
function firstPageSize(channelId: number): number {
  const unread = getChannelState().cache.unreadCounts[channelId] ?? 0;
  return Math.min(Math.max(unread + READ_BEFORE, INITIAL_MESSAGE_LIMIT), LARGEST_PAGE);
}

/** Whoever is taken out of a private channel gets no more of it: what was known stays, and that they are outside now. */
function useOpenChannel(channelId: number): CachedChannel | undefined {
  const channel = useChannel(channelId);
  const known = useRef(channel);
  if (channel) known.current = channel;
  const last = known.current;
  return useMemo(
    () => channel ?? (last?.id === channelId ? { ...last, is_member: false } : undefined),
    [channel, last, channelId],
  );
}

export type ChannelChat = ReturnType<typeof useChannelChat>;

export function useChannelChat({ channelId }: { channelId: number }) {
  const currentUserId = useCurrentUser()?.id;
  const currentChannel = useOpenChannel(channelId);
  const topologyChannel = useTopology()?.channels.find((channel) => channel.id === channelId);
  const members = useChannelMembers(channelId);
  const load = useChannelMessageStore((state) => state.cache[channelId] ?? EMPTY_CACHE);
  const roleByUserId = useMemo(
    () => new Map(members.map((member) => [member.user_id, member.role])),
    [members],
  );

  useEffect(() => {
    const { fetchChannel, fetchMembers, setCurrentChannel } = useChannelStore.getState();
    setCurrentChannel(channelId);
    void fetchChannel(channelId);
    void fetchMembers(channelId);
    return () => {
      // The next one may be there already.
      if (getChannelState().cache.currentChannelId === channelId) setCurrentChannel(null);
    };
  }, [channelId]);

  const isOutside = currentChannel?.is_member === false;
  // Nothing tells of messages that were written while the user was outside: they are read when they come in.
  useEffect(() => {
    if (isOutside) return;
    void useChannelMessageStore.getState().fetchMessages(channelId, firstPageSize(channelId));
  }, [channelId, isOutside]);

  return {
    channelId,
    currentChannel,
    channelName: currentChannel?.name || topologyChannel?.name || 'Channel',
    agentCount: currentChannel?.agent_count ?? topologyChannel?.pod_keys.length ?? 0,
    messagesLoading: load.loading,
    loadingMore: load.loadingMore,
    messagesError: load.error,
    roleByUserId,
    currentUserId,
    handleRefresh: () => void useChannelMessageStore.getState().fetchMessages(channelId),
    handlePodsChanged() {
      useMeshStore.getState().fetchTopology();
      void useChannelStore.getState().fetchChannel(channelId);
    },
    /** These three reject when the service refused: the text must come back to its writer. */
    handleSendMessage: async (payload: ChannelMessagePayload) => {
      const { messages } = getChannelState().cache.messages(channelId);
      const onItsWay = { text: payload.source, after: messages.at(-1)?.id ?? 0 };
      await sendInTurn(channelId, onItsWay, () =>
        useChannelMessageStore.getState().sendMessage(channelId, payload),
      );
    },
    handleEditMessage: (messageId: number, payload: ChannelMessagePayload) =>
      useChannelMessageStore.getState().editMessage(channelId, messageId, payload),
    handleDeleteMessage: (messageId: number) =>
      useChannelMessageStore.getState().deleteMessage(channelId, messageId),
  };
}
