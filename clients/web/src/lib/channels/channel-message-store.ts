// The messages of channels and what of them has been read. Both lie in the channel state; the store holds the load
// state of each channel and two ticks, one for messages, one for the read state.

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
import { currentOrgSlug, readCurrentUser } from '@/lib/session/auth-store.ts';
import { latestOnly, whileOrgStays } from '@/lib/session/latest-only.ts';
import { type Id, id64 } from '@/lib/session/service-call.ts';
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

/** What an edit changed, from a reply or an event. */
export interface MessageEdit {
  id: number;
  body: string;
  content?: unknown;
  mentions?: Record<string, unknown>;
  edited_at?: string;
}

export interface ChannelMessageState {
  /** Load states by channel id, of the last channels only. */
  cache: Readonly<Record<number, MessageLoadState>>;
  _messagesTick: number;
  _unreadTick: number;

  /** The first page, or with `beforeId` the page of older messages. Never rejects. */
  fetchMessages(channelId: number, limit?: number, beforeId?: number): Promise<void>;
  /**
   * Gives the message as stored. Rejects when it was not sent: put the text back then. One that had to wait names the
   * organisation in which it was written.
   */
  sendMessage(
    channelId: number,
    payload: ChannelMessagePayload,
    podKey?: string,
    orgSlug?: string,
  ): Promise<CachedChannelMessage>;
  addMessage(channelId: number, message: CachedChannelMessage): void;
  editMessage(channelId: number, messageId: number, payload: ChannelMessagePayload): Promise<void>;
  deleteMessage(channelId: number, messageId: number): Promise<void>;
  updateMessage(channelId: number, edit: MessageEdit): void;
  removeMessage(channelId: number, messageId: number): void;
  fetchUnreadCounts(): Promise<void>;
  markRead(channelId: number, messageId: number): Promise<void>;
  muteChannel(channelId: number, muted: boolean): Promise<void>;
  pinChannel(channelId: number, pinned: boolean): Promise<void>;
  markUnread(channelId: number): Promise<void>;
  incrementUnread(channelId: number): void;
  clearChannelUnread(channelId: number): void;
}

export const INITIAL_MESSAGE_LIMIT = 20;
export const LOAD_MORE_MESSAGE_LIMIT = 30;
/** The service gives no more at once. */
export const LARGEST_MESSAGE_LIMIT = 200;
export const MAX_CACHED_CHANNELS = 20;
export const EMPTY_CACHE: MessageLoadState = { loading: false, loadingMore: false, error: null };
export const EMPTY_VIEW: MessagesView = NO_MESSAGES;

/** The load states with one channel's changed; beyond the limit the smallest other ids go. */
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

// The channel state takes these in before it returns; their promises tell nothing that a store waits for.

/** Whether the message was new. */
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

/** The signed-in user's own message is shown with name and picture even when the reply names only the id. */
function withOwnSender(message: CachedChannelMessage): CachedChannelMessage {
  const user = readCurrentUser();
  if (message.sender_user || !user || message.sender_user_id !== user.id) return message;
  const { id, username, name, avatar_url } = user;
  return { ...message, sender_user: { id, username, name, avatar_url } };
}

const namedMentions = ({ mentions }: ChannelMessagePayload) =>
  mentions && Object.keys(mentions).length > 0 ? mentions : undefined;

/** The log gets the service's own words, the screen those of its language. */
function logFailure(what: string, error: unknown): string {
  logger.error('channels', `${what} ${errorMessageOr(error, 'Unknown error')}`);
  return loadFailureText(error, 'Unknown error');
}

function firstMessageId(channelId: number): number {
  return getChannelState().cache.messages(channelId).messages[0]?.id ?? Number.POSITIVE_INFINITY;
}

export const useChannelMessageStore = create<ChannelMessageState>()((set, get) => {
  const readStates = latestOnly();
  /** What the service has not heard of yet, because it was away: the newest message read, by channel. */
  const unreported = new Map<number, number>();
  const tickMessages = () => set((state) => ({ _messagesTick: state._messagesTick + 1 }));
  const tickUnread = () => set((state) => ({ _unreadTick: state._unreadTick + 1 }));
  const setLoadState = (channelId: number, change: Partial<MessageLoadState>) =>
    set((state) => ({ cache: withLoadState(state.cache, channelId, change) }));

  /** Logs a failure and hands it on to the screen that asked. */
  const orReport = async <Result>(what: string, work: () => Promise<Result>): Promise<Result> => {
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
        // Opened again meanwhile, the channel may begin with newer messages: those in between would be missing.
        else if (firstMessageId(channelId) <= beforeId)
          getChannelState().apply_fetched_messages_prepend(id64(channelId), page);
        setLoadState(channelId, { ...ended, error: null });
        tickMessages();
      } catch (error) {
        const text = logFailure('Failed to fetch messages:', error);
        if (wanted()) setLoadState(channelId, older ? ended : { ...ended, error: text });
      }
    },

    sendMessage: (channelId, payload, podKey, orgSlug = currentOrgSlug()) =>
      orReport('Failed to send message:', async () => {
        const reply = await sendChannelMessage(orgSlug, channelId, {
          source: payload.source,
          mentions: namedMentions(payload),
          attachment_key: payload.attachment_key,
          pod_key: podKey,
        });
        const message = withOwnSender(reply);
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
      orReport('Failed to edit message:', async () => {
        const { source, attachment_key } = payload;
        const text = { source, attachment_key, mentions: namedMentions(payload) };
        const edited = await editChannelMessage(currentOrgSlug(), channelId, messageId, text);
        await dispatchMessageEdited(channelId, { ...edited, id: messageId });
        tickMessages();
      }),

    deleteMessage: (channelId, messageId) =>
      orReport('Failed to delete message:', async () => {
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
      orReport('Failed to update mute setting:', () => muteChannel(currentOrgSlug(), channelId, muted)),

    pinChannel: (channelId, pinned) =>
      orReport('Failed to update pin setting:', () => pinChannel(currentOrgSlug(), channelId, pinned)),

    markUnread: (channelId) =>
      orReport('Failed to mark channel unread:', async () => {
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

/** Channels that the user marked unread by hand. */
export function useManuallyUnread(): Readonly<Record<number, boolean>> {
  return useChannelMessageStore(readManuallyUnread);
}

export function useTotalUnreadCount(): number {
  return useChannelMessageStore(() => getChannelState().cache.totalUnreadCount());
}

/**
 * The read state belongs to the organisation; its messages and last-read ids may stay. The core has started anew by
 * itself, and may hold already what another window fetched.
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

/** Whether the newest page goes on from the messages that are loaded, if there are any. */
function reachesKnown(channelId: number, page: Uint8Array): boolean {
  const { messages } = getChannelState().cache.messages(channelId);
  const { items, hasMore } = decodeMessage(ListChannelMessagesResponseSchema, page);
  const first = Number(items[0]?.id);
  return !hasMore || !messages.some(({ id }) => id < first) || messages.some(({ id }) => id === first);
}

/**
 * Nothing tells a window of messages that were written while its connection was down. The very first of a channel may be
 * among them, and the page that could not be loaded then.
 */
async function refetchOpenChannel(): Promise<void> {
  const channelId = getChannelState().cache.currentChannelId;
  if (channelId === null) return;
  const wanted = whileOrgStays();
  try {
    const newestPage = (limit: number) => listChannelMessagesRaw(currentOrgSlug(), channelId, { limit });
    // Those further up may have been corrected or deleted, too.
    const loaded = getChannelState().cache.messages(channelId).messages.length;
    let page = await newestPage(Math.min(loaded + INITIAL_MESSAGE_LIMIT, LARGEST_MESSAGE_LIMIT));
    // Whoever reads further up stays there only if nothing is missing between.
    if (wanted() && !reachesKnown(channelId, page)) page = await newestPage(LARGEST_MESSAGE_LIMIT);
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
