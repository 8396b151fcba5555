// The page of a window that shows one channel and nothing else.
import { useEffect } from 'react';
import { ChannelChatPanel } from '@/components/channels/ChannelChatPanel.tsx';
import { useParams } from '@/lib/navigation/navigation.ts';
import { RealtimeProvider } from '@/lib/realtime/RealtimeProvider.tsx';
import { useCurrentUser } from '@/lib/session/auth-store.ts';

export default function PopoutChannelPage() {
  const channelId = Number(useParams().id);
  const user = useCurrentUser();
  useEffect(() => {
    document.title = 'Channel';
  }, []);
  if (!user || !Number.isFinite(channelId) || channelId <= 0) return null;
  return (
    <RealtimeProvider>
      <div className="h-full bg-background">
        <ChannelChatPanel channelId={channelId} />
      </div>
    </RealtimeProvider>
  );
}
