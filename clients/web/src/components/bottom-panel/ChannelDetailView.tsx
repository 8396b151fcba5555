// One channel as a compact chat.
import { ChevronLeft } from 'lucide-react';
import { ChannelDocument } from '@/components/channels/ChannelDocument.tsx';
import { ChannelHeader } from '@/components/channels/ChannelHeader.tsx';
import { ChannelMessageList } from '@/components/channels/ChannelMessageList.tsx';
import { MessageInput } from '@/components/channels/MessageInput.tsx';
import { useChannelChat } from '@/components/channels/use-channel-chat.ts';
import { IconButton } from '@/components/ui/IconButton.tsx';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { PanelHint } from './PanelHint.tsx';

export interface ChannelDetailViewProps {
  channelId: number;
  onBack: () => void;
  t: Translator;
}

export function ChannelDetailView({ channelId, onBack, t }: ChannelDetailViewProps) {
  const chat = useChannelChat({ channelId });
  const channel = chat.currentChannel;
  return (
    <div className="flex h-full flex-col">
      <div className="flex shrink-0 flex-wrap items-center gap-x-1 border-b px-2 py-0.5">
        <IconButton label={t('common.back')} onClick={onBack}>
          <ChevronLeft />
        </IconButton>
        <ChannelHeader name={chat.channelName} visibility={channel?.visibility} className="min-w-0 flex-1" />
        {channel?.document && <ChannelDocument document={channel.document} />}
      </div>
      {channel?.is_member === false ? (
        <PanelHint text={t('channels.actions.joinToParticipate')} />
      ) : (
        <>
          <ChannelMessageList
            messages={chat.transformedMessages}
            loading={chat.messagesLoading}
            loadingMore={chat.loadingMore}
            hasMore={chat.hasMore}
            error={chat.messagesError}
            onLoadMore={chat.handleLoadMore}
            onRetry={chat.handleRefresh}
            currentUserId={chat.currentUserId}
            firstUnreadId={chat.firstUnreadId}
            entryAnchorResolved={chat.entryAnchorResolved}
            onEditMessage={chat.handleEditMessage}
            onDeleteMessage={chat.handleDeleteMessage}
          />
          <MessageInput
            onSend={chat.handleSendMessage}
            placeholder={t('ide.bottomPanel.sendMessagePlaceholder')}
            channelId={channelId}
          />
        </>
      )}
    </div>
  );
}
