// The window's channels and messages, and the object through which channel calls go. The core hears of every write.
import { ChannelCache } from '@corvantile/state/channel/channel-cache.ts';
import type { RealtimeEvent } from '@corvantile/state/events/realtime-event.ts';
import type { AnyId, EncodedMessage } from '@corvantile/state/messages/encoded.ts';
import { ExternalChannelMethods } from './external-methods.ts';
import { askedAt, forwardToCore } from './invoke.ts';

const asNumber = (id: AnyId | null | undefined): number | null =>
  id === null || id === undefined ? null : Number(id);

export class DesktopChannelService extends ExternalChannelMethods {
  /** Live records, for hooks. Change them through the operations below. */
  readonly cache = new ChannelCache('window');

  channel_members_json(channelId: AnyId): string {
    return this.cache.membersJson(channelId);
  }

  channel_pods_json(channelId: AnyId): string {
    return this.cache.podsJson(channelId);
  }

  // Replies of the service. ---------------------------------------------------------------------------------------

  apply_fetched_channels(reply: EncodedMessage): void {
    this.cache.applyFetchedChannels(reply);
    forwardToCore('appChannelApplyFetchedChannels', reply);
  }

  apply_fetched_channel(reply: EncodedMessage): void {
    this.cache.applyFetchedChannel(reply);
    forwardToCore('appChannelApplyFetchedChannel', reply);
  }

  apply_fetched_messages(channelId: AnyId, reply: EncodedMessage): void {
    this.cache.applyFetchedMessages(channelId, reply, askedAt(reply));
    forwardToCore('appChannelApplyFetchedMessages', Number(channelId), reply, askedAt(reply));
  }

  /** The newest page again, after a break of the connection: what is on screen keeps its place. */
  apply_refetched_messages(channelId: AnyId, reply: EncodedMessage): void {
    this.cache.applyRefetchedMessages(channelId, reply, askedAt(reply));
    forwardToCore('appChannelApplyFetchedMessages', Number(channelId), reply, askedAt(reply));
  }

  apply_fetched_messages_prepend(channelId: AnyId, reply: EncodedMessage): void {
    this.cache.applyFetchedMessagesPrepend(channelId, reply, askedAt(reply));
    forwardToCore('appChannelApplyFetchedMessagesPrepend', Number(channelId), reply, askedAt(reply));
  }

  /** For this window's channel list alone. */
  apply_newest_message(channelId: AnyId, reply: EncodedMessage): void {
    this.cache.applyNewestMessage(channelId, reply);
  }

  apply_fetched_members(channelId: AnyId, reply: EncodedMessage): void {
    this.cache.applyFetchedMembers(channelId, reply);
    forwardToCore('appChannelApplyFetchedMembers', Number(channelId), reply);
  }

  apply_fetched_pods(channelId: AnyId, reply: EncodedMessage): void {
    this.cache.applyFetchedPods(channelId, reply);
    forwardToCore('appChannelApplyFetchedPods', Number(channelId), reply);
  }

  // State requests. They change the cache, or throw, before they return. ------------------------------------------------

  insert_channel(request: EncodedMessage): Promise<void> {
    this.cache.insertChannel(request);
    forwardToCore('appChannelInsertChannel', request);
    return Promise.resolve();
  }

  remove_channel_member(request: EncodedMessage): Promise<void> {
    this.cache.removeMember(request);
    forwardToCore('appChannelRemoveMember', request);
    return Promise.resolve();
  }

  patch_channel_member_count(request: EncodedMessage): Promise<void> {
    this.cache.patchMemberCount(request);
    forwardToCore('appChannelPatchMemberCount', request);
    return Promise.resolve();
  }

  insert_channel_message(request: EncodedMessage): Promise<void> {
    this.cache.insertMessage(request);
    forwardToCore('appChannelInsertMessage', request);
    return Promise.resolve();
  }

  /** Whether the message was new. The core has it from its own connection. */
  apply_incoming_channel_message(request: EncodedMessage): Promise<boolean> {
    return Promise.resolve(this.cache.applyIncomingMessage(request));
  }

  /**
   * An event tells that a message was corrected or deleted. The core has it from its own connection; a page that this
   * window waits for may be older.
   */
  apply_message_change(event: RealtimeEvent): void {
    this.cache.applyEvent(event);
  }

  apply_channel_message_edited_event(request: EncodedMessage): Promise<void> {
    this.cache.applyMessageEdited(request);
    forwardToCore('appChannelApplyMessageEdited', request);
    return Promise.resolve();
  }

  /** `askedAt`: when the service was asked for it. */
  replace_channel_unread_counts(request: EncodedMessage, askedAt?: number): Promise<void> {
    this.cache.replaceUnreadCounts(request);
    forwardToCore('appChannelReplaceUnreadCounts', request, askedAt);
    return Promise.resolve();
  }

  // What the user reads. The core counts unread messages by it. -----------------------------------------------------

  set_current_user_id(userId: AnyId | null): void {
    forwardToCore('appSetCurrentUser', asNumber(userId));
  }

  set_current_channel(channelId: AnyId | null): void {
    forwardToCore('appSetCurrentChannel', asNumber(channelId));
    this.cache.setCurrentChannel(asNumber(channelId));
  }

  /** The JSON of the channel, if it is listed. */
  select_channel(channelId: AnyId | null): string | null {
    forwardToCore('appSelectChannel', asNumber(channelId));
    this.set_current_channel(channelId);
    const channel = this.cache.currentChannel;
    return channel ? JSON.stringify(channel) : null;
  }

  clear_channel_unread(channelId: AnyId): void {
    forwardToCore('appChannelClearUnread', Number(channelId));
    this.cache.clearUnread(channelId);
  }

  remove_message(channelId: AnyId, messageId: AnyId): void {
    forwardToCore('appChannelRemoveMessage', Number(channelId), Number(messageId));
    this.cache.removeMessage(channelId, messageId);
  }

  increment_unread(channelId: AnyId): void {
    this.cache.incrementUnread(channelId);
  }

  clear_channel_mentions(channelId: AnyId): void {
    this.cache.clearMentions(channelId);
  }

  advance_last_read(channelId: AnyId, messageId: AnyId): void {
    forwardToCore('appChannelAdvanceLastRead', Number(channelId), Number(messageId));
    this.cache.advanceLastRead(channelId, messageId);
  }

  // The core's newer state. -----------------------------------------------------------------------------------------

  /** JSON text, or what it holds. */
  set_messages(channelId: AnyId, page: unknown, hasMore: boolean): void {
    this.cache.setMessages(channelId, page, hasMore);
  }

  /** What was read in this window or in another. */
  apply_read_state(request: EncodedMessage): void {
    this.cache.replaceUnreadCounts(request);
  }

  set_unread_counts(json: string): void {
    this.cache.setUnreadCounts(json);
  }

  set_mention_counts(json: string): void {
    this.cache.setMentionCounts(json);
  }
}
