// Lets a screen await the user's answer: `if (await confirm()) …`. The screen spreads `dialogProps` onto a `ConfirmDialog`.
import { useCallback, useRef, useState } from 'react';
import type { ConfirmDialogProps, ConfirmOptions } from './ConfirmDialog.tsx';

export interface ConfirmDialogHandle {
  dialogProps: ConfirmDialogProps;
  /** Opens the dialog; true when the user confirms, false when it closes in any other way. Never rejects. */
  confirm: (options?: ConfirmOptions) => Promise<boolean>;
  isOpen: boolean;
}

export function useConfirmDialog(defaultOptions?: ConfirmOptions): ConfirmDialogHandle {
  const [isOpen, setIsOpen] = useState(false);
  const [given, setGiven] = useState<ConfirmOptions>();
  const answer = useRef<((confirmed: boolean) => void) | undefined>(undefined);

  const settle = useCallback((confirmed: boolean) => {
    answer.current?.(confirmed);
    answer.current = undefined;
  }, []);

  const hasDefaults = defaultOptions !== undefined;
  const confirm = useCallback(
    (options?: ConfirmOptions) => {
      // A question that is still open counts as dismissed: its caller must not wait for ever.
      settle(false);
      if (options || hasDefaults) setGiven(options);
      setIsOpen(true);
      return new Promise<boolean>((resolve) => {
        answer.current = resolve;
      });
    },
    [settle, hasDefaults],
  );

  const onOpenChange = useCallback(
    (open: boolean) => {
      setIsOpen(open);
      if (!open) settle(false);
    },
    [settle],
  );
  const onConfirm = useCallback(() => settle(true), [settle]);

  const options = given ?? defaultOptions ?? { title: '' };
  return { dialogProps: { ...options, open: isOpen, onOpenChange, onConfirm }, confirm, isOpen };
}
