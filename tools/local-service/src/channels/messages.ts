// Writing into a channel: the stored message with its blocks and mentions, and the events and notifications that it
// causes.
import { create } from '@bufbuild/protobuf';
import { ChannelMessageSchema, SenderPodInfoSchema, SenderUserSchema } from '@corvantile/schema/channel';
import type { Backend } from '../backend.ts';
import { invalid } from '../frame/problem.ts';
import type { UserRecord } from '../records/accounts.ts';
import {
  type ChannelMessageRecord,
  type ChannelRecord,
  channelMessages,
  channels,
  memberIdsOf,
  membershipIn,
} from '../records/channels.ts';
import { notify } from '../records/notifications.ts';
import { isLive, type PodRecord, podByKey } from '../records/pods.ts';
import { contentOf, type MentionTarget } from './message-content.ts';

export interface Writing {
  /** Markdown, as typed. */
  source: string;
  /** From a name as it stands after its "@" to the user or pod that it means. */
  mentions?: Record<string, MentionTarget>;
  /** Address of an uploaded file. */
  attachmentKey?: string | undefined;
  replyTo?: bigint | undefined;
  createdAt?: string;
}

/**
 * Told apart by which key is present, so a sender must have exactly one of the two.
 */
export type Sender = { user: UserRecord } | { pod: PodRecord };

/** Puts a message into the channel, and tells its members and those whom it mentions. */
export function post(
  backend: Backend,
  channel: ChannelRecord,
  sender: Sender,
  writing: Writing,
): ChannelMessageRecord {
  // Storing comes first, because the event and the notifications are built from the stored record,
  // including its mention fields.
  const message = addMessage(backend, channel, sender, writing);
  publish(backend, 'channel:message', channel, message);
  notifyUsers(backend, channel, sender, message);
  // Only a user's message asks pods. Their answers come back through `post` with a pod as sender,
  // so one answer can't set off another pod.
  if ('user' in sender) askMentionedPods(backend, channel, sender.user, writing);
  return message;
}

/** Stores a message without events and notifications: for demonstration data. */
export function addMessage(
  { store }: Backend,
  channel: ChannelRecord,
  sender: Sender,
  writing: Writing,
): ChannelMessageRecord {
  // One time serves both the message and the channel's `updatedAt`, so the two agree even when the
  // caller supplies a past date.
  const createdAt = writing.createdAt ?? new Date().toISOString();
  // The two mention fields are taken out before the schema message is created and are put on the
  // record beside it when it is added.
  const { mentionedUserIds, mentionsEverybody, ...text } = written(writing);
  const message = create(ChannelMessageSchema, {
    channelId: channel.id,
    ...text,
    ...senderFields(sender),
    replyTo: writing.replyTo,
    createdAt,
  });
  channels(store).change(channel.id, { updatedAt: createdAt });
  return channelMessages(store).add({ ...message, mentionedUserIds, mentionsEverybody });
}

/** A line about the channel itself, such as who joined. */
export function announce(backend: Backend, channel: ChannelRecord, body: string): void {
  // Goes around `addMessage`: the text isn't parsed for blocks or mentions, nobody is notified,
  // and the channel's `updatedAt` stays as it was.
  const message = channelMessages(backend.store).add({
    ...create(ChannelMessageSchema, {
      channelId: channel.id,
      messageType: 'system',
      body,
      createdAt: new Date().toISOString(),
    }),
    mentionedUserIds: [],
    mentionsEverybody: false,
  });
  publish(backend, 'channel:message', channel, message);
}

/**
 * Recomputes everything that follows from the text, so `writing` must repeat the attachment key if
 * the file is to stay; otherwise the type and the content are stored without it. `replyTo` and
 * `createdAt` are not read here. An edit sends an event but no notifications, and asks no pods.
 */
export function rewrite(
  backend: Backend,
  channel: ChannelRecord,
  message: ChannelMessageRecord,
  writing: Writing,
): ChannelMessageRecord {
  const changed = channelMessages(backend.store).change(message.id, {
    ...written(writing),
    editedAt: new Date().toISOString(),
  });
  publish(backend, 'channel:message_edited', channel, changed);
  return changed;
}

/** The fields that follow from the text alone. */
function written({ source, mentions: picked = {}, attachmentKey }: Writing) {
  if (!source.trim() && !attachmentKey) throw invalid('A message needs a text or a file');
  const mentions = Object.fromEntries(Object.entries(picked).filter(([name]) => source.includes(`@${name}`)));
  const blocks = contentOf(source, mentions);
  // The digit test comes before the conversion because `BigInt` throws on other text. Mentioned
  // pods are left out here; `askMentionedPods` deals with them.
  const mentionedUserIds = Object.values(mentions)
    .filter(({ entityType, entityKey }) => entityType === 'user' && /^\d+$/.test(entityKey))
    .map(({ entityKey }) => BigInt(entityKey));
  const mentionsEverybody = /(^|\s)@(channel|all)\b/.test(source);
  const isOnlyCode = blocks.length === 1 && blocks[0]?.type === 'code_block';
  // A file decides the message type even when the text is a single code block. User ids become
  // numbers in `mentionsJson` because `JSON.stringify` throws on a bigint.
  return {
    body: source,
    messageType: attachmentKey ? 'attachment' : isOnlyCode ? 'code' : 'text',
    contentJson: JSON.stringify({
      schema_version: 1,
      blocks,
      ...(attachmentKey ? { attachment_key: attachmentKey } : {}),
    }),
    mentionsJson: JSON.stringify({ channel: mentionsEverybody, users: mentionedUserIds.map(Number) }),
    mentionedUserIds,
    mentionsEverybody,
  };
}

function senderFields(sender: Sender) {
  if ('pod' in sender) {
    const { podKey, alias, agent } = sender.pod;
    return {
      senderPod: podKey,
      senderPodInfo: create(SenderPodInfoSchema, { podKey, alias, agent: agent && { name: agent.name } }),
    };
  }
  // An empty avatar address is turned into undefined, which leaves the field unset.
  const { id, username, name, avatarUrl } = sender.user;
  return {
    senderUserId: id,
    senderUser: create(SenderUserSchema, { id, username, name, avatarUrl: avatarUrl || undefined }),
  };
}

/**
 * The member list is read at the moment of sending, so whoever has just joined gets the event and
 * whoever has left doesn't.
 */
function publish(
  { store, events }: Backend,
  type: 'channel:message' | 'channel:message_edited',
  channel: ChannelRecord,
  message: ChannelMessageRecord,
): void {
  events.publish(channel.orgId, type, { channelId: channel.id, message }, memberIdsOf(store, channel.id));
}

function notifyUsers(
  backend: Backend,
  channel: ChannelRecord,
  sender: Sender,
  message: ChannelMessageRecord,
): void {
  // Undefined for a pod, which then excludes nobody from the recipients.
  const authorId = 'user' in sender ? sender.user.id : undefined;
  const others = memberIdsOf(backend.store, channel.id).filter((id) => id !== authorId);
  const named = message.mentionedUserIds.filter(
    // All may read a public channel, also those who haven't joined it.
    (id) => id !== authorId && (channel.visibility === 'public' || others.includes(id)),
  );
  // The set removes those who are reached twice. In a public channel with others 2 and 3, a
  // message to everybody that also names 3 and 9 gives 2, 3 and 9.
  const mentioned = [...new Set(message.mentionsEverybody ? [...others, ...named] : named)];
  const from = 'user' in sender ? sender.user.name : (sender.pod.alias ?? sender.pod.agent?.name ?? 'A pod');
  const about = {
    entityId: String(channel.id),
    body: message.body.slice(0, 200),
    link: `/channels/${channel.id}`,
  };
  // Muting isn't looked at here: a mention reaches members who have muted the channel.
  notify(backend, channel.orgId, mentioned, {
    ...about,
    source: 'channel:mention',
    title: `${from} mentioned you in #${channel.name}`,
    priority: 'high',
  });
  // Those already told of a mention are left out, so one message gives a person at most one
  // notification.
  notify(
    backend,
    channel.orgId,
    others.filter((id) => !mentioned.includes(id) && !membershipIn(backend.store, channel.id, id)?.isMuted),
    { ...about, source: 'channel:message', title: `${from} in #${channel.name}` },
  );
}

/**
 * An agent in conversation mode that is mentioned in its channel answers there. A terminal pod doesn't get the message:
 * the text would run as a command.
 */
function askMentionedPods(
  backend: Backend,
  channel: ChannelRecord,
  author: UserRecord,
  { source, mentions = {} }: Writing,
): void {
  // These are the mentions as picked, not yet filtered by `written`, so the name is looked for in
  // the text again. The pod must also belong to this channel.
  for (const [name, { entityType, entityKey }] of Object.entries(mentions)) {
    const isMeant =
      entityType === 'pod' && source.includes(`@${name}`) && channel.podKeys.includes(entityKey);
    if (!isMeant) continue;
    // Not awaited, so `post` returns before the pod has answered. Where there is no session, or
    // one without `ask`, the chain ends quietly.
    void backend.pods
      .session(entityKey)
      ?.ask?.(`${author.name} in #${channel.name}: ${source}`)
      .then((reply) => {
        // The pod is looked up afresh because it may have ended while it was working on the
        // answer. A blank reply posts nothing.
        const pod = podByKey(backend.store, channel.orgId, entityKey);
        if (reply.trim() && pod && isLive(pod)) post(backend, channel, { pod }, { source: reply.trim() });
      });
  }
}
