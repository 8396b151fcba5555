// For dialogs with longer forms: once the user has typed something, Escape asks before it discards that. The dialog's
// buttons don't ask.
import { type ReactNode, useRef } from 'react';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { ConfirmDialog } from './ConfirmDialog.tsx';
import { useConfirmDialog } from './use-confirm-dialog.ts';

export interface DiscardQuestion {
  /** These three are props for the dialog's content. */
  onInputCapture: () => void;
  /** Some forms handle pasted text themselves, without an input event. */
  onPasteCapture: () => void;
  onEscapeKeyDown: (event: KeyboardEvent) => void;
  /** Render it beside the content. */
  question: ReactNode;
}

/**
 * Call it in a component that exists only while the dialog is open. `isBegun` says that it opened with something that was
 * typed before.
 */
export function useDiscardQuestion(onDiscard: () => void, isBegun = false): DiscardQuestion {
  const t = useTranslations('common.discard');
  const hasTyped = useRef(isBegun);
  const { confirm, dialogProps } = useConfirmDialog({
    variant: 'warning',
    title: t('title'),
    confirmText: t('confirm'),
    cancelText: t('cancel'),
  });
  const ask = async () => {
    if (await confirm()) onDiscard();
  };
  const notice = () => {
    hasTyped.current = true;
  };
  return {
    onInputCapture: notice,
    onPasteCapture: notice,
    onEscapeKeyDown: (event) => {
      if (!hasTyped.current) return;
      event.preventDefault();
      void ask();
    },
    question: <ConfirmDialog {...dialogProps} />,
  };
}
