// The actions on the messages of a conversation, with their dialogs.
import { useMemo, useRef, useState } from 'react';
import { toast } from 'sonner';
import { useConfirmDialog } from '@/components/ui/use-confirm-dialog.ts';
import { getLocalizedErrorMessage } from '@/lib/errors/api-error.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import type { MessageHandlers } from './MessageRow.tsx';
import type { ChannelChat } from './use-channel-chat.ts';

/** The reply may be slow. If the user has moved the focus elsewhere meanwhile, it stays there. */
function isFocusInConversation(): boolean {
  const focused = document.activeElement;
  if (!focused || focused === document.body || focused.closest('[data-message]')) return true;
  // The confirmation dialog may not have closed yet.
  return focused.closest('[role=dialog]') !== null && !focused.matches('input, textarea');
}

export function useMessageHandlers(chat: ChannelChat, onDone: () => void, t: Translator) {
  const { confirm, dialogProps } = useConfirmDialog();
  const [readersOf, setReadersOf] = useState<number>();
  const latest = useRef({ chat, onDone, confirm, t });
  latest.current = { chat, onDone, confirm, t };

  // The handlers never change, so that the rows are not rendered again.
  const handlers = useMemo<MessageHandlers>(
    () => ({
      edit: (messageId, payload) => latest.current.chat.handleEditMessage(messageId, payload),
      async remove(messageId) {
        const { t } = latest.current;
        const confirmed = await latest.current.confirm({
          variant: 'destructive',
          title: t('channels.messages.deleteConfirmTitle'),
          description: t('channels.messages.deleteConfirmDescription'),
          confirmText: t('channels.messages.delete'),
          cancelText: t('channels.messages.cancel'),
        });
        if (!confirmed) {
          latest.current.onDone();
          return;
        }
        try {
          await latest.current.chat.handleDeleteMessage(messageId);
        } catch (error) {
          toast.error(getLocalizedErrorMessage(error, t, t('common.error')));
        }
        if (isFocusInConversation()) latest.current.onDone();
      },
      showReaders: setReadersOf,
      done() {
        if (isFocusInConversation()) latest.current.onDone();
      },
    }),
    [],
  );

  return {
    handlers,
    confirmDialogProps: dialogProps,
    /** The message whose readers are shown. */
    readersOf,
    closeReaders() {
      setReadersOf(undefined);
      onDone();
    },
  };
}
