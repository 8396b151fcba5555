// A menu of blocks to insert. The focus stays in the field that opened it, and Tab moves it into the menu.

import { useCallback, useEffect, useRef, useState } from 'react';
import { cn } from '@/components/ui/class-names.ts';
import { inBackground } from '@/lib/blocks/dispatch-ops.ts';
import type { SlashOption } from '@/lib/blocks/slash-options.ts';

export interface SlashMenuProps {
  open: boolean;
  options: readonly SlashOption[];
  onClose: () => void;
  /** Positions the menu relative to its owner. */
  anchorClassName?: string;
}

export function SlashMenu({ open, ...rest }: SlashMenuProps) {
  return open ? <OpenSlashMenu {...rest} /> : null;
}

function OpenSlashMenu({ options, onClose, anchorClassName }: Omit<SlashMenuProps, 'open'>) {
  const panel = useRef<HTMLDivElement>(null);
  const [opener] = useState(() => document.activeElement);
  const close = useRef(onClose);
  close.current = onClose;

  /** Returns the focus to the field if it was in the menu. */
  const returnFocus = useCallback(() => {
    const isInside = panel.current?.contains(document.activeElement);
    if (isInside && opener instanceof HTMLElement) opener.focus();
  }, [opener]);

  useEffect(() => {
    panel.current?.scrollIntoView({ block: 'nearest' });
    const closeOnPressOutside = ({ target }: MouseEvent) => {
      if (!panel.current?.contains(target as Node)) close.current();
    };
    const closeOnEscape = (event: KeyboardEvent) => {
      if (event.key !== 'Escape') return;
      event.stopPropagation();
      returnFocus();
      close.current();
    };
    // Closes the menu when the focus moves on, by Tab past the last item or Enter in the field. Otherwise it would
    // cover what the user types next.
    const closeOnFocusOutside = ({ target }: FocusEvent) => {
      if (target !== opener && !panel.current?.contains(target as Node)) close.current();
    };
    document.addEventListener('mousedown', closeOnPressOutside);
    document.addEventListener('focusin', closeOnFocusOutside);
    document.addEventListener('keydown', closeOnEscape, true);
    return () => {
      document.removeEventListener('mousedown', closeOnPressOutside);
      document.removeEventListener('focusin', closeOnFocusOutside);
      document.removeEventListener('keydown', closeOnEscape, true);
    };
  }, [opener, returnFocus]);

  const choose = (option: SlashOption) => {
    returnFocus();
    onClose();
    inBackground(option.onSelect());
  };

  return (
    <section
      ref={panel}
      aria-label="Insert a block"
      // A click between two items doesn't move the focus.
      onMouseDown={(event) => event.preventDefault()}
      className={cn(
        'absolute z-30 max-h-80 min-w-72 animate-appear overflow-y-auto rounded-md border bg-popover p-1 text-popover-foreground shadow-popover',
        anchorClassName,
      )}
    >
      {options.map((option) => (
        <button
          key={option.id}
          type="button"
          onClick={() => choose(option)}
          className="focus-ring flex h-7 w-full items-center justify-between gap-6 rounded-sm px-2 text-left hover:bg-accent focus-visible:bg-accent"
        >
          <span className="truncate">{option.label}</span>
          {option.hint && <span className="truncate text-muted-foreground text-xs">{option.hint}</span>}
        </button>
      ))}
    </section>
  );
}
