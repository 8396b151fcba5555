// The header of a channel: its name, the number of members and agents, its ticket and repository.
import { Ellipsis, LogIn, Search } from 'lucide-react';
import { Fragment } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { IconButton } from '@/components/ui/IconButton.tsx';
import { useChannelLinks } from '@/lib/channels/channel-links.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { ChannelName } from './ChannelName.tsx';
import type { ChannelChat } from './use-channel-chat.ts';
import { useJoinChannel } from './use-join-channel.ts';

/**
 * Shows a channel's name with a line of facts below it, and the actions beside them. The counts
 * and the channel record come from the parent's chat object, and the ticket and repository are
 * looked up from that record. Someone who may join gets the join button in place of the search and
 * rail buttons. The parent holds the state of the search and the rail, and this header only
 * reports the clicks.
 */
export interface ChannelHeaderProps {
  chat: ChannelChat;
  onOpenSearch: () => void;
  onToggleRail: () => void;
  railOpen: boolean;
}

/**
 * While the chat is awaited, the facts are left out but their line keeps its fixed height, so the
 * header doesn't jump when they appear.
 */
export function ChannelHeader({ chat, onOpenSearch, onToggleRail, railOpen }: ChannelHeaderProps) {
  const t = useTranslations('channels');
  const { channelId, currentChannel: channel, channelName, agentCount } = chat;
  const { ticket, repository } = useChannelLinks(channel);
  const { joining, join } = useJoinChannel(channelId);
  // Absent entries are falsy and are dropped at the end, so that a separator stands only between
  // facts that are shown. With a repository but no ticket, three facts and two dots remain.
  const facts = [
    t('header.agentsCount', { count: agentCount }),
    channel && t('header.membersCount', { count: channel.member_count ?? 0 }),
    ticket && (
      <>
        {t('header.linkedTo')} <span className="text-primary">{ticket.slug}</span>
      </>
    ),
    repository && <span className="font-mono">{repository.name}</span>,
  ].filter(Boolean);
  // The comparison with `false` is strict: nobody is asked to join while the channel or the
  // membership is unknown.
  const mayJoin = channel?.is_member === false && channel.visibility !== 'private';
  return (
    <header className="flex shrink-0 items-center gap-2 border-b px-4 py-2">
      <div className="min-w-0 flex-1">
        <ChannelName
          name={channelName}
          visibility={channel?.visibility}
          className="font-semibold text-base"
        />
        <p className="h-4 truncate text-muted-foreground text-xs">
          {!chat.isAwaited &&
            facts.map((fact, index) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: the entries are identified by their position
              <Fragment key={index}>
                {index > 0 && ' · '}
                {fact}
              </Fragment>
            ))}
        </p>
      </div>
      {mayJoin ? (
        <Button size="sm" loading={joining} onClick={join}>
          <LogIn />
          {t('actions.join')}
        </Button>
      ) : (
        <>
          <IconButton label={t('header.search')} onClick={onOpenSearch}>
            <Search />
          </IconButton>
          <IconButton
            label={t('header.more')}
            aria-pressed={railOpen}
            onClick={onToggleRail}
            className={railOpen ? 'bg-accent text-foreground' : undefined}
          >
            <Ellipsis />
          </IconButton>
        </>
      )}
    </header>
  );
}
