// A channel in the side panel: its name, its last message with the time, and its unread messages.
import type { CachedMessagePreview } from '@corvantile/state/channel/channel-records.ts';
import { Lock } from 'lucide-react';
import type { ComponentProps } from 'react';
import { cn } from '@/components/ui/class-names.ts';
import { RelativeTime } from '@/components/ui/RelativeTime.tsx';
import { chosenRowLook, rowLook } from '@/components/ui/row-look.ts';
import { type Translator, useTranslations } from '@/lib/i18n/translations.tsx';
import { ChannelUnreadBadge } from './ChannelUnreadBadge.tsx';
import { useChannelHasDraft } from './channel-drafts.ts';
import { type ChannelEntry, lastActivity } from './channel-groups.ts';

/**
 * Draws a channel as a button with two lines, and works out what the second one says. The preview
 * is taken from the last message or else the description, and a tag for a mention or a draft may
 * stand before it. Selecting the channel takes away the mention tag, but a draft tag can still
 * show. Other props are spread on the button first, so that a wrapper can add its handlers but
 * can't replace `type` or `aria-current`.
 */
export interface ChannelListItemProps extends ComponentProps<'button'> {
  entry: ChannelEntry;
  isSelected: boolean;
  unreadCount?: number;
  mentionCount?: number;
  manuallyUnread?: boolean;
}

/**
 * The values are translation keys within `channels.sidebar`, the scope of the translator that is
 * passed to `previewLabel`.
 */
const TYPE_LABELS: Record<string, string | undefined> = {
  attachment: 'typeAttachment',
  code: 'typeCode',
  command: 'typeCommand',
};

function previewLabel({ message_type, content_preview }: CachedMessagePreview, t: Translator): string {
  // A message without a type, or with one that is not in the table, shows its own content.
  const label = TYPE_LABELS[message_type ?? ''];
  return label ? t(label) : content_preview;
}

export function ChannelListItem({
  entry,
  isSelected,
  unreadCount = 0,
  mentionCount = 0,
  manuallyUnread = false,
  className,
  ...rest
}: ChannelListItemProps) {
  const t = useTranslations('channels.sidebar');
  const { channel, lastMessage, isAwaited } = entry;
  const hasDraft = useChannelHasDraft(channel.id);
  // While the entry is awaited, the description is held back, as a last message might replace it a
  // moment later.
  const about = isAwaited ? '' : (channel.description ?? '');
  const said = lastMessage ? previewLabel(lastMessage, t) : about;
  // The description is never given a sender: the prefix needs a last message that names one.
  const preview = lastMessage?.sender_name ? `${lastMessage.sender_name}: ${said}` : said;
  // A mention wins over a draft. With 2 mentions and a draft, an unselected channel shows `atMe`,
  // and a selected one `draftTag`.
  const tag = mentionCount > 0 && !isSelected ? t('atMe') : hasDraft && t('draftTag');
  // A channel that was marked by hand counts as new even with 0 unread messages.
  const isNew = !isSelected && (unreadCount > 0 || manuallyUnread);
  return (
    <button
      {...rest}
      type="button"
      aria-current={isSelected || undefined}
      className={cn(
        rowLook,
        'h-auto min-h-11 w-full items-start py-1.5',
        isSelected && chosenRowLook,
        className,
      )}
    >
      <span className="flex h-5 w-4 shrink-0 items-center justify-center text-muted-foreground">
        {channel.visibility === 'private' ? <Lock className="size-3.5" /> : '#'}
      </span>
      <span className="min-w-0 flex-1">
        <span className="flex items-baseline gap-2">
          <span className={cn('min-w-0 flex-1 truncate', (isSelected || isNew) && 'font-semibold')}>
            {channel.name}
          </span>
          <RelativeTime
            format="short"
            time={lastActivity(entry)}
            className="shrink-0 font-normal text-muted-foreground text-xs tabular-nums"
          />
        </span>
        <span className="flex h-4 items-center gap-1.5 font-normal text-xs">
          {tag && <span className="shrink-0 text-destructive">{tag}</span>}
          <span className="min-w-0 flex-1 truncate text-muted-foreground">{preview}</span>
          <ChannelUnreadBadge
            unreadCount={unreadCount}
            mentionCount={mentionCount}
            manuallyUnread={manuallyUnread}
            isMuted={channel.is_muted ?? false}
            isSelected={isSelected}
          />
        </span>
      </span>
    </button>
  );
}
