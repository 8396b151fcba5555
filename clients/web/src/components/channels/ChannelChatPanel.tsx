// A channel with its conversation, the rail beside it, its search and its settings.
import { useRef, useState } from 'react';
import { toast } from 'sonner';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useBreakpoint } from '@/lib/navigation/use-breakpoint.ts';
import { ChannelConversation } from './ChannelConversation.tsx';
import { ChannelHeader } from './ChannelHeader.tsx';
import type { ChannelMessageListHandle } from './ChannelMessageList.tsx';
import { ChannelRightRail } from './ChannelRightRail.tsx';
import { ChannelSettingsDialog } from './ChannelSettingsDialog.tsx';
import { MessageSearchDialog } from './MessageSearchDialog.tsx';
import { useChannelChat } from './use-channel-chat.ts';

/** In a narrower window the rail is hidden until the user opens it. */
const MIN_WIDTH_WITH_RAIL = 1100;

export function ChannelChatPanel({ channelId }: { channelId: number }) {
  const t = useTranslations('channels');
  const chat = useChannelChat({ channelId });
  const { width } = useBreakpoint();
  const list = useRef<ChannelMessageListHandle>(null);
  const [searchOpen, setSearchOpen] = useState(false);
  const [settingsOpen, setSettingsOpen] = useState(false);
  const [chosenRail, setChosenRail] = useState<boolean>();
  const railOpen = chosenRail ?? width >= MIN_WIDTH_WITH_RAIL;
  return (
    <div className="@container flex h-full flex-col">
      <ChannelHeader
        chat={chat}
        onOpenSearch={() => setSearchOpen(true)}
        onToggleRail={() => setChosenRail(!railOpen)}
        railOpen={railOpen}
      />
      <div className="relative flex min-h-0 flex-1">
        <div className="flex min-w-0 flex-1 flex-col">
          <ChannelConversation ref={list} chat={chat} />
        </div>
        {railOpen && <ChannelRightRail chat={chat} onOpenSettings={() => setSettingsOpen(true)} />}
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
