import { type KeyboardEvent, useRef, useState } from 'react';
import { useDismissal } from './use-dismissal.ts';

/** Opens and closes the panel of a choice, and returns the focus to the field. */
export function useChoiceBox() {
  const [open, setOpen] = useState(false);
  const box = useRef<HTMLDivElement>(null);
  const trigger = useRef<HTMLButtonElement>(null);
  const close = () => {
    // Before the panel is removed, or the focus would be lost with it.
    if (box.current?.contains(document.activeElement)) trigger.current?.focus();
    setOpen(false);
  };
  useDismissal(open, box, close);
  const openOnArrow = (event: KeyboardEvent) => {
    if (open || (event.key !== 'ArrowDown' && event.key !== 'ArrowUp')) return;
    event.preventDefault();
    setOpen(true);
  };
  return { open, setOpen, box, trigger, close, openOnArrow };
}
