// The context menu of a channel in the side panel.
import type { CachedChannel } from '@corvantile/state/channel/channel-records.ts';
import { Bell, BellOff, Circle, ExternalLink, Pin, PinOff } from 'lucide-react';
import type { ReactNode } from 'react';
import { toast } from 'sonner';
import {
  ContextMenu,
  ContextMenuContent,
  ContextMenuItem,
  ContextMenuTrigger,
} from '@/components/ui/ContextMenu.tsx';
import { useChannelMessageStore } from '@/lib/channels/channel-message-store.ts';
import { useChannelStore } from '@/lib/channels/channel-store.ts';
import { getLocalizedErrorMessage } from '@/lib/errors/api-error.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { openChannelWindow } from '@/lib/window/windowing.ts';

/**
 * Wraps a channel's row in a context menu and carries out the chosen entry. Opening a window is
 * offered for any channel, while marking as unread, pinning and muting need membership. Those
 * three go through the message store, and a failure ends in a toast. Pinning and muting also
 * reload the channel list, since the menu reads both flags from the channel record it is given.
 */
export interface ChannelContextMenuProps {
  channel: CachedChannel;
  /** The row that opens the menu. */
  children: ReactNode;
}

export function ChannelContextMenu({ channel, children }: ChannelContextMenuProps) {
  const t = useTranslations();
  // Missing pin and mute flags count as false. Membership has no default, so the member entries
  // stay hidden while it is unknown.
  const { id, is_pinned: isPinned = false, is_muted: isMuted = false, is_member: isMember } = channel;
  // `getState` takes the actions without subscribing, so new messages don't render the menu again.
  const { markUnread, pinChannel, muteChannel } = useChannelMessageStore.getState();
  // Receives work that has already started. The callers discard the returned promise, so a
  // rejection has to be handled here.
  const toastFailure = async (work: Promise<void>) => {
    try {
      await work;
    } catch (error) {
      toast.error(getLocalizedErrorMessage(error, t, t('common.error')));
    }
  };
  // The list is fetched only after the change succeeded, and an error from either step reaches the
  // same toast.
  const change = (work: Promise<void>) =>
    toastFailure(
      work.then(() => useChannelStore.getState().fetchChannels({ includeArchived: true, silent: true })),
    );
  return (
    <ContextMenu>
      <ContextMenuTrigger asChild>{children}</ContextMenuTrigger>
      <ContextMenuContent>
        <ContextMenuItem onSelect={() => openChannelWindow(id)}>
          <ExternalLink />
          {t('channels.contextMenu.openInNewWindow')}
        </ContextMenuItem>
        {isMember && (
          <>
            <ContextMenuItem onSelect={() => void toastFailure(markUnread(id))}>
              <Circle />
              {t('channels.contextMenu.markUnread')}
            </ContextMenuItem>
            <ContextMenuItem onSelect={() => void change(pinChannel(id, !isPinned))}>
              {isPinned ? <PinOff /> : <Pin />}
              {t(isPinned ? 'channels.contextMenu.unpin' : 'channels.contextMenu.pin')}
            </ContextMenuItem>
            <ContextMenuItem onSelect={() => void change(muteChannel(id, !isMuted))}>
              {isMuted ? <Bell /> : <BellOff />}
              {t(isMuted ? 'channels.contextMenu.unmute' : 'channels.contextMenu.mute')}
            </ContextMenuItem>
          </>
        )}
      </ContextMenuContent>
    </ContextMenu>
  );
}
