// The page of a window that shows a single channel.
import { useEffect } from 'react';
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
        <ChannelAtHome channelId={channelId} userId={user.id} />
      </div>
    </RealtimeProvider>
  );
}

function ChannelAtHome({ channelId, userId }: { channelId: number; userId: number }) {
  const t = useTranslations('channels');
  const organization = useCurrentOrg();
  const own = organization && ownOrganization(organization, `corvantile-channel-${channelId}-${userId}`);
  // Right after signing in there is no current organisation yet.
  if (!own) return <CenteredSpinner />;
  if (own.id === organization.id) return <ChannelChatPanel channelId={channelId} />;
  return (
    <EmptyState
      size="compact"
      className="h-full"
      title={t('otherOrganization', { organization: own.name })}
    />
  );
}

/**
 * The organisation of the channel: the one that was current when this window opened, which is kept across reloads. When
 * another window has switched to another organisation, the channel can't be fetched.
 */
function ownOrganization(
  { id, name }: { id: number; name: string },
  entry: string,
): { id: number; name: string } {
  const kept = window.sessionStorage.getItem(entry);
  if (kept) return JSON.parse(kept);
  window.sessionStorage.setItem(entry, JSON.stringify({ id, name }));
  return { id, name };
}
