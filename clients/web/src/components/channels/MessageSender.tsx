// The sender of a message: the avatar beside it and the line above it.
import type { CSSProperties } from 'react';
import { Avatar } from '@/components/ui/Avatar.tsx';
import { cn } from '@/components/ui/class-names.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import type { ChannelMessageView } from './channel-message-view.ts';
import { paletteFor } from './sender-look.ts';
import { useSenderName } from './sender-name.ts';

const tagLook = 'shrink-0 rounded-sm bg-secondary px-1 text-muted-foreground text-xs';

export function SenderAvatar({ message }: { message: ChannelMessageView }) {
  const name = useSenderName(message);
  const { pod, user } = message;
  // Destructuring a string takes its first code point, so an emoji isn't cut in half. The name "
  // ada" gives "A" below, and an empty name gives "?".
  const [letter = '?'] = name.trim();
  // The colour depends on the pod's key, otherwise on the user's id, and on the name only if both
  // are missing. A user who is renamed therefore keeps the colour. The cast is needed because
  // CSSProperties doesn't know custom properties.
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
  /**
   * Already formatted. It may be empty, as it is for messages that aren't confirmed yet.
   */
  time: string;
  t: Translator;
}

export function SenderLine({ message, role, time, t }: SenderLineProps) {
  // Undefined for people and for pods without an agent, which then get no tag.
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
