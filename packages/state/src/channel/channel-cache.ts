// Channels, their messages, members and pods, and what the user has read of them.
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
  MessagePreviewSchema,
  PatchChannelMemberCountRequestSchema,
  RemoveChannelMemberRequestSchema,
  ReplaceCachedChannelMessagesRequestSchema,
  ReplaceCachedChannelsRequestSchema,
  ReplaceChannelMembersRequestSchema,
  ReplaceChannelPodsRequestSchema,
  ReplaceChannelUnreadCountsRequestSchema,
} from '@corvantile/schema/channel_state';
import { dataOf, isKnownEvent, type RealtimeEvent } from '../events/realtime-event.ts';
import {
  type AnyId,
  decodeMessage,
  type EncodedMessage,
  encodeMessage,
  NO_BYTES,
} from '../messages/encoded.ts';
import { nonEmpty } from '../messages/ids.ts';
import { isJsonObject, parseJson } from '../messages/json-text.ts';
import type { CacheHolder } from '../records/cache-holder.ts';
import { ChangeTimes } from '../records/change-times.ts';
import { oncePerRecord } from '../records/derived-list.ts';
import { RecordList } from '../records/record-list.ts';
import { keepIfSame } from '../records/same-record.ts';
import { ChannelMessages, type MessagesView, NO_MESSAGES } from './channel-messages.ts';
import {
  type CachedChannel,
  type CachedChannelMember,
  type CachedChannelPod,
  type CachedMessagePreview,
  cacheToStateChannel,
  cacheToStateMember,
  cacheToStateMessage,
  cacheToStatePod,
  channelPodToCache,
  channelToListRecord,
  memberToCache,
  messageToCache,
  type ProjectedChannelMessage,
} from './channel-records.ts';

/** Counts by channel id. */
export type ChannelCounts = Readonly<Record<number, number>>;

const PREVIEW_LENGTH = 80;

/** Always the same list, so that whoever reads again finds that nothing has changed. */
const NONE: readonly never[] = [];

function without(counts: ChannelCounts, channelId: number): ChannelCounts {
  if (!(channelId in counts)) return counts;
  const { [channelId]: _removed, ...others } = counts;
  return others;
}

function countsFromMap(map: { [id: string]: number | bigint }): ChannelCounts {
  return Object.fromEntries(Object.entries(map).map(([id, count]) => [id, Number(count)]));
}

/** The counts that were told, but for those channels the present ones. */
function toldExcept(told: ChannelCounts, now: ChannelCounts, kept: ReadonlySet<number>): ChannelCounts {
  const entries = (counts: ChannelCounts, ofKept: boolean) =>
    Object.entries(counts).filter(([id]) => kept.has(Number(id)) === ofKept);
  return Object.fromEntries([...entries(told, false), ...entries(now, true)]);
}

const previewOf = oncePerRecord((message: ProjectedChannelMessage): CachedMessagePreview => {
  const { sender_user: user, sender_pod_info: pod, body, message_type, created_at } = message;
  return {
    sender_name: user?.name || user?.username || pod?.alias || pod?.pod_key || '',
    content_preview: (body ?? '').slice(0, PREVIEW_LENGTH),
    message_type: nonEmpty(message_type),
    timestamp: created_at ?? '',
  };
});

export class ChannelCache {
  readonly #holder: CacheHolder;
  readonly #channels = new RecordList<CachedChannel, number>((channel) => channel.id);
  readonly #messages = new Map<number, ChannelMessages>();
  readonly #members = new Map<number, readonly CachedChannelMember[]>();
  readonly #pods = new Map<number, readonly CachedChannelPod[]>();
  readonly #lastRead = new Map<number, number>();
  /** The newest message as the service told it for the channel list alone. */
  readonly #newest = new Map<number, ProjectedChannelMessage>();
  readonly #arrivals = new ChangeTimes<number>();
  #unread: ChannelCounts = {};
  #mentions: ChannelCounts = {};
  #markedUnread: ReadonlySet<number> = new Set();
  #currentChannelId: number | null = null;
  #currentUserId: number | null = null;
  #shown: ReadonlySet<number> = new Set();

  constructor(holder: CacheHolder) {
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
    return this.#unread;
  }

  get mentionCounts(): ChannelCounts {
    return this.#mentions;
  }

  /** Channels that the user marked unread by hand. */
  get markedUnread(): ReadonlySet<number> {
    return this.#markedUnread;
  }

  channel(channelId: AnyId): CachedChannel | undefined {
    return this.#channels.find(Number(channelId));
  }

  messages(channelId: AnyId): MessagesView {
    return this.#messages.get(Number(channelId))?.view ?? NO_MESSAGES;
  }

  /** A preview of the newest message that is known. */
  lastMessage(channelId: AnyId): CachedMessagePreview | undefined {
    const message = this.#newestOf(channelId);
    return message && previewOf(message);
  }

  newestMessageId(channelId: AnyId): number | undefined {
    return this.#newestOf(channelId)?.id;
  }

  members(channelId: AnyId): readonly CachedChannelMember[] {
    return this.#members.get(Number(channelId)) ?? NONE;
  }

  pods(channelId: AnyId): readonly CachedChannelPod[] {
    return this.#pods.get(Number(channelId)) ?? NONE;
  }

  /** Over the listed channels only. */
  totalUnreadCount(): number {
    let total = 0;
    for (const channel of this.#channels.items) total += this.#unread[channel.id] ?? 0;
    return total;
  }

  /** -1 when it was never fetched; 0 when nothing has been read yet. */
  getLastReadId(channelId: AnyId): number {
    return this.#lastRead.get(Number(channelId)) ?? -1;
  }

  channelsJson(): string {
    return JSON.stringify(this.channels);
  }

  /** `messages` (their content as JSON text) and `has_more`, which is true of a channel that was never fetched. */
  messagesJson(channelId: AnyId, sinceId?: AnyId): string {
    const messages = this.#messages.get(Number(channelId));
    return messages?.json(Number(sinceId ?? 0)) ?? '{"messages":[],"has_more":true}';
  }

  membersJson(channelId: AnyId): string {
    return JSON.stringify(this.members(channelId));
  }

  podsJson(channelId: AnyId): string {
    return JSON.stringify(this.pods(channelId));
  }

  unreadCountsJson(): string {
    return JSON.stringify(this.#unread);
  }

  mentionCountsJson(): string {
    return JSON.stringify(this.#mentions);
  }

  channelsBytes(): Uint8Array {
    return encodeMessage(ReplaceCachedChannelsRequestSchema, {
      channels: this.channels.map(cacheToStateChannel),
    });
  }

  currentChannelBytes(): Uint8Array {
    const channel = this.currentChannel;
    if (!channel) return NO_BYTES;
    return encodeMessage(InsertChannelRequestSchema, { channel: cacheToStateChannel(channel) });
  }

  messagesBytes(channelId: AnyId): Uint8Array {
    const known = this.#messages.get(Number(channelId));
    return encodeMessage(ReplaceCachedChannelMessagesRequestSchema, {
      channelId: BigInt(channelId),
      hasMore: known?.hasMore ?? false,
      messages: known?.projected.map(cacheToStateMessage) ?? [],
    });
  }

  lastMessageBytes(channelId: AnyId): Uint8Array {
    const message = this.#newestOf(channelId);
    if (!message) return NO_BYTES;
    const { sender_name, content_preview, message_type, timestamp } = previewOf(message);
    return encodeMessage(MessagePreviewSchema, {
      messageId: BigInt(message.id),
      senderName: sender_name,
      contentPreview: content_preview,
      messageType: message_type,
      timestamp,
    });
  }

  membersBytes(channelId: AnyId): Uint8Array {
    return encodeMessage(ReplaceChannelMembersRequestSchema, {
      channelId: BigInt(channelId),
      members: this.members(channelId).map(cacheToStateMember),
    });
  }

  podsBytes(channelId: AnyId): Uint8Array {
    return encodeMessage(ReplaceChannelPodsRequestSchema, {
      channelId: BigInt(channelId),
      pods: this.pods(channelId).map(cacheToStatePod),
    });
  }

  /** Counts and marks; mentions and cursors have reads of their own. */
  unreadCountsBytes(): Uint8Array {
    return encodeMessage(ReplaceChannelUnreadCountsRequestSchema, {
      counts: { ...this.#unread },
      manuallyUnread: Object.fromEntries([...this.#markedUnread].map((id) => [id, true])),
    });
  }

  /** The whole read state, for `replaceUnreadCounts` of another window. */
  readStateBytes(): Uint8Array {
    const lastRead = [...this.#lastRead].map(([id, messageId]) => [id, BigInt(messageId)]);
    return encodeMessage(ReplaceChannelUnreadCountsRequestSchema, {
      counts: { ...this.#unread },
      mentions: { ...this.#mentions },
      lastRead: Object.fromEntries(lastRead),
      manuallyUnread: Object.fromEntries([...this.#markedUnread].map((id) => [id, true])),
    });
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
    this.#messagesOf(channelId).takeOlder(items.map(messageToCache), hasMore, askedAt);
  }

  /** A page that ends with the newest message, for its preview: the channel's messages stay as they are. */
  applyNewestMessage(channelId: AnyId, reply: EncodedMessage): void {
    const newest = decodeMessage(ListChannelMessagesResponseSchema, reply).items.at(-1);
    if (newest) this.#newest.set(Number(channelId), messageToCache(newest));
    else this.#newest.delete(Number(channelId));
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
    if (message) this.#messagesOf(channelId).add(messageToCache(message));
  }

  /** Whether the message was new. */
  applyIncomingMessage(request: EncodedMessage): boolean {
    const { channelId, message } = decodeMessage(ApplyIncomingChannelMessageRequestSchema, request);
    return message ? this.#messagesOf(channelId).add(messageToCache(message)) : false;
  }

  applyMessageEdited(request: EncodedMessage): void {
    const edit = decodeMessage(ApplyChannelMessageEditedEventRequestSchema, request);
    this.#messages.get(Number(edit.channelId))?.update(Number(edit.messageId), {
      body: edit.body,
      content_json: nonEmpty(edit.content),
      edited_at: nonEmpty(edit.editedAt),
    });
  }

  /**
   * Counts and marks are replaced whole; cursors only move forward, and those not named stay. A summary that was written
   * before the user read on in a channel, or before something arrived there, says nothing new about it. `askedAt`: when
   * it was asked for.
   */
  replaceUnreadCounts(request: EncodedMessage, askedAt?: number): void {
    const summary = decodeMessage(ReplaceChannelUnreadCountsRequestSchema, request);
    const unread = countsFromMap(summary.counts);
    const newerHere = new Set(
      this.#arrivals.since(askedAt).filter((id) => (this.#unread[id] ?? 0) > (unread[id] ?? 0)),
    );
    for (const [id, messageId] of Object.entries(summary.lastRead)) {
      const known = this.#lastRead.get(Number(id)) ?? -1;
      if (Number(messageId) < known) newerHere.add(Number(id));
      else this.#lastRead.set(Number(id), Number(messageId));
    }
    this.#unread = keepIfSame(this.#unread, toldExcept(unread, this.#unread, newerHere));
    const mentions = countsFromMap(summary.mentions);
    this.#mentions = keepIfSame(this.#mentions, toldExcept(mentions, this.#mentions, newerHere));
    const marked = Object.entries(summary.manuallyUnread).filter(([, isMarked]) => isMarked);
    this.#markedUnread = new Set([
      ...marked.map(([id]) => Number(id)).filter((id) => !newerHere.has(id)),
      ...[...this.#markedUnread].filter((id) => newerHere.has(id)),
    ]);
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
   * In the core, after a break of the connection: nobody told of what was written meanwhile. Windows fetch it for what they
   * show; elsewhere the next message would stand right after those of before the break.
   */
  forgetHiddenMessages(): void {
    for (const id of [...this.#messages.keys()]) if (!this.#shown.has(id)) this.#messages.delete(id);
  }

  /** The JSON of the channel that is current now, if it is listed. */
  selectChannel(channelId: AnyId | null): string | null {
    this.setCurrentChannel(channelId);
    const channel = this.currentChannel;
    return channel ? JSON.stringify(channel) : null;
  }

  incrementUnread(channelId: AnyId): void {
    const id = Number(channelId);
    this.#unread = { ...this.#unread, [id]: (this.#unread[id] ?? 0) + 1 };
  }

  /** In the core, whoever reads a channel has seen its mentions as well: no window tells it so separately. */
  clearUnread(channelId: AnyId): void {
    const id = Number(channelId);
    this.#unread = without(this.#unread, id);
    if (this.#markedUnread.has(id)) {
      this.#markedUnread = new Set([...this.#markedUnread].filter((marked) => marked !== id));
    }
    if (this.#holder === 'core') this.clearMentions(id);
  }

  clearMentions(channelId: AnyId): void {
    this.#mentions = without(this.#mentions, Number(channelId));
  }

  /** Only ever forward. */
  advanceLastRead(channelId: AnyId, messageId: AnyId): void {
    const id = Number(channelId);
    if (Number(messageId) > (this.#lastRead.get(id) ?? 0)) this.#lastRead.set(id, Number(messageId));
  }

  removeMessage(channelId: AnyId, messageId: AnyId): void {
    const id = Number(channelId);
    this.#messagesOf(id, true).remove(Number(messageId));
    if (this.#newest.get(id)?.id === Number(messageId)) this.#newest.delete(id);
  }

  /**
   * Takes in a realtime event, in the core. A new message counts as unread unless the user wrote it, it is a notice, or a window shows its
   * channel, and as a mention when it mentions the user.
   */
  applyEvent(event: RealtimeEvent): void {
    if (!isKnownEvent(event)) return;
    if (event.type === 'channel:message' || event.type === 'channel:message_edited') {
      const { channelId, message } = dataOf(event);
      if (!message) return;
      const record = messageToCache(message);
      const id = Number(channelId) || record.channel_id;
      if (event.type === 'channel:message_edited') {
        this.#messagesOf(id, true).update(record.id, record);
      } else if (this.#messagesOf(id, true).add(record)) {
        this.#countIncoming(id, record);
        this.#letUnseenGo(id);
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
    this.#messagesOf(channelId).takeSnapshot(
      Array.isArray(list) ? (list as ProjectedChannelMessage[]) : [],
      hasMore,
      isJsonObject(value) && value.continues === true,
    );
    this.#letUnseenGo(Number(channelId));
  }

  setUnreadCounts(json: string): void {
    const counts = parseJson(json);
    if (isJsonObject(counts)) this.#unread = keepIfSame(this.#unread, counts as ChannelCounts);
  }

  setMentionCounts(json: string): void {
    const counts = parseJson(json);
    if (isJsonObject(counts)) this.#mentions = keepIfSame(this.#mentions, counts as ChannelCounts);
  }

  /** Another organisation is current, or another person. */
  clear(): void {
    this.#channels.clear();
    this.#messages.clear();
    this.#newest.clear();
    this.#lastRead.clear();
    this.#members.clear();
    this.#pods.clear();
    this.#unread = {};
    this.#mentions = {};
    this.#markedUnread = new Set();
    this.#currentChannelId = null;
  }

  #countIncoming(channelId: number, message: ProjectedChannelMessage): void {
    const own = message.sender_user_id !== undefined && message.sender_user_id === this.#currentUserId;
    if (own || message.message_type === 'system' || this.#shown.has(channelId)) return;
    this.incrementUnread(channelId);
    this.#arrivals.note(channelId);
    const mentions = parseJson(message.mentions_json);
    if (!isJsonObject(mentions)) return;
    const users = Array.isArray(mentions.users) ? mentions.users.map(Number) : [];
    if (mentions.channel || (this.#currentUserId !== null && users.includes(this.#currentUserId))) {
      this.#mentions = { ...this.#mentions, [channelId]: (this.#mentions[channelId] ?? 0) + 1 };
    }
  }

  /** Others write there for weeks, whether or not anybody ever comes back. */
  #letUnseenGo(channelId: number): void {
    const isSeen =
      this.#holder === 'core' ? this.#shown.has(channelId) : this.#currentChannelId === channelId;
    if (!isSeen) this.#messages.get(channelId)?.letOlderGo();
  }

  #takeNewestMessages(
    channelId: AnyId,
    reply: EncodedMessage,
    keepsOlder: boolean,
    askedAt: number | undefined,
  ): void {
    const { items, hasMore } = decodeMessage(ListChannelMessagesResponseSchema, reply);
    this.#messagesOf(channelId).takeNewest(items.map(messageToCache), hasMore, keepsOlder, askedAt);
  }

  #newestOf(channelId: AnyId): ProjectedChannelMessage | undefined {
    const loaded = this.#messages.get(Number(channelId))?.projected.at(-1);
    const told = this.#newest.get(Number(channelId));
    return told && told.id > (loaded?.id ?? 0) ? told : loaded;
  }

  /** `olderExist`: what a list is assumed to lack when it begins with a message that just arrived. */
  #messagesOf(channelId: AnyId, olderExist = false): ChannelMessages {
    const id = Number(channelId);
    let messages = this.#messages.get(id);
    if (!messages) {
      messages = new ChannelMessages(olderExist);
      this.#messages.set(id, messages);
    }
    return messages;
  }

  #setMembers(channelId: AnyId, members: readonly CachedChannelMember[]): void {
    this.#members.set(Number(channelId), keepIfSame(this.members(channelId), members));
  }

  #setPods(channelId: AnyId, pods: readonly CachedChannelPod[]): void {
    this.#pods.set(Number(channelId), keepIfSame(this.pods(channelId), pods));
  }
}
