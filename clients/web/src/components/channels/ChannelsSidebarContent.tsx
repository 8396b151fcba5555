// The side panel of the channels. It lists the channels that the user has joined; the search finds all others, too.
import { MessagesSquare, RefreshCw } from 'lucide-react';
import { memo, type RefObject, useEffect, useMemo, useRef, useState } from 'react';
import { followArrowKeys } from '@/components/ui/arrow-keys.ts';
import { Button } from '@/components/ui/Button.tsx';
import { cn } from '@/components/ui/class-names.ts';
import { EmptyState } from '@/components/ui/EmptyState.tsx';
import { ErrorState } from '@/components/ui/ErrorState.tsx';
import { IconButton } from '@/components/ui/IconButton.tsx';
import { LongList } from '@/components/ui/LongList.tsx';
import { SearchField } from '@/components/ui/SearchField.tsx';
import { SkeletonRows } from '@/components/ui/Skeleton.tsx';
import {
  useChannelMessageStore,
  useManuallyUnread,
  useMentionCounts,
  useUnreadCounts,
} from '@/lib/channels/channel-message-store.ts';
import { getLastMessage, useChannelStore, useChannels } from '@/lib/channels/channel-store.ts';
import { isLastMessageAwaited, useLastMessage, useMissedMessages } from '@/lib/channels/last-messages.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useOnReturn } from '@/lib/realtime/use-on-return.ts';
import { useCurrentOrg } from '@/lib/session/auth-store.ts';
import { ChannelContextMenu } from './ChannelContextMenu.tsx';
import { ChannelListItem, type ChannelListItemProps } from './ChannelListItem.tsx';
import { CHANNEL_GROUPS, type ChannelEntry, groupChannels, isListed } from './channel-groups.ts';
import { focusOpenChannel } from './type-to-focus.ts';

/**
 * Needs an entry for each group in `CHANNEL_GROUPS`, as the heading of a group looks up its text
 * here.
 */
const GROUP_LABELS = {
  pinned: 'groupPinned',
  active: 'groupActive',
  linked: 'groupLinked',
  quiet: 'groupQuiet',
} as const;

export interface ChannelsSidebarContentProps {
  className?: string;
  /**
   * Without it the empty list offers no button for creating a channel.
   */
  onCreateChannel?: () => void;
}

/**
 * Owns the search field, the archive switch and the fetching, while `ChannelList` reads the
 * channels from the store and shows them. The search text and the switch live in the store, so
 * they don't depend on this panel staying mounted.
 */
export default function ChannelsSidebarContent({ className, onCreateChannel }: ChannelsSidebarContentProps) {
  const t = useTranslations();
  const org = useCurrentOrg();
  const search = useChannelStore((state) => state.searchQuery);
  const showArchived = useChannelStore((state) => state.showArchived);
  // Actions are read once through `getState`, without a subscription, so they cause no renders.
  const { setSearchQuery, setShowArchived, fetchChannels } = useChannelStore.getState();
  const [refreshing, setRefreshing] = useState(false);
  // Handed down to `LongList`, because the element that scrolls is here and not in the list
  // itself.
  const scroller = useRef<HTMLDivElement>(null);

  // biome-ignore lint/correctness/useExhaustiveDependencies: fetches again for another organisation
  useEffect(() => {
    // Nothing is fetched without an organization; the effect runs again once its slug is there.
    if (!org) return;
    // Archived channels are fetched whatever the switch says. `showArchived` only filters what is
    // already loaded, so toggling it needs no request.
    void fetchChannels({ includeArchived: true });
    void useChannelMessageStore.getState().fetchUnreadCounts();
  }, [org?.slug]);

  // No event tells of a new public channel before the user has joined it.
  const renew = () => fetchChannels({ includeArchived: true, silent: true });
  useOnReturn(renew);

  // Has its own flag beside the store's `loading`, so the button is disabled and spins only for a
  // refresh that the user asked for, not for the silent ones.
  const refresh = async () => {
    setRefreshing(true);
    await fetchChannels({ includeArchived: true });
    setRefreshing(false);
  };
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it handles the arrow keys of the rows in it
    <div
      className={cn('flex h-full flex-col', className)}
      onKeyDown={(event) => followArrowKeys(event, 'button[data-channel]')}
    >
      <div className="shrink-0 p-2">
        <SearchField
          value={search}
          onValueChange={(query) => {
            // Runs only when a search begins: typing "d", "de", "dep" renews the list once, at
            // "d". Clearing the field and typing again renews it again.
            if (!search && query) void renew();
            setSearchQuery(query);
          }}
          placeholder={t('channels.sidebar.searchPlaceholder')}
        />
      </div>
      <div ref={scroller} className="min-h-0 flex-1 overflow-y-auto px-2 pb-2">
        <ChannelList
          search={search}
          showArchived={showArchived}
          scroller={scroller}
          onCreate={onCreateChannel}
        />
      </div>
      <div className="flex shrink-0 items-center justify-between border-t p-2">
        <Button
          variant="ghost"
          size="sm"
          className="text-muted-foreground"
          onClick={() => setShowArchived(!showArchived)}
        >
          {t(showArchived ? 'channels.sidebar.hideArchived' : 'channels.sidebar.showArchived')}
        </Button>
        <IconButton label={t('channels.sidebar.refresh')} side="top" disabled={refreshing} onClick={refresh}>
          <RefreshCw className={cn(refreshing && 'animate-spin')} />
        </IconButton>
      </div>
    </div>
  );
}

interface ChannelListProps {
  search: string;
  showArchived: boolean;
  /** The scrolling element. */
  scroller: RefObject<HTMLElement | null>;
  onCreate?: () => void;
}

function ChannelList({ search, showArchived, scroller, onCreate }: ChannelListProps) {
  const t = useTranslations();
  const channels = useChannels();
  useMissedMessages(channels);
  const loading = useChannelStore((state) => state.loading);
  const failure = useChannelStore((state) => state.failures.list);
  // `getLastMessage` and `isLastMessageAwaited` are plain reads that don't make this component
  // render. Subscribing to the tick does, and as a dependency below it makes the groups be worked
  // out afresh although `listed` is the same.
  const tick = useChannelStore((state) => state._tick);
  const selectedId = useChannelStore((state) => state.selectedChannelId);
  const unread = useUnreadCounts();
  const mentions = useMentionCounts();
  const manuallyUnread = useManuallyUnread();
  // Filters by the search text and the archive switch. The result keeps its identity while these
  // inputs do, which spares the grouping below.
  const listed = useMemo(
    () => channels.filter((channel) => isListed(channel, search, showArchived)),
    [channels, search, showArchived],
  );
  // biome-ignore lint/correctness/useExhaustiveDependencies: a tick may mean a newer last message
  const groups = useMemo(
    () =>
      groupChannels(
        listed.map((channel) => ({
          channel,
          lastMessage: getLastMessage(channel.id),
          isAwaited: isLastMessageAwaited(channel),
        })),
      ),
    [listed, tick],
  );

  if (listed.length === 0) {
    // The placeholders and the error test `channels`, not `listed`: they are for having no
    // channels at all. With five channels loaded and a search that matches none, the empty state
    // below is right, even during a refetch.
    if (loading && channels.length === 0) return <SkeletonRows withIcon rowClassName="h-11" />;
    // A failed refetch doesn't hide channels that are already loaded; the error takes the place of
    // the list only if there are none.
    if (failure !== undefined && channels.length === 0) {
      return (
        <ErrorState
          size="compact"
          title={t('channels.sidebar.loadFailed')}
          description={failure}
          onRetry={() => void useChannelStore.getState().fetchChannels({ includeArchived: true })}
        />
      );
    }
    // The button for creating a channel is offered only without a search, where the text says that
    // there are no channels rather than no matches.
    return (
      <EmptyState
        size="compact"
        icon={<MessagesSquare strokeWidth={1.5} />}
        title={t(search ? 'channels.sidebar.noMatch' : 'channels.sidebar.noChannels')}
        actions={
          !search &&
          onCreate && (
            <Button variant="outline" size="sm" onClick={onCreate}>
              {t('channels.sidebar.createChannel')}
            </Button>
          )
        }
      />
    );
  }
  // One list for all groups, so that a channel that moves to another group keeps the focus.
  const rows = CHANNEL_GROUPS.flatMap(
    (group) => groups[group]?.map((entry, index) => ({ entry, begins: index === 0 && group })) ?? [],
  );
  // The heading of a group is drawn inside the row of its first channel. With A and B pinned and C
  // active, `begins` is 'pinned' for A, false for B and 'active' for C, so the list has three
  // items, not five. The keys are channel ids, so a channel may appear in only one group.
  return (
    <LongList
      items={rows}
      keyOf={({ entry }) => entry.channel.id}
      rowHeight={48}
      scroller={scroller}
      row={({ entry: { channel, ...entry }, begins }) => (
        <>
          {begins && (
            <h3 className="flex justify-between px-2 pt-3 pb-1 text-muted-foreground text-xs">
              {t(`channels.sidebar.${GROUP_LABELS[begins]}`)}
              <span className="tabular-nums">{groups[begins]?.length}</span>
            </h3>
          )}
          <ChannelRow
            {...entry}
            channel={channel}
            isSelected={channel.id === selectedId}
            unreadCount={unread[channel.id]}
            mentionCount={mentions[channel.id]}
            manuallyUnread={manuallyUnread[channel.id]}
          />
        </>
      )}
    />
  );
}

/**
 * The fields of an entry are separate props rather than one object. Grouping gets new entry
 * objects each time, and `memo` compares props by identity, so passing the entry whole would
 * render each row again.
 */
type ChannelRowProps = ChannelEntry & Omit<ChannelListItemProps, 'entry'>;

/** Memoized, so that a new message renders only the row of its channel. */
const ChannelRow = memo(function ChannelRow({ channel, lastMessage, isAwaited, ...marks }: ChannelRowProps) {
  useLastMessage(channel);
  return (
    <ChannelContextMenu channel={channel}>
      <ChannelListItem
        {...marks}
        data-channel
        entry={{ channel, lastMessage, isAwaited }}
        onClick={() => {
          // The open channel needn't be selected again, so a click on its row moves the focus to
          // the conversation instead.
          if (marks.isSelected) focusOpenChannel();
          else useChannelStore.getState().setSelectedChannelId(channel.id);
        }}
      />
    </ChannelContextMenu>
  );
});
