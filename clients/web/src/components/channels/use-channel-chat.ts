// The data and actions of a channel, for all screens that show one. The messages come from `use-conversation.ts`.
import { getChannelState } from '@corvantile/desktop-adapter/service-registry.ts';
import type { CachedChannel } from '@corvantile/state/channel/channel-records.ts';
import { useEffect, useMemo, useRef, useState } from 'react';
import type { ChannelMessagePayload } from '@/lib/channels/channel-client.ts';
import {
  EMPTY_CACHE,
  INITIAL_MESSAGE_LIMIT,
  LARGEST_MESSAGE_LIMIT,
  useChannelMessageStore,
} from '@/lib/channels/channel-message-store.ts';
import { useChannel, useChannelMembers, useChannelStore } from '@/lib/channels/channel-store.ts';
import { answerReaderQueries } from '@/lib/channels/read-elsewhere.ts';
import { enqueueSend } from '@/lib/drafts/send-queue.ts';
import { useMeshStore, useTopology } from '@/lib/mesh/mesh-store.ts';
import { useOnReturn } from '@/lib/realtime/use-on-return.ts';
import { currentOrgSlug, readCurrentUser, useCurrentUser } from '@/lib/session/auth-store.ts';

const READ_MESSAGES = 5;

/** Large enough for all unread messages and a few read ones before them. */
function firstPageSize(channelId: number): number {
  const unread = getChannelState().cache.unreadCounts[channelId] ?? 0;
  return Math.min(Math.max(unread + READ_MESSAGES, INITIAL_MESSAGE_LIMIT), LARGEST_MESSAGE_LIMIT);
}

/** When the user is removed from a private channel, the service no longer returns it: the last known version is shown then. */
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
  const [settledId, setSettledId] = useState<number>();
  const isAwaited = !currentChannel && settledId !== channelId;
  const load = useChannelMessageStore((state) => state.cache[channelId] ?? EMPTY_CACHE);
  const roleByUserId = useMemo(
    () => new Map(members.map((member) => [member.user_id, member.role])),
    [members],
  );

  useEffect(() => {
    const { fetchChannel, setCurrentChannel } = useChannelStore.getState();
    setCurrentChannel(channelId);
    void fetchChannel(channelId).then(() => setSettledId(channelId));
    return () => {
      // Another channel may already be open.
      if (getChannelState().cache.currentChannelId === channelId) setCurrentChannel(null);
    };
  }, [channelId]);

  useEffect(() => answerReaderQueries(channelId), [channelId]);

  const isMember = currentChannel?.is_member !== false;
  // Only members get the events of a channel.
  useOnReturn(() => useChannelStore.getState().fetchChannel(channelId), !isMember);
  // biome-ignore lint/correctness/useExhaustiveDependencies: fetches again when the user joins
  useEffect(() => {
    void useChannelStore.getState().fetchMembers(channelId);
    void useChannelMessageStore.getState().fetchMessages(channelId, firstPageSize(channelId));
  }, [channelId, isMember]);

  return {
    channelId,
    currentChannel,
    /** The channel is being loaded. */
    isAwaited,
    channelName: currentChannel?.name || topologyChannel?.name || (isAwaited ? '' : 'Channel'),
    agentCount: currentChannel?.agent_count ?? topologyChannel?.pod_keys.length ?? 0,
    messagesLoading: load.loading,
    loadingMore: load.loadingMore,
    messagesError: load.error,
    roleByUserId,
    currentUserId,
    handleRefresh() {
      void useChannelMessageStore.getState().fetchMessages(channelId);
      if (!currentChannel) void useChannelStore.getState().fetchChannel(channelId);
    },
    handlePodsChanged() {
      useMeshStore.getState().fetchTopology();
      void useChannelStore.getState().fetchChannel(channelId);
    },
    /** These three reject on failure, so that the text is returned to the user. */
    handleSendMessage: async (payload: ChannelMessagePayload, draftId: string) => {
      const orgSlug = currentOrgSlug();
      await enqueueSend(`channel ${channelId}`, async () => {
        // While the message was queued, another user may have signed in: it must not be sent in their name.
        if (readCurrentUser()?.id !== currentUserId)
          throw new Error('Signed out before the message was sent');
        const { sendMessage } = useChannelMessageStore.getState();
        await sendMessage(channelId, payload, undefined, orgSlug, draftId);
      });
    },
    handleEditMessage: (messageId: number, payload: ChannelMessagePayload) =>
      useChannelMessageStore.getState().editMessage(channelId, messageId, payload),
    handleDeleteMessage: (messageId: number) =>
      useChannelMessageStore.getState().deleteMessage(channelId, messageId),
  };
}
