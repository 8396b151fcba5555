// The page of a window that shows one channel and nothing else.
import { Building2 } from 'lucide-react';
import { useEffect, useState } from 'react';
import { ChannelChatPanel } from '@/components/channels/ChannelChatPanel.tsx';
import { EmptyState } from '@/components/ui/EmptyState.tsx';
import { CenteredSpinner } from '@/components/ui/Spinner.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useParams } from '@/lib/navigation/navigation.ts';
import { RealtimeProvider } from '@/lib/realtime/RealtimeProvider.tsx';
import { useCurrentOrg, useCurrentUser } from '@/lib/session/auth-store.ts';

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
        <ChannelAtHome key={user.id} channelId={channelId} />
      </div>
    </RealtimeProvider>
  );
}

/** All windows share one organisation. While another one than the channel's is current, nothing can be had of the channel. */
function ChannelAtHome({ channelId }: { channelId: number }) {
  const t = useTranslations('channels');
  const org = useCurrentOrg();
  const [home, setHome] = useState(org);
  if (org && !home) setHome(org);
  // Right after signing in.
  if (!org || !home) return <CenteredSpinner />;
  if (org.slug === home.slug) return <ChannelChatPanel channelId={channelId} />;
  return (
    <EmptyState
      size="full"
      icon={<Building2 strokeWidth={1.25} />}
      title={t('elsewhere', { organization: home.name })}
      className="h-full"
    />
  );
}
