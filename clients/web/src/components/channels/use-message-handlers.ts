// What people do with messages of a conversation, and the dialogs that belong to it.
import { useMemo, useRef, useState } from 'react';
import { toast } from 'sonner';
import { useConfirmDialog } from '@/components/ui/use-confirm-dialog.ts';
import { getLocalizedErrorMessage } from '@/lib/errors/api-error.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import type { MessageHandlers } from './MessageRow.tsx';
import type { ChannelChat } from './use-channel-chat.ts';

/** Answers may be slow: whoever has gone on to something else meanwhile keeps the keys there. */
function isStillHere(): boolean {
  const focused = document.activeElement;
  if (!focused || focused === document.body || focused.closest('[data-message]')) return true;
  // The question whether to delete may not have closed yet.
  return focused.closest('[role=dialog]') !== null && !focused.matches('input, textarea');
}

export function useMessageHandlers(chat: ChannelChat, onDone: () => void, t: Translator) {
  const { confirm, dialogProps } = useConfirmDialog();
  const [readersOf, setReadersOf] = useState<number>();
  const latest = useRef({ chat, onDone, confirm, t });
  latest.current = { chat, onDone, confirm, t };

  // Always the same: rows that did not change are not drawn again.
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
        if (isStillHere()) latest.current.onDone();
      },
      showReaders: setReadersOf,
      done() {
        if (isStillHere()) latest.current.onDone();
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
