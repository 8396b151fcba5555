// What a cache holds of channels as JSON text and encoded messages, the forms in which it leaves this process. Screens
// read the live records instead.
import {
  InsertChannelRequestSchema,
  MessagePreviewSchema,
  ReplaceCachedChannelMessagesRequestSchema,
  ReplaceCachedChannelsRequestSchema,
  ReplaceChannelMembersRequestSchema,
  ReplaceChannelPodsRequestSchema,
  ReplaceChannelUnreadCountsRequestSchema,
} from '@corvantile/schema/channel_state';
import { type AnyId, encodeMessage, NO_BYTES } from '../messages/encoded.ts';
import {
  type CachedChannel,
  type CachedChannelMember,
  type CachedChannelPod,
  type CachedMessagePreview,
  cacheToStateChannel,
  cacheToStateMember,
  cacheToStateMessage,
  cacheToStatePod,
} from './channel-records.ts';
import { Conversations } from './conversations.ts';
import { ChannelReadState } from './read-state.ts';

/**
 * The subclass supplies the abstract reads of channels, members and pods. This class only converts
 * them, and holds the conversations and the read state for both. Nothing encoded is kept: each
 * call builds its text or bytes from the records as they are then, so a change needs no
 * invalidation here.
 */
export abstract class EncodedChannels {
  protected readonly conversations = new Conversations();
  protected readonly readState = new ChannelReadState();

  abstract readonly channels: readonly CachedChannel[];
  abstract readonly currentChannel: CachedChannel | undefined;
  abstract lastMessage(channelId: AnyId): CachedMessagePreview | undefined;
  abstract newestMessageId(channelId: AnyId): number | undefined;
  abstract members(channelId: AnyId): readonly CachedChannelMember[];
  abstract pods(channelId: AnyId): readonly CachedChannelPod[];

  /**
   * Optional fields that are undefined are left out of the text, as `JSON.stringify` does with
   * them.
   */
  channelsJson(): string {
    return JSON.stringify(this.channels);
  }

  /** `messages` (their content as JSON text) and `has_more`, which is true of a channel that was never fetched. */
  messagesJson(channelId: AnyId, sinceId?: AnyId): string {
    // Without `sinceId` the conversation is asked from 0. The fixed text stands in only when the
    // channel has no conversation here.
    const messages = this.conversations.find(channelId);
    return messages?.json(Number(sinceId ?? 0)) ?? '{"messages":[],"has_more":true}';
  }

  membersJson(channelId: AnyId): string {
    return JSON.stringify(this.members(channelId));
  }

  podsJson(channelId: AnyId): string {
    return JSON.stringify(this.pods(channelId));
  }

  /**
   * Keyed by channel id, so 3 unread messages in channel 12 read as `{"12":3}`. `clearUnread`
   * removes the key, so a cleared channel is absent and not 0.
   */
  unreadCountsJson(): string {
    return JSON.stringify(this.readState.unread);
  }

  mentionCountsJson(): string {
    return JSON.stringify(this.readState.mentions);
  }

  /**
   * `map` also hands the index to the converter, so `cacheToStateChannel` must not gain an
   * optional second parameter with another meaning. The same goes for the other converters passed
   * this way.
   */
  channelsBytes(): Uint8Array {
    return encodeMessage(ReplaceCachedChannelsRequestSchema, {
      channels: this.channels.map(cacheToStateChannel),
    });
  }

  currentChannelBytes(): Uint8Array {
    // Read once, so that the channel that is checked is also the one that is encoded.
    const channel = this.currentChannel;
    if (!channel) return NO_BYTES;
    return encodeMessage(InsertChannelRequestSchema, { channel: cacheToStateChannel(channel) });
  }

  messagesBytes(channelId: AnyId): Uint8Array {
    const known = this.conversations.find(channelId);
    // `BigInt` throws for a fraction or for text that is no whole number, so a malformed id fails
    // here and isn't encoded. An unknown channel gives an empty list of messages.
    return encodeMessage(ReplaceCachedChannelMessagesRequestSchema, {
      channelId: BigInt(channelId),
      hasMore: known?.hasMore ?? false,
      messages: known?.projected.map(cacheToStateMessage) ?? [],
    });
  }

  lastMessageBytes(channelId: AnyId): Uint8Array {
    const preview = this.lastMessage(channelId);
    const messageId = this.newestMessageId(channelId);
    // The id comes from a read of its own, so both must be there. It is compared with undefined
    // because an id of 0 would fail a plain truth test.
    if (!preview || messageId === undefined) return NO_BYTES;
    const { sender_name, content_preview, message_type, timestamp } = preview;
    return encodeMessage(MessagePreviewSchema, {
      messageId: BigInt(messageId),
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
    // The set of marks becomes a map for the message: channels 4 and 7 give `{4: true, 7: true}`.
    // A channel without a mark is absent, not false.
    const { unread, markedUnread } = this.readState;
    return encodeMessage(ReplaceChannelUnreadCountsRequestSchema, {
      counts: { ...unread },
      manuallyUnread: Object.fromEntries([...markedUnread].map((id) => [id, true])),
    });
  }

  /** The whole read state, for `replaceUnreadCounts` of another window. */
  readStateBytes(): Uint8Array {
    return this.readState.encoded();
  }
}
