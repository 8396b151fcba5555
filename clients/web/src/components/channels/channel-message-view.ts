// A channel message as the screens draw it.
import type { CachedChannelMessage } from '@corvantile/state/channel/channel-records.ts';
import type { CachedPod } from '@corvantile/state/pod/pod-records.ts';
import type { MentionRef } from '@/lib/channels/channel-client.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { getPodDisplayName } from '@/lib/pods/pod-display-name.ts';

export interface ChannelMessageView {
  id: number;
  /** The text as it was written, in Markdown. */
  body: string;
  /** Whom the text mentions, by the names that stand after "@". */
  mentioned: Record<string, MentionRef>;
  /** The address of an attached file. */
  attachment?: string;
  /** "system" for notices; everything else was written by somebody. */
  messageType: string;
  editedAt?: string;
  createdAt: string;
  /** The sender, if it is a pod. */
  pod?: { podKey: string; alias?: string; agent?: { name: string } };
  /** The sender, if it is a person. */
  user?: { id: number; username: string; name?: string };
}

export function transformMessage(message: CachedChannelMessage): ChannelMessageView {
  const { sender_pod_info: pod, sender_user: user } = message;
  const content = message.content as { attachment_key?: unknown } | undefined;
  return {
    id: message.id,
    body: message.body,
    mentioned: extractMentionMap(message.content),
    attachment: typeof content?.attachment_key === 'string' ? content.attachment_key : undefined,
    messageType: message.message_type,
    editedAt: message.edited_at,
    createdAt: message.created_at,
    pod: pod
      ? { podKey: pod.pod_key, alias: pod.alias, agent: pod.agent }
      : message.sender_pod
        ? { podKey: message.sender_pod }
        : undefined,
    user: user && { id: user.id, username: user.username, name: user.name },
  };
}

/** Every mention in a message's structured content. An edited text must send them again, or they are lost. */
export function extractMentionMap(content: unknown): Record<string, MentionRef> {
  if (typeof content !== 'object' || content === null) return {};
  const { type, display, entity_type, entity_key } = content as Record<string, unknown>;
  if (type === 'mention' && display && entity_key && (entity_type === 'user' || entity_type === 'pod')) {
    return { [String(display)]: { entity_type, entity_key: String(entity_key) } };
  }
  return Object.assign({}, ...Object.values(content).map(extractMentionMap));
}

export function getSenderName({ pod, user }: ChannelMessageView, pods: readonly CachedPod[]): string {
  if (pod) {
    const known = pods.find((each) => each.pod_key === pod.podKey);
    return getPodDisplayName(known ?? { pod_key: pod.podKey, alias: pod.alias, agent: pod.agent });
  }
  return user?.name || user?.username || 'Unknown';
}

const MERGE_WINDOW_MS = 5 * 60_000;

/** Whether the message goes on where its sender left off, so that it needs no name and time of its own. */
export function continuesGroup(
  message: ChannelMessageView,
  previous: ChannelMessageView | undefined,
): boolean {
  if (!previous || message.messageType === 'system' || previous.messageType === 'system') return false;
  if (senderKey(message) !== senderKey(previous)) return false;
  const sent = new Date(message.createdAt);
  const before = new Date(previous.createdAt);
  return isSameDay(sent, before) && sent.getTime() - before.getTime() < MERGE_WINDOW_MS;
}

const senderKey = ({ pod, user }: ChannelMessageView) => pod?.podKey ?? `user:${user?.id}`;

const isSameDay = (one: Date, other: Date) => one.toDateString() === other.toDateString();

export function dayLabel(createdAt: string, t: Translator, now = new Date()): string {
  const day = new Date(createdAt);
  if (isSameDay(day, now)) return t('channels.messages.today');
  const yesterday = new Date(now.getFullYear(), now.getMonth(), now.getDate() - 1);
  return isSameDay(day, yesterday) ? t('channels.messages.yesterday') : day.toLocaleDateString();
}
