// Channels, their messages, members and pods, and what the user has read of them: all that the core or a window knows.
import {
  ChannelSchema,
  ListChannelMembersResponseSchema,
  ListChannelMessagesResponseSchema,
  ListChannelPodsResponseSchema,
  ListChannelsResponseSchema,
} from '@corvantile/schema/channel';
import {
  ApplyChannelMessageEditedEventRequestSchema,
  ApplyIncomingChannelMessageRequestSchema,
  InsertChannelMessageRequestSchema,
  InsertChannelRequestSchema,
  PatchChannelMemberCountRequestSchema,
  RemoveChannelMemberRequestSchema,
  ReplaceChannelMembersRequestSchema,
  ReplaceChannelPodsRequestSchema,
} from '@corvantile/schema/channel_state';
import { dataOf, isKnownEvent, type RealtimeEvent } from '../events/realtime-event.ts';
import { type AnyId, decodeMessage, type EncodedMessage } from '../messages/encoded.ts';
import { nonEmpty } from '../messages/ids.ts';
import { isJsonObject, type JsonObject, parseJson } from '../messages/json-text.ts';
import type { CacheHolder } from '../records/cache-holder.ts';
import { oncePerRecord } from '../records/derived-list.ts';
import { RecordList } from '../records/record-list.ts';
import { keepIfSame } from '../records/same-record.ts';
import { type MessagesView, NO_MESSAGES } from './channel-messages.ts';
import {
  type CachedChannel,
  type CachedChannelMember,
  type CachedChannelPod,
  type CachedMessagePreview,
  channelPodToCache,
  channelToListRecord,
  memberToCache,
  messageToCache,
  type ProjectedChannelMessage,
} from './channel-records.ts';
import { EncodedChannels } from './encoded-channels.ts';
import type { ChannelCounts } from './read-state.ts';

const PREVIEW_LENGTH = 80;

/** Always the same list, so that a hook that reads again sees no change. */
const NONE: readonly never[] = [];

const previewOf = oncePerRecord((message: ProjectedChannelMessage): CachedMessagePreview => {
  const { sender_user: user, sender_pod_info: pod, body, message_type, created_at } = message;
  return {
    sender_name: user?.name || user?.username || pod?.alias || pod?.pod_key || '',
    content_preview: (body ?? '').slice(0, PREVIEW_LENGTH),
    message_type: nonEmpty(message_type),
    timestamp: created_at ?? '',
  };
});

export class ChannelCache extends EncodedChannels {
  readonly #holder: CacheHolder;
  readonly #channels = new RecordList<CachedChannel, number>((channel) => channel.id);
  readonly #members = new Map<number, readonly CachedChannelMember[]>();
  readonly #pods = new Map<number, readonly CachedChannelPod[]>();
  #currentChannelId: number | null = null;
  #currentUserId: number | null = null;
  #shown: ReadonlySet<number> = new Set();

  constructor(holder: CacheHolder) {
    super();
    this.#holder = holder;
  }

  // Reading. Lists and counts are the same objects until something changes. --------------------------------------

  get channels(): readonly CachedChannel[] {
    return this.#channels.items;
  }

  get currentChannel(): CachedChannel | undefined {
    return this.#currentChannelId === null ? undefined : this.#channels.find(this.#currentChannelId);
  }

  get currentChannelId(): number | null {
    return this.#currentChannelId;
  }

  get currentUserId(): number | null {
    return this.#currentUserId;
  }

  get unreadCounts(): ChannelCounts {
    return this.readState.unread;
  }

  get mentionCounts(): ChannelCounts {
    return this.readState.mentions;
  }

  /** Channels that the user marked unread by hand. */
  get markedUnread(): ReadonlySet<number> {
    return this.readState.markedUnread;
  }

  channel(channelId: AnyId): CachedChannel | undefined {
    return this.#channels.find(Number(channelId));
  }

  messages(channelId: AnyId): MessagesView {
    return this.conversations.find(channelId)?.view ?? NO_MESSAGES;
  }

  /** A preview of the newest message that is known. */
  lastMessage(channelId: AnyId): CachedMessagePreview | undefined {
    const message = this.conversations.newest(channelId);
    return message && previewOf(message);
  }

  newestMessageId(channelId: AnyId): number | undefined {
    return this.conversations.newest(channelId)?.id;
  }

  members(channelId: AnyId): readonly CachedChannelMember[] {
    return this.#members.get(Number(channelId)) ?? NONE;
  }

  pods(channelId: AnyId): readonly CachedChannelPod[] {
    return this.#pods.get(Number(channelId)) ?? NONE;
  }

  /** Over the listed channels only. */
  totalUnreadCount(): number {
    const { unread } = this.readState;
    let total = 0;
    for (const channel of this.#channels.items) total += unread[channel.id] ?? 0;
    return total;
  }

  /** -1 when it was never fetched; 0 when nothing has been read yet. */
  getLastReadId(channelId: AnyId): number {
    return this.readState.lastReadId(channelId);
  }

  // Replies of the service. ---------------------------------------------------------------------------------------

  applyFetchedChannels(reply: EncodedMessage): void {
    const fetched = decodeMessage(ListChannelsResponseSchema, reply).items.map(channelToListRecord);
    if (this.#holder === 'window') {
      this.#channels.replaceAll(fetched);
      return;
    }
    for (const channel of fetched) this.#channels.upsert(channel, 'last');
  }

  applyFetchedChannel(reply: EncodedMessage): void {
    this.#channels.upsert(channelToListRecord(decodeMessage(ChannelSchema, reply)), 'first');
  }

  /**
   * The newest page, and when it was asked for. A window that opens a channel begins with that page; the core keeps
   * what other windows loaded before it.
   */
  applyFetchedMessages(channelId: AnyId, reply: EncodedMessage, askedAt?: number): void {
    this.#takeNewestMessages(channelId, reply, this.#holder === 'core', askedAt);
  }

  /** The newest page again, of a channel that stays open: what was loaded before it keeps its place. */
  applyRefetchedMessages(channelId: AnyId, reply: EncodedMessage, askedAt?: number): void {
    this.#takeNewestMessages(channelId, reply, true, askedAt);
  }

  applyFetchedMessagesPrepend(channelId: AnyId, reply: EncodedMessage, askedAt?: number): void {
    const { items, hasMore } = decodeMessage(ListChannelMessagesResponseSchema, reply);
    this.conversations.of(channelId).takeOlder(items.map(messageToCache), hasMore, askedAt);
  }

  /** A page that ends with the newest message, for its preview: the channel's messages stay as they are. */
  applyNewestMessage(channelId: AnyId, reply: EncodedMessage): void {
    const newest = decodeMessage(ListChannelMessagesResponseSchema, reply).items.at(-1);
    this.conversations.setNewest(channelId, newest && messageToCache(newest));
  }

  applyFetchedMembers(channelId: AnyId, reply: EncodedMessage): void {
    this.#setMembers(
      channelId,
      decodeMessage(ListChannelMembersResponseSchema, reply).items.map(memberToCache),
    );
  }

  applyFetchedPods(channelId: AnyId, reply: EncodedMessage): void {
    this.#setPods(
      channelId,
      decodeMessage(ListChannelPodsResponseSchema, reply).items.map(channelPodToCache),
    );
  }

  // Requests of the channel state. --------------------------------------------------------------------------------

  insertChannel(request: EncodedMessage): void {
    const { channel } = decodeMessage(InsertChannelRequestSchema, request);
    if (channel) this.#channels.upsert(channelToListRecord(channel), 'first');
  }

  replaceMembers(request: EncodedMessage): void {
    const { channelId, members } = decodeMessage(ReplaceChannelMembersRequestSchema, request);
    this.#setMembers(channelId, members.map(memberToCache));
  }

  replacePods(request: EncodedMessage): void {
    const { channelId, pods } = decodeMessage(ReplaceChannelPodsRequestSchema, request);
    this.#setPods(channelId, pods.map(channelPodToCache));
  }

  removeMember(request: EncodedMessage): void {
    const { channelId, userId } = decodeMessage(RemoveChannelMemberRequestSchema, request);
    this.#setMembers(
      channelId,
      this.members(channelId).filter((member) => member.user_id !== Number(userId)),
    );
  }

  patchMemberCount(request: EncodedMessage): void {
    const { channelId, delta } = decodeMessage(PatchChannelMemberCountRequestSchema, request);
    this.#channels.update(Number(channelId), (channel) => ({
      ...channel,
      member_count: Math.max(0, (channel.member_count ?? 0) + delta),
    }));
  }

  insertMessage(request: EncodedMessage): void {
    const { channelId, message } = decodeMessage(InsertChannelMessageRequestSchema, request);
    if (message) this.conversations.of(channelId).add(messageToCache(message));
  }

  /** Whether the message was new. */
  applyIncomingMessage(request: EncodedMessage): boolean {
    const { channelId, message } = decodeMessage(ApplyIncomingChannelMessageRequestSchema, request);
    return message ? this.conversations.of(channelId).add(messageToCache(message)) : false;
  }

  applyMessageEdited(request: EncodedMessage): void {
    const edit = decodeMessage(ApplyChannelMessageEditedEventRequestSchema, request);
    this.conversations.find(edit.channelId)?.update(Number(edit.messageId), {
      body: edit.body,
      content_json: nonEmpty(edit.content),
      edited_at: nonEmpty(edit.editedAt),
    });
  }

  /** The read state from the service or from another window. `askedAt`: when it was requested. */
  replaceUnreadCounts(request: EncodedMessage, askedAt?: number): void {
    this.readState.replace(request, askedAt);
  }

  // Single changes. -----------------------------------------------------------------------------------------------

  setCurrentUser(userId: AnyId | null): void {
    this.#currentUserId = userId === null ? null : Number(userId);
  }

  setCurrentChannel(channelId: AnyId | null): void {
    this.#currentChannelId = channelId === null ? null : Number(channelId);
  }

  /** In the core: the channels that any window shows. New messages there don't count as unread. */
  setShownChannels(channelIds: readonly number[]): void {
    this.#shown = new Set(channelIds);
  }

  /**
   * In the core, after a lost connection: messages that were written meanwhile are missing. Windows fetch them for the
   * channels on show; elsewhere the next message would follow directly on those from before the loss.
   */
  forgetHiddenMessages(): void {
    this.conversations.forgetExcept(this.#shown);
  }

  /** The JSON of the channel that is current now, if it is listed. */
  selectChannel(channelId: AnyId | null): string | null {
    this.setCurrentChannel(channelId);
    const channel = this.currentChannel;
    return channel ? JSON.stringify(channel) : null;
  }

  incrementUnread(channelId: AnyId): void {
    this.readState.incrementUnread(Number(channelId));
  }

  /** In the core this clears the mentions as well: windows don't report them separately. */
  clearUnread(channelId: AnyId): void {
    this.readState.clearUnread(Number(channelId));
    if (this.#holder === 'core') this.clearMentions(channelId);
  }

  clearMentions(channelId: AnyId): void {
    this.readState.clearMentions(Number(channelId));
  }

  /** Only ever forward. */
  advanceLastRead(channelId: AnyId, messageId: AnyId): void {
    this.readState.advanceLastRead(Number(channelId), Number(messageId));
  }

  removeMessage(channelId: AnyId, messageId: AnyId): void {
    this.conversations.remove(channelId, messageId);
  }

  /**
   * Takes in a realtime event, in the core. A new message counts as unread unless the user wrote it, it is a notice, or a
   * window shows its channel, and as a mention when it mentions the user.
   */
  applyEvent(event: RealtimeEvent): void {
    if (!isKnownEvent(event)) return;
    if (event.type === 'channel:message' || event.type === 'channel:message_edited') {
      const { channelId, message } = dataOf(event);
      if (!message) return;
      const record = messageToCache(message);
      const id = Number(channelId) || record.channel_id;
      if (event.type === 'channel:message_edited') {
        this.conversations.of(id, true).update(record.id, record);
      } else if (this.conversations.of(id, true).add(record)) {
        this.#countIncoming(id, record);
        this.#dropOlderIfHidden(id);
      }
    } else if (event.type === 'channel:message_deleted') {
      const { channelId, messageId } = dataOf(event);
      this.removeMessage(channelId, messageId);
    }
  }

  // The core's newer state, in a window. --------------------------------------------------------------------------

  /** A list of messages or an object that holds it as `messages`: as JSON text, or parsed already. */
  setMessages(channelId: AnyId, page: unknown, hasMore: boolean): void {
    const value = typeof page === 'string' ? parseJson(page) : page;
    const list = isJsonObject(value) ? value.messages : value;
    this.conversations
      .of(channelId)
      .takeSnapshot(
        Array.isArray(list) ? (list as ProjectedChannelMessage[]) : [],
        hasMore,
        isJsonObject(value) && value.continues === true,
      );
    this.#dropOlderIfHidden(Number(channelId));
  }

  setUnreadCounts(json: string): void {
    this.readState.replaceUnread(json);
  }

  setMentionCounts(json: string): void {
    this.readState.replaceMentions(json);
  }

  /** Another organisation or another user is current. */
  clear(): void {
    this.#channels.clear();
    this.conversations.clear();
    this.readState.clear();
    this.#members.clear();
    this.#pods.clear();
    this.#currentChannelId = null;
  }

  #countIncoming(channelId: number, message: ProjectedChannelMessage): void {
    const own = message.sender_user_id !== undefined && message.sender_user_id === this.#currentUserId;
    if (own || message.message_type === 'system' || this.#shown.has(channelId)) return;
    const mentions = parseJson(message.mentions_json);
    this.readState.countArrival(channelId, isJsonObject(mentions) && this.#isMeant(mentions));
  }

  #isMeant({ users, channel }: JsonObject): boolean {
    if (channel) return true;
    return (
      Array.isArray(users) && this.#currentUserId !== null && users.map(Number).includes(this.#currentUserId)
    );
  }

  /** Without this the messages of a channel that the user never opens again would pile up for weeks. */
  #dropOlderIfHidden(channelId: number): void {
    const isSeen =
      this.#holder === 'core' ? this.#shown.has(channelId) : this.#currentChannelId === channelId;
    if (!isSeen) this.conversations.find(channelId)?.dropOlder();
  }

  #takeNewestMessages(
    channelId: AnyId,
    reply: EncodedMessage,
    keepsOlder: boolean,
    askedAt: number | undefined,
  ): void {
    const { items, hasMore } = decodeMessage(ListChannelMessagesResponseSchema, reply);
    this.conversations.of(channelId).takeNewest(items.map(messageToCache), hasMore, keepsOlder, askedAt);
  }

  #setMembers(channelId: AnyId, members: readonly CachedChannelMember[]): void {
    this.#members.set(Number(channelId), keepIfSame(this.members(channelId), members));
  }

  #setPods(channelId: AnyId, pods: readonly CachedChannelPod[]): void {
    this.#pods.set(Number(channelId), keepIfSame(this.pods(channelId), pods));
  }
}
