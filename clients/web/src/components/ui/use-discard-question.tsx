// For a dialog with a longer form: once something was typed into it, Escape asks before it takes that away. Its buttons say
// what they do, and don't ask.
import { type ReactNode, useRef } from 'react';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { ConfirmDialog } from './ConfirmDialog.tsx';
import { useConfirmDialog } from './use-confirm-dialog.ts';

export interface DiscardQuestion {
  /** These three are for the dialog's content. */
  onInputCapture: () => void;
  /** A form may take in by itself what was pasted. */
  onPasteCapture: () => void;
  onEscapeKeyDown: (event: KeyboardEvent) => void;
  /** Stands beside the content. */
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
