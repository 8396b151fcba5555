// The page of a window that shows one channel and nothing else.
import { useEffect } from 'react';
import { NotYetPanel } from '@/components/shell/NotYetPanel.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useParams } from '@/lib/navigation/navigation.ts';
import { RealtimeProvider } from '@/lib/realtime/RealtimeProvider.tsx';
import { useCurrentUser } from '@/lib/session/auth-store.ts';

export default function PopoutChannelPage() {
  const t = useTranslations();
  const channelId = Number(useParams().id);
  const user = useCurrentUser();
  useEffect(() => {
    document.title = 'Channel';
  }, []);
  if (!user || !Number.isFinite(channelId) || channelId <= 0) return null;
  return (
    <RealtimeProvider>
      <div className="flex h-full flex-col bg-background">
        <NotYetPanel title={t('ide.activities.channels')} className="flex-1" />
      </div>
    </RealtimeProvider>
  );
}
