// Channels, their messages and members as screens and stores read them, and the converters between these records,
// the service's messages and the messages of the channel state. All of them are pure.
import { create } from '@bufbuild/protobuf';
import type {
  ChannelMember,
  Channel as WireChannel,
  ChannelMessage as WireMessage,
} from '@corvantile/schema/channel';
import {
  type ChannelMemberEntry,
  ChannelMemberEntrySchema,
  type MessagePreview,
  type Channel as StateChannel,
  ChannelSchema as StateChannelSchema,
  type ChannelMessage as StateMessage,
  ChannelMessageSchema as StateMessageSchema,
} from '@corvantile/schema/channel_state';
import { type Pod, PodSchema } from '@corvantile/schema/pod';
import { messageOf } from '../messages/encoded.ts';
import { nonEmpty, optionalInt64, optionalNumber } from '../messages/ids.ts';
import { isJsonObject, type JsonObject, parseJson } from '../messages/json-text.ts';

export interface CachedMessagePreview {
  sender_name: string;
  content_preview: string;
  message_type?: string;
  timestamp: string;
}

/**
 * Three converters fill this to different extents: channelToCache gives the counts, preview and
 * activity as well, channelToListRecord leaves those out, and channelFromProto also leaves out
 * mute and pin. An absent optional field therefore means that the source didn't tell it, not that
 * it is false or zero.
 */
export interface CachedChannel {
  id: number;
  organization_id?: number;
  name: string;
  description?: string;
  /** The channel's Markdown document. */
  document?: string;
  repository_id?: number;
  ticket_id?: number;
  ticket_slug?: string;
  created_by_pod?: string;
  created_by_user_id?: number;
  /** "public" or "private". */
  visibility: string;
  is_archived: boolean;
  is_member?: boolean;
  is_muted?: boolean;
  is_pinned?: boolean;
  member_count?: number;
  agent_count?: number;
  created_at: string;
  updated_at: string;
  unread_count?: number;
  mention_count?: number;
  last_message?: CachedMessagePreview;
  last_activity_at?: string;
}

export interface CachedSenderUser {
  id: number;
  username: string;
  name?: string;
  avatar_url?: string;
}

export interface CachedSenderPod {
  pod_key: string;
  alias?: string;
  agent?: { name: string };
}

/**
 * The fields that are the same in both forms of a message. fromCoreProjection and toCoreProjection
 * carry them over as a rest object, so a new field passes through those two untouched, while
 * messageToCache and cacheToStateMessage name each field and need it added.
 */
interface MessageFields {
  /**
   * ChannelMessages finds messages by this id and also orders them by it: a greater id counts as
   * newer there, whatever created_at says.
   */
  id: number;
  channel_id: number;
  sender_pod?: string;
  sender_user_id?: number;
  sender_user?: CachedSenderUser;
  sender_pod_info?: CachedSenderPod;
  /** "text", "system", "attachment", "code" or "command". */
  message_type: string;
  /** The message as plain text. */
  body: string;
  /** The message that this one answers. */
  reply_to?: number;
  edited_at?: string;
  is_deleted: boolean;
  created_at: string;
}

export interface CachedChannelMessage extends MessageFields {
  /** Structured content, as a rule; the body holds the text in any case. */
  content?: unknown;
  /** `channel`: the whole channel was mentioned; `users`: ids of the people mentioned. */
  mentions?: JsonObject;
}

/** A message as it travels to and from the channel state: content and mentions as JSON text. */
export interface ProjectedChannelMessage extends MessageFields {
  /**
   * Still a string, so ChannelMessages.json, which stringifies the whole record, sends it as
   * escaped text inside the message's JSON. A reader has to parse it a second time.
   */
  content_json?: string;
  mentions_json?: string;
}

export interface CachedChannelMember {
  channel_id: number;
  user_id: number;
  role: string;
  is_muted: boolean;
  joined_at: string;
}

export interface CachedChannelPod {
  id: number;
  pod_key: string;
  alias?: string;
  status?: string;
  agent_status?: string;
}

/** A channel as the client's calls give it: the user's own mute and pin are the list's matter. */
export function channelFromProto(channel: WireChannel): CachedChannel {
  // Destructuring removes both keys instead of setting them to undefined. Spreading the result
  // over a known channel thus leaves that channel's mute and pin as they were.
  const { is_muted: _muted, is_pinned: _pinned, ...record } = channelToListRecord(channel);
  // Every value other than exactly "private" becomes "public". The override has to follow the
  // spread, or the visibility from the list record would win.
  return { ...record, visibility: channel.visibility === 'private' ? 'private' : 'public' };
}

export function previewToCache(preview: MessagePreview): CachedMessagePreview {
  // `satisfies` asks for every key of the interface, the optional message_type too, so that a
  // field added there and forgotten here fails the type check.
  return {
    sender_name: preview.senderName,
    content_preview: preview.contentPreview,
    message_type: preview.messageType,
    timestamp: preview.timestamp,
  } satisfies Record<keyof CachedMessagePreview, unknown>;
}

/**
 * The list record together with the four fields that are kept apart from it. Without a last
 * message, `last_message` is undefined and previewToCache isn't called.
 */
export function channelToCache(channel: StateChannel): CachedChannel {
  return {
    ...channelToListRecord(channel),
    unread_count: channel.unreadCount,
    mention_count: channel.mentionCount,
    last_message: channel.lastMessage && previewToCache(channel.lastMessage),
    last_activity_at: channel.lastActivityAt,
  };
}

/**
 * These keys are taken out of what channelToListRecord must return. A new field of CachedChannel
 * has to be returned there or named here; otherwise the type check fails.
 */
type KeptApart = 'unread_count' | 'mention_count' | 'last_message' | 'last_activity_at';

/** A channel as the state's list keeps it: counts, preview and activity are kept apart from it. */
export function channelToListRecord(channel: StateChannel | WireChannel): CachedChannel {
  // Reads only fields that both channel types have. The ids come as 64-bit integers, and Number
  // keeps them exact up to 2^53 - 1. A missing member count becomes 0, whereas a missing agent
  // count gets no such default.
  return {
    id: Number(channel.id),
    organization_id: optionalNumber(channel.organizationId),
    name: channel.name,
    description: channel.description,
    document: channel.document,
    repository_id: optionalNumber(channel.repositoryId),
    ticket_id: optionalNumber(channel.ticketId),
    ticket_slug: channel.ticketSlug,
    created_by_pod: channel.createdByPod,
    created_by_user_id: optionalNumber(channel.createdByUserId),
    visibility: channel.visibility,
    is_archived: channel.isArchived,
    is_member: channel.isMember,
    is_muted: channel.isMuted,
    is_pinned: channel.isPinned,
    member_count: optionalNumber(channel.memberCount) ?? 0,
    agent_count: optionalNumber(channel.agentCount),
    created_at: channel.createdAt,
    updated_at: channel.updatedAt,
  } satisfies Record<Exclude<keyof CachedChannel, KeptApart>, unknown>;
}

/** For the channel state. */
export function cacheToStateChannel(channel: CachedChannel): StateChannel {
  // The way back from channelToListRecord, but not without loss: membership, mute and pin that
  // were absent become false, and the counts, preview and activity are gone. The fallback for the
  // id is needed because BigInt(undefined) throws.
  return messageOf(StateChannelSchema, {
    id: BigInt(channel.id ?? 0),
    organizationId: optionalInt64(channel.organization_id),
    name: channel.name,
    description: channel.description,
    document: channel.document,
    ticketSlug: channel.ticket_slug,
    ticketId: optionalInt64(channel.ticket_id),
    repositoryId: optionalInt64(channel.repository_id),
    visibility: channel.visibility,
    isArchived: channel.is_archived,
    isMember: channel.is_member ?? false,
    memberCount: optionalInt64(channel.member_count),
    agentCount: optionalInt64(channel.agent_count),
    createdAt: channel.created_at,
    updatedAt: channel.updated_at,
    createdByPod: channel.created_by_pod,
    createdByUserId: optionalInt64(channel.created_by_user_id),
    isMuted: channel.is_muted ?? false,
    isPinned: channel.is_pinned ?? false,
    // Its list doesn't keep these.
    lastMessage: undefined,
    lastActivityAt: undefined,
    unreadCount: undefined,
    mentionCount: undefined,
  });
}

function senderUserToCache(user: WireMessage['senderUser'] | StateMessage['senderUser']) {
  // A message without a sender's user record passes its undefined on; only an existing record is
  // converted.
  return (
    user && {
      id: Number(user.id),
      username: user.username,
      name: user.name,
      avatar_url: user.avatarUrl,
    }
  );
}

function senderPodToCache(pod: WireMessage['senderPodInfo'] | StateMessage['senderPodInfo']) {
  // Both levels may be missing: without pod info the result is undefined, and pod info without an
  // agent keeps its key and alias.
  return pod && { pod_key: pod.podKey, alias: pod.alias, agent: pod.agent && { name: pod.agent.name } };
}

export function messageFromProto(message: WireMessage): CachedChannelMessage {
  // The three fields after the spread replace those of messageToCache, which turns a sender or
  // answered message of 0 into undefined and passes the edit time through nonEmpty. Here they are
  // taken from the service's message anew, so their order after the spread matters. Only then are
  // content and mentions parsed.
  return fromCoreProjection({
    ...messageToCache(message),
    sender_user_id: optionalNumber(message.senderUserId),
    reply_to: optionalNumber(message.replyTo),
    edited_at: message.editedAt,
  });
}

/** In the state, 0 as a sender or an answered message means that there is none. */
export function messageToCache(message: StateMessage | WireMessage): ProjectedChannelMessage {
  // The test for truth covers a missing id and 0n alike: a replyTo of 0n gives undefined, 7n gives
  // 7. The message's own id and its channel's are converted without that test, so a 0 there stays
  // 0.
  return {
    id: Number(message.id),
    channel_id: Number(message.channelId),
    sender_pod: message.senderPod,
    sender_user_id: message.senderUserId ? Number(message.senderUserId) : undefined,
    sender_user: senderUserToCache(message.senderUser),
    sender_pod_info: senderPodToCache(message.senderPodInfo),
    message_type: message.messageType,
    body: message.body,
    content_json: message.contentJson,
    mentions_json: message.mentionsJson,
    reply_to: message.replyTo ? Number(message.replyTo) : undefined,
    edited_at: nonEmpty(message.editedAt),
    is_deleted: message.isDeleted,
    created_at: message.createdAt,
  } satisfies Record<keyof ProjectedChannelMessage, unknown>;
}

/** A JSON text that doesn't parse adds nothing: the message is shown by its body. */
export function fromCoreProjection(message: ProjectedChannelMessage): CachedChannelMessage {
  // The rest object is a new one, so setting content and mentions below leaves the given message
  // unchanged. ChannelMessages relies on this: it keeps the projected records and derives the
  // parsed ones from them once each. Nested sender records are shared by both, not copied.
  const { content_json, mentions_json, ...fields } = message;
  const record: CachedChannelMessage = fields;
  const content = parseJson(content_json);
  // Compared with undefined, not tested for truth, so that content such as 0 or false is kept.
  if (content !== undefined) record.content = content;
  const mentions = parseJson(mentions_json);
  // Stricter than for content: text that parses to a mere number, for instance, adds no mentions,
  // since readers expect an object with keys.
  if (isJsonObject(mentions)) record.mentions = mentions;
  return record;
}

/**
 * Reverses fromCoreProjection by value, not by letter: content read from `{ "a": 1 }` is written
 * as `{"a":1}`. Text that didn't parse left no content, so it can't be restored here.
 */
export function toCoreProjection(message: CachedChannelMessage): ProjectedChannelMessage {
  const { content, mentions, ...fields } = message;
  const record: ProjectedChannelMessage = fields;
  if (content !== undefined) record.content_json = JSON.stringify(content);
  if (mentions !== undefined) record.mentions_json = JSON.stringify(mentions);
  return record;
}

export function channelMessageToProto(message: CachedChannelMessage): StateMessage {
  // Two steps, because the state's message holds content and mentions as text: they are
  // stringified first, then the fields are renamed and the ids widened.
  return cacheToStateMessage(toCoreProjection(message));
}

export function cacheToStateMessage(message: ProjectedChannelMessage): StateMessage {
  const { sender_user, sender_pod_info } = message;
  // BigInt throws on undefined and on fractions. The ids that a message must have fall back to 0,
  // while the sender and the answered message, which may be absent, go through optionalInt64.
  return messageOf(StateMessageSchema, {
    id: BigInt(message.id ?? 0),
    channelId: BigInt(message.channel_id ?? 0),
    senderPod: message.sender_pod,
    senderPodInfo: sender_pod_info && {
      podKey: sender_pod_info.pod_key,
      alias: sender_pod_info.alias,
      agent: sender_pod_info.agent && { name: sender_pod_info.agent.name },
    },
    senderUserId: optionalInt64(message.sender_user_id),
    senderUser: sender_user && {
      id: BigInt(sender_user.id ?? 0),
      username: sender_user.username,
      name: sender_user.name,
      avatarUrl: sender_user.avatar_url,
    },
    body: message.body,
    contentJson: message.content_json,
    mentionsJson: message.mentions_json,
    replyTo: optionalInt64(message.reply_to),
    messageType: message.message_type,
    createdAt: message.created_at,
    editedAt: message.edited_at,
    isDeleted: message.is_deleted,
  });
}

export function memberFromProto(member: ChannelMember | ChannelMemberEntry): CachedChannelMember {
  // Serves the service's members and the state's entries alike, since it reads only fields that
  // both have; memberToCache is the same function under another name.
  return {
    channel_id: Number(member.channelId),
    user_id: Number(member.userId),
    role: member.role,
    is_muted: member.isMuted,
    joined_at: member.joinedAt,
  };
}

/** The state's member entries have the same fields. */
export const memberToCache = memberFromProto;

export function cacheToStateMember(member: CachedChannelMember): ChannelMemberEntry {
  return messageOf(ChannelMemberEntrySchema, {
    channelId: BigInt(member.channel_id ?? 0),
    userId: BigInt(member.user_id ?? 0),
    role: member.role,
    isMuted: member.is_muted,
    joinedAt: member.joined_at,
  });
}

export function channelPodToCache(pod: Pod): CachedChannelPod {
  // Keeps five fields of the pod and drops the rest, so a pod that goes through here and back
  // through cacheToStatePod is not the full pod again.
  return {
    id: Number(pod.id),
    pod_key: pod.podKey,
    alias: pod.alias,
    status: pod.status,
    agent_status: pod.agentStatus,
  } satisfies Record<keyof CachedChannelPod, unknown>;
}

export function cacheToStatePod(pod: CachedChannelPod): Pod {
  // Fields that aren't given here are left at their protobuf defaults, so the result should not
  // replace a complete pod.
  return create(PodSchema, {
    id: BigInt(pod.id ?? 0),
    podKey: pod.pod_key,
    alias: pod.alias,
    status: pod.status,
    agentStatus: pod.agent_status,
  });
}
