// Lets the current user join a channel.
import { useState } from 'react';
import { toast } from 'sonner';
import { useChannelStore } from '@/lib/channels/channel-store.ts';
import { getLocalizedErrorMessage } from '@/lib/errors/api-error.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';

/**
 * Joins through the channel store and keeps `joining` true for as long as the request runs. A
 * failure ends in a toast and isn't thrown again, so `join` resolves either way and callers can't
 * tell from it whether joining worked.
 */
export function useJoinChannel(channelId: number): { joining: boolean; join: () => Promise<void> } {
  const t = useTranslations();
  const [joining, setJoining] = useState(false);
  return {
    joining,
    async join() {
      setJoining(true);
      try {
        await useChannelStore.getState().joinUserChannel(channelId);
      } catch (error) {
        toast.error(getLocalizedErrorMessage(error, t, t('common.error')));
      } finally {
        setJoining(false);
      }
    },
  };
}
