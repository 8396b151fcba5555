// The open state of a dialog that a call to action opens.
import { useCallback, useRef, useState } from 'react';

export interface CtaModal {
  isOpen: boolean;
  open: () => void;
  close: () => void;
  /** Closes the dialog, then runs `onCommit`. Rejects if that fails. */
  commit: () => Promise<void>;
}

export function useCtaModal(onCommit?: () => unknown): CtaModal {
  const [isOpen, setIsOpen] = useState(false);
  const latest = useRef(onCommit);
  latest.current = onCommit;
  const open = useCallback(() => setIsOpen(true), []);
  const close = useCallback(() => setIsOpen(false), []);
  const commit = useCallback(async () => {
    setIsOpen(false);
    await latest.current?.();
  }, []);
  return { isOpen, open, close, commit };
}
