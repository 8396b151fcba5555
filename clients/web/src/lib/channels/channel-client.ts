// The calls of the channel service, and `channelApi` for the screens that manage a channel.

import { getChannelState } from '@corvantile/desktop-adapter/service-registry.ts';
import { ChannelService } from '@corvantile/schema/channel';
import {
  InsertChannelRequestSchema,
  RemoveChannelMemberRequestSchema,
} from '@corvantile/schema/channel_state';
import {
  type CachedChannel,
  type CachedChannelMember,
  type CachedChannelMessage,
  type CachedChannelPod,
  cacheToStateChannel,
  channelFromProto,
  memberFromProto,
  messageFromProto,
} from '@corvantile/state/channel/channel-records.ts';
import { encodeMessage } from '@corvantile/state/messages/encoded.ts';
import { parseJsonList } from '@corvantile/state/messages/json-text.ts';
import { callListRaw } from '@/lib/requests/list-call.ts';
import { call, callRaw, type Id, id64, optionalId64 } from '@/lib/requests/service-call.ts';
import { currentOrgSlug } from '@/lib/session/auth-store.ts';

/** The user or pod that a mention refers to. */
export interface MentionRef {
  entity_type: 'user' | 'pod';
  /** A user id as text, or a pod key. */
  entity_key: string;
}

/**
 * The fields that sending and editing have in common. `textFields` turns them into the names of
 * the request.
 */
export interface ChannelMessagePayload {
  /** The text as typed. */
  source: string;
  /** By the mention's text in the source. */
  mentions?: Record<string, MentionRef>;
  attachment_key?: string;
}

/** The optional parts of a message. */
export interface SendMessagePayload extends ChannelMessagePayload {
  /**
   * Any value that can be written as JSON; it is sent as text in `contentJson`.
   */
  content?: unknown;
  pod_key?: string;
  reply_to?: Id;
}

/**
 * An option that is left out is passed on as undefined, so no default is chosen here.
 */
export interface ListChannelsOptions {
  includeArchived?: boolean;
  repositoryId?: Id;
  ticketSlug?: string;
}

export interface CreateChannelInput {
  name: string;
  description?: string;
  document?: string;
  repository_id?: Id;
  ticket_slug?: string;
  /** "public" or "private". */
  visibility?: string;
  member_ids?: Id[];
}

/**
 * A field left out is passed on as undefined, while an empty text is passed on as it is. Keep the
 * two apart when clearing a description or document.
 */
export interface ChannelChanges {
  name?: string;
  description?: string;
  document?: string;
}

/** The read state of every channel, keyed by the channel id as text. */
export interface UnreadSummary {
  /**
   * Like `mentions`, a count for each channel id in the reply. A channel may have no entry, so
   * look-ups have to allow for undefined.
   */
  unread: Record<string, number>;
  mentions: Record<string, number>;
  /** The last message read. */
  lastRead: Record<string, number>;
  manuallyUnread: Record<string, boolean>;
}

/** The encoded reply, for the channel state. */
export function listChannelsRaw(
  orgSlug: string,
  { includeArchived, repositoryId, ticketSlug }: ListChannelsOptions = {},
): Promise<Uint8Array> {
  // Ids go through `id64`, or `optionalId64` where they may be missing, before they enter a
  // request. The same holds for the other calls below.
  const fields = { orgSlug, includeArchived, repositoryId: optionalId64(repositoryId), ticketSlug };
  return callRaw(ChannelService.method.listChannels, fields);
}

/**
 * Decodes the reply into a cached record but doesn't store it. `getChannelRaw` sends the same
 * request and leaves the reply encoded.
 */
export async function getChannel(orgSlug: string, id: Id): Promise<CachedChannel> {
  const fields = { orgSlug, id: id64(id) };
  return channelFromProto(await call(ChannelService.method.getChannel, fields));
}

export function getChannelRaw(orgSlug: string, id: Id): Promise<Uint8Array> {
  const fields = { orgSlug, id: id64(id) };
  return callRaw(ChannelService.method.getChannel, fields);
}

export async function createChannel(
  orgSlug: string,
  input: CreateChannelInput,
  draftId?: string,
): Promise<CachedChannel> {
  // Missing members become an empty list, unlike the other optional fields, which stay undefined.
  // `draftId` isn't one of the fields; it is handed to `call` separately.
  const fields = {
    orgSlug,
    name: input.name,
    description: input.description,
    document: input.document,
    repositoryId: optionalId64(input.repository_id),
    ticketSlug: input.ticket_slug,
    visibility: input.visibility,
    memberIds: (input.member_ids ?? []).map(id64),
  };
  return channelFromProto(await call(ChannelService.method.createChannel, fields, draftId));
}

export async function updateChannel(orgSlug: string, id: Id, data: ChannelChanges): Promise<CachedChannel> {
  // Picked by name, so other properties that an object may carry at run time don't get into the
  // request.
  const { name, description, document } = data;
  const reply = await call(ChannelService.method.updateChannel, {
    orgSlug,
    id: id64(id),
    name,
    description,
    document,
  });
  return channelFromProto(reply);
}

/**
 * Resolves with the text of the reply, not with a channel. A caller that needs the changed record
 * has to fetch it or change its own copy.
 */
export async function archiveChannel(orgSlug: string, id: Id): Promise<string> {
  const reply = await call(ChannelService.method.archiveChannel, { orgSlug, id: id64(id) });
  return reply.message;
}

export async function unarchiveChannel(orgSlug: string, id: Id): Promise<string> {
  const reply = await call(ChannelService.method.unarchiveChannel, { orgSlug, id: id64(id) });
  return reply.message;
}

/** The newest page, or with `beforeId` the page of messages older than that one. */
export function listChannelMessagesRaw(
  orgSlug: string,
  channelId: Id,
  { beforeId, limit }: { beforeId?: Id; limit?: number } = {},
): Promise<Uint8Array> {
  // Without `limit`, the size of the page is left to the service.
  const fields = { orgSlug, channelId: id64(channelId), beforeId: optionalId64(beforeId), limit };
  return callRaw(ChannelService.method.listChannelMessages, fields);
}

export async function searchChannelMessages(
  orgSlug: string,
  channelId: Id,
  query: string,
  limit?: number,
): Promise<CachedChannelMessage[]> {
  const reply = await call(ChannelService.method.searchChannelMessages, {
    orgSlug,
    channelId: id64(channelId),
    query,
    limit,
  });
  return reply.items.map(messageFromProto);
}

function textFields(payload: ChannelMessagePayload & { content?: unknown }) {
  const mentions = Object.entries(payload.mentions ?? {}).map(([text, mention]) => [
    text,
    { entityType: mention.entity_type, entityKey: mention.entity_key },
  ]);
  // Just an undefined `content` is left out. Null is a value here and is sent as the text "null".
  return {
    source: payload.source,
    mentions: Object.fromEntries(mentions),
    contentJson: payload.content === undefined ? undefined : JSON.stringify(payload.content),
    attachmentKey: payload.attachment_key,
  };
}

/** Resolves with the message as the service has stored it. */
export async function sendChannelMessage(
  orgSlug: string,
  channelId: Id,
  payload: SendMessagePayload,
  draftId?: string,
): Promise<CachedChannelMessage> {
  // `textFields` doesn't cover the pod and the message replied to, so they are added here and
  // exist for new messages alone.
  const fields = {
    orgSlug,
    channelId: id64(channelId),
    ...textFields(payload),
    podKey: payload.pod_key,
    replyTo: optionalId64(payload.reply_to),
  };
  return messageFromProto(await call(ChannelService.method.sendChannelMessage, fields, draftId));
}

export async function editChannelMessage(
  orgSlug: string,
  channelId: Id,
  messageId: Id,
  payload: ChannelMessagePayload & { content?: unknown },
): Promise<CachedChannelMessage> {
  // Neither a pod nor a reply target is sent, so an edit can't ask to change them. There is no
  // draft id either.
  const reply = await call(ChannelService.method.editChannelMessage, {
    orgSlug,
    channelId: id64(channelId),
    messageId: id64(messageId),
    ...textFields(payload),
  });
  return messageFromProto(reply);
}

export async function deleteChannelMessage(orgSlug: string, channelId: Id, messageId: Id): Promise<void> {
  await call(ChannelService.method.deleteChannelMessage, {
    orgSlug,
    channelId: id64(channelId),
    messageId: id64(messageId),
  });
}

export async function markChannelRead(orgSlug: string, channelId: Id, messageId: Id): Promise<void> {
  await call(ChannelService.method.markChannelRead, {
    orgSlug,
    channelId: id64(channelId),
    messageId: id64(messageId),
  });
}

/**
 * The reply has 64-bit counts as bigint, which can't be mixed with numbers in arithmetic: `{ '12':
 * 3n }` becomes `{ '12': 3 }`. Values are exact up to 2^53 - 1.
 */
function toNumbers(counts: Record<string, bigint>): Record<string, number> {
  return Object.fromEntries(Object.entries(counts).map(([channelId, count]) => [channelId, Number(count)]));
}

export async function getChannelUnreadCounts(orgSlug: string): Promise<UnreadSummary> {
  const reply = await call(ChannelService.method.getChannelUnreadCounts, { orgSlug });
  // `lastRead` holds message ids, not counts, but needs the same conversion and has the same
  // limit. The flags in `manuallyUnread` are passed on unchanged.
  return {
    unread: toNumbers(reply.unread),
    mentions: toNumbers(reply.mentions),
    lastRead: toNumbers(reply.lastRead),
    manuallyUnread: reply.manuallyUnread,
  };
}

export async function markChannelUnread(orgSlug: string, channelId: Id): Promise<void> {
  await call(ChannelService.method.markChannelUnread, { orgSlug, channelId: id64(channelId) });
}

/** Resolves with the ids of the users who have read the message. */
export async function getMessageReadBy(orgSlug: string, channelId: Id, messageId: Id): Promise<number[]> {
  const reply = await call(ChannelService.method.getMessageReadBy, {
    orgSlug,
    channelId: id64(channelId),
    messageId: id64(messageId),
  });
  // `Number` reads just its first argument, so the index that `map` adds does no harm.
  return reply.userIds.map(Number);
}

/**
 * Sets the state instead of toggling it: false unmutes, and repeating a call asks for the same
 * result. `pinChannel` works the same way.
 */
export async function muteChannel(orgSlug: string, id: Id, muted: boolean): Promise<void> {
  await call(ChannelService.method.muteChannel, { orgSlug, id: id64(id), muted });
}

export async function pinChannel(orgSlug: string, id: Id, pinned: boolean): Promise<void> {
  await call(ChannelService.method.pinChannel, { orgSlug, id: id64(id), pinned });
}

export async function listChannelMembers(
  orgSlug: string,
  id: Id,
  { limit, offset }: { limit?: number; offset?: number } = {},
): Promise<{ members: CachedChannelMember[]; total: number }> {
  const reply = await call(ChannelService.method.listChannelMembers, {
    orgSlug,
    id: id64(id),
    limit,
    offset,
  });
  // `total` is the service's own figure, so with a `limit` it can be larger than the number of
  // members returned.
  return { members: reply.items.map(memberFromProto), total: Number(reply.total) };
}

/** Fetches all members: missing ones would be offered as candidates to add. */
export function listChannelMembersRaw(orgSlug: string, id: Id): Promise<Uint8Array> {
  // Takes no limit or offset, unlike `listChannelMembers`, since `callListRaw` is to bring the
  // whole list.
  const fields = { orgSlug, id: id64(id) };
  return callListRaw(ChannelService.method.listChannelMembers, fields);
}

/**
 * The request names no user, nor does that of `leaveChannel`. Other people are added and removed
 * by id with the two calls below them.
 */
export async function joinChannel(orgSlug: string, id: Id): Promise<void> {
  const fields = { orgSlug, id: id64(id) };
  await call(ChannelService.method.joinChannel, fields);
}

export async function leaveChannel(orgSlug: string, id: Id): Promise<void> {
  const fields = { orgSlug, id: id64(id) };
  await call(ChannelService.method.leaveChannel, fields);
}

export async function inviteChannelMembers(orgSlug: string, id: Id, userIds: Id[]): Promise<void> {
  await call(ChannelService.method.inviteChannelMembers, {
    orgSlug,
    id: id64(id),
    userIds: userIds.map(id64),
  });
}

export async function removeChannelMember(orgSlug: string, id: Id, userId: Id): Promise<void> {
  await call(ChannelService.method.removeChannelMember, { orgSlug, id: id64(id), userId: id64(userId) });
}

export function listChannelPodsRaw(orgSlug: string, id: Id): Promise<Uint8Array> {
  const fields = { orgSlug, id: id64(id) };
  return callRaw(ChannelService.method.listChannelPods, fields);
}

/**
 * A pod is identified by its key, a text, so it doesn't go through `id64`.
 */
export async function joinChannelPod(orgSlug: string, id: Id, podKey: string): Promise<void> {
  await call(ChannelService.method.joinChannelPod, { orgSlug, id: id64(id), podKey });
}

export async function leaveChannelPod(orgSlug: string, id: Id, podKey: string): Promise<void> {
  await call(ChannelService.method.leaveChannelPod, { orgSlug, id: id64(id), podKey });
}

/** Puts a channel into the channel state. Replies don't say whether the user has muted or pinned it, so that is kept. */
export function dispatchInsertChannel(channel: CachedChannel): void {
  // Has to be read before the insert, which replaces what the cache knows. It is undefined for a
  // new channel, and spreading that adds nothing.
  const known = getChannelState().cache.channel(channel.id);
  // Fields of the reply win over known ones, and those that it lacks are kept. A known name 'a'
  // with a reply of 'b' ends as 'b'. A property present as undefined would still overwrite, so a
  // converted reply must leave out what it doesn't know.
  const fields = { channel: cacheToStateChannel({ ...known, ...channel }) };
  void getChannelState().insert_channel(encodeMessage(InsertChannelRequestSchema, fields));
}

interface Done {
  message: 'ok';
}

/**
 * Gives calls with different results the same fixed answer, dropping for example the text from
 * `archiveChannel`. A rejection passes through, so 'ok' means that the work succeeded.
 */
async function done(work: Promise<unknown>): Promise<Done> {
  await work;
  return { message: 'ok' };
}

/** For the current organisation. Replies go into the channel state; callers have to tick the store. */
export const channelApi = {
  // The service comes first: if it fails, the rejection reaches the caller and the channel state
  // stays as it was. The state then gets the channel from the reply, not the requested changes.
  async update(id: Id, data: ChannelChanges): Promise<{ channel: CachedChannel }> {
    const channel = await updateChannel(currentOrgSlug(), id, data);
    dispatchInsertChannel(channel);
    return { channel };
  },
  // Neither this nor `unarchive` writes to the channel state, as the reply holds no channel.
  archive: (id: Id) => done(archiveChannel(currentOrgSlug(), id)),
  unarchive: (id: Id) => done(unarchiveChannel(currentOrgSlug(), id)),
  // The default of 20 applies here, not in `searchChannelMessages`. Results go to the caller and
  // aren't put into the channel state.
  async searchMessages(id: Id, q: string, limit = 20): Promise<{ messages: CachedChannelMessage[] }> {
    return { messages: await searchChannelMessages(currentOrgSlug(), id, q, limit) };
  },
  async getPods(id: Id): Promise<{ pods: CachedChannelPod[]; total: number }> {
    const reply = await listChannelPodsRaw(currentOrgSlug(), id);
    // Applied before the list is read back, or the result would be the former one. Reading it from
    // the state gives the caller the same pods as the screens that use the state.
    getChannelState().apply_fetched_pods(id64(id), reply);
    const pods = parseJsonList(getChannelState().channel_pods_json(id64(id))) as CachedChannelPod[];
    return { pods, total: pods.length };
  },
  // Joining and leaving don't touch the cached pods; `getPods` is what refreshes them.
  joinPod: (id: Id, podKey: string) => done(joinChannelPod(currentOrgSlug(), id, podKey)),
  leavePod: (id: Id, podKey: string) => done(leaveChannelPod(currentOrgSlug(), id, podKey)),
  inviteMembers: (id: Id, userIds: Id[]) => done(inviteChannelMembers(currentOrgSlug(), id, userIds)),
  async removeMember(id: Id, userId: Id): Promise<Done> {
    // Awaited before the state is changed, so a refused removal leaves the member in the list.
    await removeChannelMember(currentOrgSlug(), id, userId);
    const fields = { channelId: id64(id), userId: id64(userId) };
    getChannelState().remove_channel_member(encodeMessage(RemoveChannelMemberRequestSchema, fields));
    return { message: 'ok' };
  },
  async listMembers(id: Id): Promise<{ members: CachedChannelMember[]; total: number }> {
    // The same round trip through the state as in `getPods`. `total` is the length of the list
    // read back, not the figure that the service reports.
    const reply = await listChannelMembersRaw(currentOrgSlug(), id);
    getChannelState().apply_fetched_members(id64(id), reply);
    // The cast checks nothing at run time, so the JSON that the state writes has to match
    // `CachedChannelMember`.
    const members = parseJsonList(getChannelState().channel_members_json(id64(id))) as CachedChannelMember[];
    return { members, total: members.length };
  },
};
