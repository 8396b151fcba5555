// A channel in a narrow window, where it covers the whole page.
import { ChevronLeft, LogIn, RefreshCw } from 'lucide-react';
import { Button } from '@/components/ui/Button.tsx';
import { cn } from '@/components/ui/class-names.ts';
import { IconButton } from '@/components/ui/IconButton.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { ChannelConversation } from './ChannelConversation.tsx';
import { ChannelDocument } from './ChannelDocument.tsx';
import { ChannelName } from './ChannelName.tsx';
import { ChannelPodManager } from './ChannelPodManager.tsx';
import { useChannelChat } from './use-channel-chat.ts';
import { useJoinChannel } from './use-join-channel.ts';

export interface MobileChannelChatProps {
  channelId: number;
  /**
   * Called by the back button. This component doesn't hide itself, so the owner has to stop
   * rendering it.
   */
  onClose: () => void;
}

export function MobileChannelChat({ channelId, onClose }: MobileChannelChatProps) {
  const t = useTranslations();
  // The header and the conversation share this one object, so the refresh button, its spinning
  // icon and the list of messages depend on the same state.
  const chat = useChannelChat({ channelId });
  const channel = chat.currentChannel;
  // Only an explicit false counts as not being a member. While the channel is still undefined, the
  // user is treated as a member, so the button for joining doesn't flash up during loading. It
  // also means that channel is defined wherever isMember is false, which is why the check of the
  // visibility below needs no optional chaining.
  const isMember = channel?.is_member !== false;
  const { joining, join } = useJoinChannel(channelId);
  // Members get the pod manager and others the button for joining, except in a private channel,
  // where they get neither. The conversation is rendered in all of these cases.
  return (
    <div className="fixed inset-0 z-40 flex flex-col bg-background">
      <header className="flex shrink-0 flex-wrap items-center gap-2 border-b px-2 py-1.5">
        <IconButton size="lg" label={t('common.back')} onClick={onClose}>
          <ChevronLeft />
        </IconButton>
        <div className="min-w-32 flex-1">
          <ChannelName name={chat.channelName} visibility={channel?.visibility} />
          {channel?.description && (
            <p className="truncate text-muted-foreground text-xs">{channel.description}</p>
          )}
        </div>
        {isMember && (
          <ChannelPodManager
            channelId={channelId}
            podCount={chat.agentCount}
            onPodsChanged={chat.handlePodsChanged}
          />
        )}
        {!isMember && channel.visibility !== 'private' && (
          <Button size="sm" loading={joining} onClick={join}>
            <LogIn />
            {t('channels.actions.join')}
          </Button>
        )}
        <IconButton
          size="lg"
          label={t('common.refresh')}
          disabled={chat.messagesLoading}
          onClick={chat.handleRefresh}
        >
          <RefreshCw className={cn(chat.messagesLoading && 'animate-spin')} />
        </IconButton>
        {channel?.document && <ChannelDocument document={channel.document} />}
      </header>
      <ChannelConversation chat={chat} placeholder="Send a message..." />
    </div>
  );
}
