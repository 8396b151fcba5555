// A channel with its conversation, the rail beside it, its search and its settings.
import { type KeyboardEvent, useRef, useState } from 'react';
import { toast } from 'sonner';
import { useHasWidth } from '@/components/ui/use-has-width.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { ChannelConversation } from './ChannelConversation.tsx';
import { ChannelHeader } from './ChannelHeader.tsx';
import type { ChannelMessageListHandle } from './ChannelMessageList.tsx';
import { ChannelRightRail } from './ChannelRightRail.tsx';
import { ChannelSettingsDialog } from './ChannelSettingsDialog.tsx';
import { MessageSearchDialog } from './MessageSearchDialog.tsx';
import { focusOpenChannel } from './type-to-focus.ts';
import { useChannelChat } from './use-channel-chat.ts';

/**
 * A narrower panel has no room for the rail: it is hidden until the user opens it, and then overlaps the conversation. The
 * rail's style repeats this width.
 */
const MIN_WIDTH_WITH_RAIL = 700;

export function ChannelChatPanel({ channelId }: { channelId: number }) {
  const t = useTranslations('channels');
  const chat = useChannelChat({ channelId });
  const panel = useRef<HTMLDivElement>(null);
  const rail = useRef<HTMLElement>(null);
  const hasRoomForRail = useHasWidth(panel, MIN_WIDTH_WITH_RAIL);
  const list = useRef<ChannelMessageListHandle>(null);
  const [searchOpen, setSearchOpen] = useState(false);
  const [settingsOpen, setSettingsOpen] = useState(false);
  const [chosenRail, setChosenRail] = useState<boolean>();
  const railOpen = chosenRail ?? hasRoomForRail;
  /** What the panel's width would decide as well is no choice that has to outlast it. */
  const toggleRail = () => setChosenRail(railOpen === hasRoomForRail ? !railOpen : undefined);
  const closeRailOnEscape = (event: KeyboardEvent) => {
    // React passes on the keys of dialogs and menus that were opened from here, which close by themselves.
    const isHere = panel.current?.contains(event.target as Node) && !event.defaultPrevented;
    if (event.key !== 'Escape' || event.nativeEvent.isComposing || !isHere || !railOpen || hasRoomForRail)
      return;
    event.preventDefault();
    if (rail.current?.contains(document.activeElement)) focusOpenChannel();
    toggleRail();
  };
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only closes the rail
    <div ref={panel} className="flex h-full flex-col" onKeyDown={closeRailOnEscape}>
      <ChannelHeader
        chat={chat}
        onOpenSearch={() => setSearchOpen(true)}
        onToggleRail={toggleRail}
        railOpen={railOpen}
      />
      <div className="@container relative flex min-h-0 flex-1">
        <div className="flex min-w-0 flex-1 flex-col">
          <ChannelConversation ref={list} chat={chat} />
        </div>
        {railOpen && (
          <ChannelRightRail
            ref={rail}
            chat={chat}
            isOverlapping={!hasRoomForRail}
            onOpenSettings={() => setSettingsOpen(true)}
          />
        )}
      </div>
      <MessageSearchDialog
        open={searchOpen}
        onOpenChange={setSearchOpen}
        channelId={channelId}
        channelName={chat.channelName}
        onPick={(messageId) => {
          if (!list.current?.showMessage(messageId)) toast.info(t('search.notLoaded'));
        }}
      />
      {chat.currentChannel && (
        <ChannelSettingsDialog
          open={settingsOpen}
          onOpenChange={setSettingsOpen}
          channel={chat.currentChannel}
        />
      )}
    </div>
  );
}
