// The open channel. The side panel lists all channels; a narrow window shows either the list or the channel.
import { MessagesSquare } from 'lucide-react';
import { useEffect } from 'react';
import { ChannelChatPanel } from '@/components/channels/ChannelChatPanel.tsx';
import ChannelsSidebarContent from '@/components/channels/ChannelsSidebarContent.tsx';
import { MobileChannelChat } from '@/components/channels/MobileChannelChat.tsx';
import { EmptyState } from '@/components/ui/EmptyState.tsx';
import { useChannelStore } from '@/lib/channels/channel-store.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useParams, useRouter } from '@/lib/navigation/navigation.ts';
import { useBreakpoint } from '@/lib/navigation/use-breakpoint.ts';

export default function ChannelsPage() {
  const t = useTranslations('channels');
  const { isMobile } = useBreakpoint();
  const { org, id } = useParams();
  const router = useRouter();
  const selectedId = useChannelStore((state) => state.selectedChannelId);
  const { setSelectedChannelId } = useChannelStore.getState();

  // A route opens its channel only once, so that the user can choose another one in the side panel. Following the same link
  // again opens the channel again.
  useEffect(() => {
    if (id === undefined) return;
    const routeId = Number(id);
    if (Number.isFinite(routeId) && routeId > 0) setSelectedChannelId(routeId);
    router.replace(`/${org}/channels`);
  }, [org, id, router, setSelectedChannelId]);

  if (selectedId === null) {
    if (isMobile) return <ChannelsSidebarContent />;
    return (
      <EmptyState
        size="full"
        icon={<MessagesSquare strokeWidth={1.25} />}
        title={t('emptyState')}
        description={t('emptyStateHint')}
        className="h-full"
      />
    );
  }
  if (isMobile)
    return <MobileChannelChat channelId={selectedId} onClose={() => setSelectedChannelId(null)} />;
  return <ChannelChatPanel channelId={selectedId} />;
}
