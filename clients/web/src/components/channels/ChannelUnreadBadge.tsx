// The unread badge at the end of a channel's row.
import { BellOff } from 'lucide-react';
import { cn } from '@/components/ui/class-names.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { type UnreadState, unreadMark } from './unread-mark.ts';

/**
 * The highest number written out: 99 is shown as "99", 100 as "99+".
 */
const MAX_COUNT = 99;

export function ChannelUnreadBadge(props: UnreadState) {
  const t = useTranslations('channels.sidebar');
  const { unreadCount, isMuted } = props;
  const mark = unreadMark(props);
  // The label carries the full count even where the badge shortens it: 120 is shown as "99+", but
  // the text is made from 120. It also describes the dots, which show no number. With a count of 0
  // there is nothing to tell but that the channel is marked as unread.
  const label = unreadCount > 0 ? t('unreadBadge', { count: unreadCount }) : t('markedUnread');
  return (
    <>
      {isMuted && <BellOff role="img" aria-label={t('muted')} className="size-3.5 text-muted-foreground" />}
      {mark === 'count' && (
        <span
          role="img"
          aria-label={label}
          className="min-w-4 rounded-full bg-destructive px-1 text-center font-semibold text-[10px]/4 text-destructive-foreground tabular-nums"
        >
          {unreadCount > MAX_COUNT ? `${MAX_COUNT}+` : unreadCount}
        </span>
      )}
      {(mark === 'dot' || mark === 'quiet-dot') && (
        <span
          role="img"
          aria-label={label}
          className={cn('size-2 rounded-full', mark === 'dot' ? 'bg-destructive' : 'bg-muted-foreground')}
        />
      )}
    </>
  );
}
