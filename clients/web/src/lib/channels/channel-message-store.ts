// The messages of channels and their read state. Both are in the channel state; the store has the loading state of each
// channel and two ticks, one for the messages and one for the read state.

import { getChannelState } from '@corvantile/desktop-adapter/service-registry.ts';
import { logger } from '@corvantile/desktop-adapter/window-logger.ts';
import { ListChannelMessagesResponseSchema } from '@corvantile/schema/channel';
import {
  ApplyChannelMessageEditedEventRequestSchema,
  ApplyIncomingChannelMessageRequestSchema,
  InsertChannelMessageRequestSchema,
  ReplaceChannelUnreadCountsRequestSchema,
} from '@corvantile/schema/channel_state';
import { type MessagesView, NO_MESSAGES } from '@corvantile/state/channel/channel-messages.ts';
import {
  type CachedChannelMessage,
  channelMessageToProto,
} from '@corvantile/state/channel/channel-records.ts';
import type { ChannelCounts } from '@corvantile/state/channel/read-state.ts';
import { decodeMessage, encodeMessage } from '@corvantile/state/messages/encoded.ts';
import { isServiceAway } from '@corvantile/state/service-error/service-error.ts';
import { create } from 'zustand';
import { errorMessageOr, loadFailureText } from '@/lib/errors/api-error.ts';
import { onceATick } from '@/lib/realtime/once-a-tick.ts';
import { reconnectRegistry } from '@/lib/realtime/reconnect-registry.ts';
import { latestOnly, whileOrgStays } from '@/lib/requests/latest-only.ts';
import { type Id, id64 } from '@/lib/requests/service-call.ts';
import { currentOrgSlug, readCurrentUser } from '@/lib/session/auth-store.ts';
import { registerOrgScopedReset } from '@/lib/workspace/org-scoped-resets.ts';
import {
  type ChannelMessagePayload,
  deleteChannelMessage,
  editChannelMessage,
  getChannelUnreadCounts,
  listChannelMessagesRaw,
  markChannelRead,
  markChannelUnread,
  muteChannel,
  pinChannel,
  sendChannelMessage,
} from './channel-client.ts';

/** How far a channel's messages are loaded. */
export interface MessageLoadState {
  loading: boolean;
  loadingMore: boolean;
  /** Why the first page failed. */
  error: string | null;
}

/** An edit of a message, from a reply or an event. */
export interface MessageEdit {
  id: number;
  body: string;
  content?: unknown;
  mentions?: Record<string, unknown>;
  edited_at?: string;
}

export interface ChannelMessageState {
  /** Loading states by channel id, of a limited number of channels. */
  cache: Readonly<Record<number, MessageLoadState>>;
  _messagesTick: number;
  _unreadTick: number;

  /** The first page, or with `beforeId` the page of older messages. Never rejects. */
  fetchMessages(channelId: number, limit?: number, beforeId?: number): Promise<void>;
  /**
   * Resolves with the message as stored, and rejects if it could not be sent. Pass `orgSlug` for a queued message, which may
   * be sent after the user has changed the organisation.
   */
  sendMessage(
    channelId: number,
    payload: ChannelMessagePayload,
    podKey?: string,
    orgSlug?: string,
    draftId?: string,
  ): Promise<CachedChannelMessage>;
  editMessage(channelId: number, messageId: number, payload: ChannelMessagePayload): Promise<void>;
  deleteMessage(channelId: number, messageId: number): Promise<void>;
  removeMessage(channelId: number, messageId: number): void;
  fetchUnreadCounts(): Promise<void>;
  markRead(channelId: number, messageId: number): Promise<void>;
  muteChannel(channelId: number, muted: boolean): Promise<void>;
  pinChannel(channelId: number, pinned: boolean): Promise<void>;
  markUnread(channelId: number): Promise<void>;

  // For callers outside this repository:
  addMessage(channelId: number, message: CachedChannelMessage): void;
  updateMessage(channelId: number, edit: MessageEdit): void;
  incrementUnread(channelId: number): void;
  clearChannelUnread(channelId: number): void;
}

export const INITIAL_MESSAGE_LIMIT = 20;
export const LOAD_MORE_MESSAGE_LIMIT = 30;
/** The largest page that the service returns. */
export const LARGEST_MESSAGE_LIMIT = 200;
export const MAX_CACHED_CHANNELS = 20;
export const EMPTY_CACHE: MessageLoadState = { loading: false, loadingMore: false, error: null };
export const EMPTY_VIEW: MessagesView = NO_MESSAGES;

/** Changes the loading state of one channel. Beyond the limit, the channels with the smallest ids are dropped. */
export function withLoadState(
  cache: ChannelMessageState['cache'],
  channelId: number,
  change: Partial<MessageLoadState>,
): ChannelMessageState['cache'] {
  const next: Record<number, MessageLoadState> = {
    ...cache,
    [channelId]: { ...(cache[channelId] ?? EMPTY_CACHE), ...change },
  };
  const others = Object.keys(next)
    .map(Number)
    .filter((id) => id !== channelId)
    .sort((a, b) => a - b);
  for (const id of others.slice(0, Math.max(0, others.length + 1 - MAX_CACHED_CHANNELS))) delete next[id];
  return next;
}

export async function dispatchInsertMessage(channelId: Id, message: CachedChannelMessage): Promise<void> {
  const fields = { channelId: id64(channelId), message: channelMessageToProto(message) };
  await getChannelState().insert_channel_message(encodeMessage(InsertChannelMessageRequestSchema, fields));
}

// The channel state applies these before it returns, so stores don't wait for their promises.

/** Resolves with whether the message was new. */
export function dispatchIncomingMessage(message: CachedChannelMessage): Promise<boolean> {
  const fields = { channelId: id64(message.channel_id), message: channelMessageToProto(message) };
  return getChannelState().apply_incoming_channel_message(
    encodeMessage(ApplyIncomingChannelMessageRequestSchema, fields),
  );
}

export async function dispatchMessageEdited(channelId: Id, edit: MessageEdit): Promise<void> {
  const mentions = Object.entries(edit.mentions ?? {}).map(([key, value]) => [
    key,
    typeof value === 'string' ? value : JSON.stringify(value),
  ]);
  const fields = {
    channelId: id64(channelId),
    messageId: id64(edit.id),
    body: edit.body,
    content: edit.content === undefined ? undefined : JSON.stringify(edit.content),
    mentions: Object.fromEntries(mentions),
    editedAt: edit.edited_at ?? '',
  };
  await getChannelState().apply_channel_message_edited_event(
    encodeMessage(ApplyChannelMessageEditedEventRequestSchema, fields),
  );
}

/** Adds name and picture to the current user's own message, since the reply may have only the id. */
function withOwnSender(message: CachedChannelMessage): CachedChannelMessage {
  const user = readCurrentUser();
  if (message.sender_user || !user || message.sender_user_id !== user.id) return message;
  const { id, username, name, avatar_url } = user;
  return { ...message, sender_user: { id, username, name, avatar_url } };
}

const namedMentions = ({ mentions }: ChannelMessagePayload) =>
  mentions && Object.keys(mentions).length > 0 ? mentions : undefined;

/** Logs the original message of the failure, and returns the localized one. */
function logFailure(what: string, error: unknown): string {
  logger.error('channels', `${what} ${errorMessageOr(error, 'Unknown error')}`);
  return loadFailureText(error, 'Unknown error');
}

function firstMessageId(channelId: number): number {
  return getChannelState().cache.messages(channelId).messages[0]?.id ?? Number.POSITIVE_INFINITY;
}

export const useChannelMessageStore = create<ChannelMessageState>()((set, get) => {
  const readStates = latestOnly();
  /** Read messages that could not be reported while the service was unreachable: the newest one, by channel. */
  const unreported = new Map<number, number>();
  const tickMessages = () => set((state) => ({ _messagesTick: state._messagesTick + 1 }));
  const tickUnread = () => set((state) => ({ _unreadTick: state._unreadTick + 1 }));
  const setLoadState = (channelId: number, change: Partial<MessageLoadState>) =>
    set((state) => ({ cache: withLoadState(state.cache, channelId, change) }));

  /** Logs a failure and rejects with it. */
  const logged = async <Result>(what: string, work: () => Promise<Result>): Promise<Result> => {
    try {
      return await work();
    } catch (error) {
      logFailure(what, error);
      throw error;
    }
  };

  const reportRead = async (channelId: number, messageId: number) => {
    unreported.delete(channelId);
    try {
      await markChannelRead(currentOrgSlug(), channelId, messageId);
    } catch (error) {
      logFailure('Failed to mark channel as read:', error);
      if (isServiceAway(error)) unreported.set(channelId, messageId);
    }
  };
  registerOrgScopedReset(() => unreported.clear());

  return {
    cache: {},
    _messagesTick: 0,
    _unreadTick: 0,

    async fetchMessages(channelId, limit = INITIAL_MESSAGE_LIMIT, beforeId) {
      const older = beforeId !== undefined;
      const { loading, loadingMore } = get().cache[channelId] ?? EMPTY_CACHE;
      if (older ? loadingMore : loading) return;
      const wanted = whileOrgStays();
      const ended = older ? { loadingMore: false } : { loading: false };
      setLoadState(channelId, older ? { loadingMore: true } : { loading: true, error: null });
      try {
        const page = await listChannelMessagesRaw(currentOrgSlug(), channelId, { beforeId, limit });
        if (!wanted()) return;
        if (!older) getChannelState().apply_fetched_messages(id64(channelId), page);
        // If the channel was opened again meanwhile, it may start with newer messages, and this page would leave a gap.
        else if (firstMessageId(channelId) <= beforeId)
          getChannelState().apply_fetched_messages_prepend(id64(channelId), page);
        setLoadState(channelId, { ...ended, error: null });
        tickMessages();
      } catch (error) {
        const text = logFailure('Failed to fetch messages:', error);
        if (wanted()) setLoadState(channelId, older ? ended : { ...ended, error: text });
      }
    },

    sendMessage: (channelId, payload, podKey, orgSlug = currentOrgSlug(), draftId) =>
      logged('Failed to send message:', async () => {
        const fields = {
          source: payload.source,
          mentions: namedMentions(payload),
          attachment_key: payload.attachment_key,
          pod_key: podKey,
        };
        const message = withOwnSender(await sendChannelMessage(orgSlug, channelId, fields, draftId));
        if (currentOrgSlug() === orgSlug) {
          await dispatchInsertMessage(channelId, message);
          tickMessages();
        }
        return message;
      }),

    addMessage(_channelId, message) {
      void dispatchIncomingMessage(message);
      tickMessages();
    },

    editMessage: (channelId, messageId, payload) =>
      logged('Failed to edit message:', async () => {
        const { source, attachment_key } = payload;
        const text = { source, attachment_key, mentions: namedMentions(payload) };
        const edited = await editChannelMessage(currentOrgSlug(), channelId, messageId, text);
        await dispatchMessageEdited(channelId, { ...edited, id: messageId });
        tickMessages();
      }),

    deleteMessage: (channelId, messageId) =>
      logged('Failed to delete message:', async () => {
        await deleteChannelMessage(currentOrgSlug(), channelId, messageId);
        get().removeMessage(channelId, messageId);
      }),

    updateMessage(channelId, edit) {
      void dispatchMessageEdited(channelId, edit);
      tickMessages();
    },

    removeMessage(channelId, messageId) {
      getChannelState().remove_message(id64(channelId), id64(messageId));
      tickMessages();
    },

    async fetchUnreadCounts() {
      const turn = readStates.start();
      try {
        await Promise.all([...unreported].map((reading) => reportRead(...reading)));
        const askedAt = Date.now();
        const summary = await getChannelUnreadCounts(currentOrgSlug());
        if (!turn.wanted()) return;
        const lastRead = Object.entries(summary.lastRead).map(([channelId, id]) => [channelId, id64(id)]);
        await getChannelState().replace_channel_unread_counts(
          encodeMessage(ReplaceChannelUnreadCountsRequestSchema, {
            counts: summary.unread,
            mentions: summary.mentions,
            lastRead: Object.fromEntries(lastRead),
            manuallyUnread: summary.manuallyUnread,
          }),
          askedAt,
        );
        tickUnread();
      } catch (error) {
        logFailure('Failed to fetch unread counts:', error);
      }
    },

    async markRead(channelId, messageId) {
      const id = id64(channelId);
      getChannelState().advance_last_read(id, id64(messageId));
      getChannelState().clear_channel_unread(id);
      getChannelState().clear_channel_mentions(id);
      tickUnread();
      await reportRead(channelId, messageId);
    },

    muteChannel: (channelId, muted) =>
      logged('Failed to update mute setting:', () => muteChannel(currentOrgSlug(), channelId, muted)),

    pinChannel: (channelId, pinned) =>
      logged('Failed to update pin setting:', () => pinChannel(currentOrgSlug(), channelId, pinned)),

    markUnread: (channelId) =>
      logged('Failed to mark channel unread:', async () => {
        await markChannelUnread(currentOrgSlug(), channelId);
        unreported.delete(channelId);
        await get().fetchUnreadCounts();
      }),

    incrementUnread(channelId) {
      getChannelState().increment_unread(id64(channelId));
      tickUnread();
    },

    clearChannelUnread(channelId) {
      getChannelState().clear_channel_unread(id64(channelId));
      tickUnread();
    },
  };
});

/** Oldest first. */
export function useChannelMessages(channelId: number | null | undefined): MessagesView {
  return useChannelMessageStore(() =>
    channelId === null || channelId === undefined ? EMPTY_VIEW : getChannelState().cache.messages(channelId),
  );
}

/** By channel id, like the two below. */
export function useUnreadCounts(): ChannelCounts {
  return useChannelMessageStore(() => getChannelState().cache.unreadCounts);
}

export function useMentionCounts(): ChannelCounts {
  return useChannelMessageStore(() => getChannelState().cache.mentionCounts);
}

const readManuallyUnread = onceATick(
  () => useChannelMessageStore.getState()._unreadTick,
  (): Readonly<Record<number, boolean>> =>
    Object.fromEntries([...getChannelState().cache.markedUnread].map((channelId) => [channelId, true])),
);

/** Channels that the user has marked as unread. */
export function useManuallyUnread(): Readonly<Record<number, boolean>> {
  return useChannelMessageStore(readManuallyUnread);
}

export function useTotalUnreadCount(): number {
  return useChannelMessageStore(() => getChannelState().cache.totalUnreadCount());
}

/**
 * The read state belongs to the organisation, while messages and last-read ids may stay. The core resets its own state, which
 * may already have data that another window has fetched.
 */
function resetReadState(): void {
  getChannelState().cache.replaceUnreadCounts(encodeMessage(ReplaceChannelUnreadCountsRequestSchema, {}));
  useChannelMessageStore.setState((state) => ({
    cache: {},
    _messagesTick: state._messagesTick + 1,
    _unreadTick: state._unreadTick + 1,
  }));
}

registerOrgScopedReset(resetReadState);

/** Whether there is no gap between the loaded messages and the newest page. */
function isContiguous(channelId: number, page: Uint8Array): boolean {
  const { messages } = getChannelState().cache.messages(channelId);
  const { items, hasMore } = decodeMessage(ListChannelMessagesResponseSchema, page);
  const first = Number(items[0]?.id);
  return !hasMore || !messages.some(({ id }) => id < first) || messages.some(({ id }) => id === first);
}

/**
 * There are no events for messages that were sent while the connection was down, so the open channel is fetched again after a
 * reconnection, even if it has no messages yet.
 */
async function refetchOpenChannel(): Promise<void> {
  const channelId = getChannelState().cache.currentChannelId;
  if (channelId === null) return;
  const wanted = whileOrgStays();
  try {
    const newestPage = (limit: number) => listChannelMessagesRaw(currentOrgSlug(), channelId, { limit });
    // Older messages may have been edited or deleted, too.
    const loaded = getChannelState().cache.messages(channelId).messages.length;
    let page = await newestPage(Math.min(loaded + INITIAL_MESSAGE_LIMIT, LARGEST_MESSAGE_LIMIT));
    // A larger page avoids a gap, which would make a user who has scrolled up lose their position.
    if (wanted() && !isContiguous(channelId, page)) page = await newestPage(LARGEST_MESSAGE_LIMIT);
    if (!wanted()) return;
    getChannelState().apply_refetched_messages(id64(channelId), page);
    useChannelMessageStore.setState((state) => ({
      cache: withLoadState(state.cache, channelId, { error: null }),
      _messagesTick: state._messagesTick + 1,
    }));
  } catch (error) {
    logFailure('Failed to fetch messages:', error);
  }
}

reconnectRegistry.register({
  name: 'channel:messages',
  priority: 'deferred',
  fn: () => void refetchOpenChannel(),
});

reconnectRegistry.register({
  name: 'channel:unread',
  priority: 'low',
  fn: () => void useChannelMessageStore.getState().fetchUnreadCounts(),
});
