// A channel message in the form that the components use.
import type { CachedChannelMessage } from '@corvantile/state/channel/channel-records.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { type StructuredMessageContent, structuredContent } from './message-content.ts';

export interface ChannelMessageView {
  id: number;
  /** The text as typed, in Markdown. */
  body: string;
  content?: StructuredMessageContent;
  /** "system" for notices of the service. Other messages have a sender. */
  messageType: string;
  /** `channel`: the whole channel was mentioned. `users`: the ids of the mentioned users. */
  mentions?: { channel?: boolean; users?: readonly number[] };
  editedAt?: string;
  createdAt: string;
  /** This is the first unread message. */
  isUnreadStart?: boolean;
  /** The sender, if it is a pod. */
  pod?: { podKey: string; alias?: string; agent?: { name: string } };
  /** The sender, if it is a user. */
  user?: { id: number; username: string; name?: string; avatarUrl?: string };
}

export function transformMessage(message: CachedChannelMessage): ChannelMessageView {
  const { sender_pod_info: pod, sender_pod, sender_user: user } = message;
  return {
    id: message.id,
    body: message.body,
    content: structuredContent(message.content),
    messageType: message.message_type,
    mentions: message.mentions,
    editedAt: message.edited_at,
    createdAt: message.created_at,
    pod: pod
      ? { podKey: pod.pod_key, alias: pod.alias, agent: pod.agent }
      : sender_pod
        ? { podKey: sender_pod }
        : undefined,
    user: user && { id: user.id, username: user.username, name: user.name, avatarUrl: user.avatar_url },
  };
}

export function mentionsMe({ mentions }: ChannelMessageView, userId: number | undefined): boolean {
  if (!mentions) return false;
  const { channel, users } = mentions;
  return Boolean(channel) || (userId !== undefined && Array.isArray(users) && users.includes(userId));
}

export const isToolCall = ({ content }: ChannelMessageView) => content?.kind === 'tool_call';

const MERGE_WINDOW_MS = 5 * 60_000;

/** Whether the message follows one of the same sender closely enough to be shown without name and time. */
export function continuesGroup(
  message: ChannelMessageView,
  previous: ChannelMessageView | undefined,
): boolean {
  if (!previous || message.messageType === 'system' || previous.messageType === 'system') return false;
  if (isToolCall(message) || isToolCall(previous) || senderKey(message) !== senderKey(previous)) return false;
  const sent = new Date(message.createdAt);
  const before = new Date(previous.createdAt);
  return isSameDay(sent, before) && sent.getTime() - before.getTime() < MERGE_WINDOW_MS;
}

function senderKey({ pod, user }: ChannelMessageView): string {
  if (pod) return `pod:${pod.podKey}`;
  return user ? `user:${user.id}` : 'unknown';
}

const isSameDay = (one: Date, other: Date) => one.toDateString() === other.toDateString();

/** The label of the day, if the message is the first one of its day. */
export function newDayLabel(
  message: ChannelMessageView,
  previous: ChannelMessageView | undefined,
  t: Translator,
  now = new Date(),
): string | undefined {
  const day = new Date(message.createdAt);
  if (previous && isSameDay(day, new Date(previous.createdAt))) return undefined;
  if (isSameDay(day, now)) return t('channels.messages.today');
  const yesterday = new Date(now.getFullYear(), now.getMonth(), now.getDate() - 1);
  return isSameDay(day, yesterday) ? t('channels.messages.yesterday') : day.toLocaleDateString();
}
