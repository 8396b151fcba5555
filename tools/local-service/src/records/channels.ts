// Channels, their members and messages as they are kept.
import type { ChannelMessage } from '@corvantile/schema/channel';
import type { Store, StoredRecord } from '../frame/store.ts';

export interface ChannelRecord extends StoredRecord {
  orgId: bigint;
  name: string;
  description: string;
  document: string;
  repositoryId?: bigint | undefined;
  ticketId?: bigint | undefined;
  ticketSlug: string;
  createdByPod: string;
  createdByUserId?: bigint | undefined;
  visibility: 'public' | 'private';
  isArchived: boolean;
  /** Keys of the pods that joined. */
  podKeys: string[];
  createdAt: string;
  updatedAt: string;
}

/**
 * Links one user to one channel. Pods that joined have no such record; they are in the channel's
 * podKeys.
 */
export interface ChannelMemberRecord extends StoredRecord {
  channelId: bigint;
  userId: bigint;
  role: 'creator' | 'member';
  isMuted: boolean;
  isPinned: boolean;
  /** The newest message that this member has read; 0 for none. */
  lastReadId: bigint;
  isMarkedUnread: boolean;
  joinedAt: string;
}

/**
 * Mentioning everybody is a flag apart from the list of ids, so whoever asks if a user was
 * mentioned has to look at both.
 */
export interface ChannelMessageRecord extends ChannelMessage {
  mentionedUserIds: bigint[];
  mentionsEverybody: boolean;
}

export const channels = (store: Store) => store.collection<ChannelRecord>('channels');
export const channelMembers = (store: Store) => store.collection<ChannelMemberRecord>('channel_members');
export const channelMessages = (store: Store) => store.collection<ChannelMessageRecord>('channel_messages');

export function membershipIn(
  store: Store,
  channelId: bigint,
  userId: bigint,
): ChannelMemberRecord | undefined {
  // Ids are bigint, and 5n === 5 is false: an id that was parsed to a number would match no
  // member.
  return channelMembers(store).find((member) => member.channelId === channelId && member.userId === userId);
}

/**
 * Muted members are included, so callers that want to spare them must check isMuted themselves.
 * Without members the list is empty.
 */
export function memberIdsOf(store: Store, channelId: bigint): bigint[] {
  return channelMembers(store)
    .filter((member) => member.channelId === channelId)
    .map((member) => member.userId);
}

/** A channel's messages that were not deleted, oldest first. */
export function messagesOf(store: Store, channelId: bigint): ChannelMessageRecord[] {
  // Deleted messages stay in the collection with isDeleted set, so code that reads channelMessages
  // directly has to leave them out itself.
  return channelMessages(store).filter((message) => message.channelId === channelId && !message.isDeleted);
}
