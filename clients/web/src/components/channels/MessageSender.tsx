// The sender of a message: the avatar beside it and the line above it.
import type { CSSProperties } from 'react';
import { Avatar } from '@/components/ui/Avatar.tsx';
import { cn } from '@/components/ui/class-names.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { getPodDisplayName, type NamedPod } from '@/lib/pods/pod-display-name.ts';
import { usePod } from '@/lib/pods/pod-store.ts';
import type { ChannelMessageView } from './channel-message-view.ts';
import { paletteFor } from './sender-look.ts';

const tagLook = 'shrink-0 rounded-sm bg-secondary px-1 text-muted-foreground text-xs';

/** Uses the current name of a pod, which may have changed since the message. */
export function useSenderName(message: ChannelMessageView): string {
  return senderName(message, usePod(message.pod?.podKey));
}

export function senderName({ pod, user }: ChannelMessageView, known?: NamedPod): string {
  if (pod) return getPodDisplayName(known ?? { pod_key: pod.podKey, alias: pod.alias, agent: pod.agent });
  return user?.name || user?.username || 'Unknown';
}

export function SenderAvatar({ message }: { message: ChannelMessageView }) {
  const name = useSenderName(message);
  const { pod, user } = message;
  const [letter = '?'] = name.trim();
  return (
    <span style={{ '--sender': paletteFor(pod?.podKey ?? user?.id ?? name) } as CSSProperties}>
      <Avatar
        name={name}
        kind={pod ? 'pod' : 'person'}
        picture={user?.avatarUrl}
        className={cn('bg-(--sender) text-white', pod && 'font-mono')}
      >
        {letter.toUpperCase()}
      </Avatar>
    </span>
  );
}

export interface SenderLineProps {
  message: ChannelMessageView;
  /** The user's role in this channel. */
  role?: string | undefined;
  time: string;
  t: Translator;
}

export function SenderLine({ message, role, time, t }: SenderLineProps) {
  const agent = message.pod?.agent?.name;
  return (
    <header className="flex items-baseline gap-2">
      <span className="truncate font-semibold">{useSenderName(message)}</span>
      {agent && <span className={`${tagLook} font-mono`}>{agent}</span>}
      {role === 'creator' && <span className={tagLook}>{t('channels.members.owner')}</span>}
      <time dateTime={message.createdAt} className="shrink-0 text-muted-foreground text-xs">
        {time}
      </time>
    </header>
  );
}
