// One channel as a compact chat.
import { ChevronLeft } from 'lucide-react';
import { ChannelConversation } from '@/components/channels/ChannelConversation.tsx';
import { ChannelDocument } from '@/components/channels/ChannelDocument.tsx';
import { ChannelName } from '@/components/channels/ChannelName.tsx';
import { useChannelChat } from '@/components/channels/use-channel-chat.ts';
import { IconButton } from '@/components/ui/IconButton.tsx';
import type { Translator } from '@/lib/i18n/translations.tsx';

/**
 * Shows a single channel in the narrow space of the panel: a header with a back button, the name
 * and, if there is one, the channel's document, above the conversation. One useChannelChat call
 * supplies both the header and the conversation, so they cannot show different channels.
 */
export interface ChannelDetailViewProps {
  channelId: number;
  onBack: () => void;
  t: Translator;
}

export function ChannelDetailView({ channelId, onBack, t }: ChannelDetailViewProps) {
  const chat = useChannelChat({ channelId });
  // May be absent, hence the optional access below: the name comes from the chat itself, and the
  // visibility and document are simply left out.
  const channel = chat.currentChannel;
  return (
    <div className="flex h-full flex-col">
      <div className="flex shrink-0 flex-wrap items-center gap-x-1 border-b px-2 py-0.5">
        <IconButton label={t('common.back')} onClick={onBack}>
          <ChevronLeft />
        </IconButton>
        <ChannelName name={chat.channelName} visibility={channel?.visibility} className="min-w-0 flex-1" />
        {channel?.document && <ChannelDocument document={channel.document} />}
      </div>
      <ChannelConversation compact chat={chat} placeholder={t('ide.bottomPanel.sendMessagePlaceholder')} />
    </div>
  );
}
