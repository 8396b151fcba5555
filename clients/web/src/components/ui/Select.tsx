// A drop-down choice.
import { Check, ChevronDown } from 'lucide-react';
import { type ComponentProps, type KeyboardEvent, useId, useLayoutEffect, useRef, useState } from 'react';
import { cn } from './class-names.ts';
import { fieldLook } from './Input.tsx';
import { SelectContext, useSelect } from './select-state.ts';
import { type ChosenValueOptions, useChosenValue } from './use-chosen-value.ts';
import { useDismissal } from './use-dismissal.ts';

/**
 * Select holds the value, the open state and the id of the active row, and shares them through a
 * context. The focus stays on the trigger, which handles all keys and finds the rows by querying
 * the list's DOM. Choosing by key clicks the active row, so mouse and keyboard take the same path
 * through the item to `choose`. The list is mounted only while open; on mounting it sets the first
 * active row, and on unmounting it clears it.
 */
export interface SelectProps extends ChosenValueOptions {
  disabled?: boolean;
  className?: string;
  children?: React.ReactNode;
}

/**
 * With `disabled`, `inert` keeps focus and clicks away from everything inside the box, so the
 * trigger needs no check of its own.
 */
export function Select({ value, defaultValue, onValueChange, disabled, className, children }: SelectProps) {
  const [current, setCurrent] = useChosenValue({ value, defaultValue, onValueChange });
  const [open, setOpen] = useState(false);
  const [activeRow, setActiveRow] = useState<string>();
  const boxRef = useRef<HTMLDivElement>(null);
  const listRef = useRef<HTMLDivElement>(null);
  const listId = useId();

  useDismissal(open, boxRef, () => setOpen(false));

  const choose = (next: string) => {
    setCurrent(next);
    setOpen(false);
  };

  return (
    <SelectContext
      value={{ value: current, choose, open, setOpen, listId, listRef, activeRow, setActiveRow }}
    >
      <div
        ref={boxRef}
        inert={disabled}
        className={cn(
          'w-full [anchor-scope:--select]',
          disabled && 'pointer-events-none opacity-50',
          className,
        )}
      >
        {children}
      </div>
    </SelectContext>
  );
}

export function SelectTrigger({
  className,
  children,
  onClick,
  onKeyDown,
  ...rest
}: ComponentProps<'button'>) {
  const { open, setOpen, listId, listRef, activeRow, setActiveRow } = useSelect();
  // The word typed so far and the time of its last key. It is a ref because a change needs no new
  // render.
  const typed = useRef({ text: '', at: 0 });

  const followKeys = (event: KeyboardEvent<HTMLButtonElement>) => {
    onKeyDown?.(event);
    // A caller's handler can take over a key by preventing its default.
    if (event.defaultPrevented) return;
    // While closed, only the vertical arrows are handled here. Enter and space do what they do on
    // any button: they click it, which opens the list.
    if (!open) {
      if (event.key !== 'ArrowDown' && event.key !== 'ArrowUp') return;
      event.preventDefault();
      setOpen(true);
      return;
    }
    // Rows are read anew at each key, so they follow the order on screen and leave out disabled
    // ones. `current` is -1 if no enabled row is active.
    const rows = [
      ...(listRef.current?.querySelectorAll<HTMLElement>('[role=option]:not([aria-disabled=true])') ?? []),
    ];
    const current = rows.findIndex((row) => row.id === activeRow);
    // Soon after a letter, a space belongs to the word: "in", then a space 400 ms later, looks for
    // "in ". After a pause of 1000 ms or more it chooses the active row.
    const isTyping = typed.current.text !== '' && event.timeStamp - typed.current.at < TYPING_PAUSE_MS;
    if (event.key === 'Enter' || (event.key === ' ' && !isTyping)) {
      // Otherwise Enter would also click the trigger and toggle the list again.
      event.preventDefault();
      typed.current.text = '';
      if (current >= 0) rows[current]?.click();
      return;
    }
    // The default isn't prevented, so the focus moves on as usual.
    if (event.key === 'Tab') {
      setOpen(false);
      return;
    }
    // Names of special keys, such as "Home", are longer than one character. Shortcuts with Ctrl,
    // Meta or Alt aren't typing.
    const isLetter = event.key.length === 1 && !event.ctrlKey && !event.metaKey && !event.altKey;
    if (isLetter) {
      event.preventDefault();
      typed.current = { text: (isTyping ? typed.current.text : '') + event.key, at: event.timeStamp };
    }
    const target = isLetter
      ? rowOfText(typed.current.text, current, rows)
      : targetRow(event.key, current, rows);
    // Keys that select no row keep their usual effect.
    if (!target) return;
    event.preventDefault();
    setActiveRow(target.id);
    target.scrollIntoView?.({ block: 'nearest' });
  };

  return (
    <button
      {...rest}
      type="button"
      role="combobox"
      aria-haspopup="listbox"
      aria-expanded={open}
      aria-controls={listId}
      aria-activedescendant={open ? activeRow : undefined}
      onClick={(event) => {
        onClick?.(event);
        setOpen(!open);
      }}
      onKeyDown={followKeys}
      className={cn(
        fieldLook,
        'flex h-9 cursor-default items-center justify-between gap-2 px-3 text-left [anchor-name:--select] focus:outline-solid',
        className,
      )}
    >
      <span className="min-w-0 truncate">{children}</span>
      <ChevronDown
        className={cn('size-4 shrink-0 text-muted-foreground transition-transform', open && 'rotate-180')}
      />
    </button>
  );
}

/** Letters typed within this time of each other count as one word. */
const TYPING_PAUSE_MS = 1000;

/** The row that a key selects: the next or previous one, or an end of the list. */
function targetRow(key: string, current: number, rows: HTMLElement[]): HTMLElement | undefined {
  switch (key) {
    case 'ArrowDown':
      // The ends don't wrap: from index 4 of 5 rows, down stays at 4. Without an active row, -1
      // leads to row 0 for both arrows. In an empty list the result is undefined.
      return rows[Math.min(current + 1, rows.length - 1)];
    case 'ArrowUp':
      return rows[Math.max(current - 1, 0)];
    case 'Home':
      return rows[0];
    case 'End':
      return rows.at(-1);
  }
  return undefined;
}

/** The row that starts with the typed text. Typing the same letter again selects the next row that starts with it. */
function rowOfText(typed: string, current: number, rows: HTMLElement[]): HTMLElement | undefined {
  const text = typed.toLowerCase();
  const isOneLetter = [...text].every((letter) => letter === text[0]);
  // With rows "Open", "Closed" and "Cancelled" and the second active, "c" starts at index 2 and
  // finds "Cancelled"; another "c" wraps round to "Closed". Typing "ca" there starts at the active
  // row itself, so a row that still matches a growing word is kept.
  const start = isOneLetter ? current + 1 : Math.max(current, 0);
  const wanted = isOneLetter ? text.slice(0, 1) : text;
  const inOrder = [...rows.slice(start), ...rows.slice(0, start)];
  return inOrder.find((row) => row.textContent?.trim().toLowerCase().startsWith(wanted));
}

/** The text of the current value, or the placeholder. */
export function SelectValue({ placeholder }: { placeholder?: string }) {
  // This is the value itself, not the content of the chosen item.
  const { value } = useSelect();
  if (value) return value;
  return <span className="text-muted-foreground">{placeholder}</span>;
}

export function SelectContent(props: ComponentProps<'div'>) {
  const { open } = useSelect();
  return open ? <SelectList {...props} /> : null;
}

function SelectList({ className, ...rest }: ComponentProps<'div'>) {
  const { listId, listRef, setActiveRow } = useSelect();
  // Opens in the top layer, so that no scrolling container clips it, at the selected row or the first one.
  useLayoutEffect(() => {
    const list = listRef.current;
    if (list?.showPopover) {
      // "manual" leaves closing to this component instead of the browser. It has to be set first,
      // since `showPopover` throws on an element that isn't a popover.
      list.popover = 'manual';
      list.showPopover();
    }
    const row =
      list?.querySelector('[role=option][aria-selected=true]') ??
      list?.querySelector('[role=option]:not([aria-disabled=true])');
    setActiveRow(row?.id);
    row?.scrollIntoView?.({ block: 'nearest' });
    // Keeps the id of a removed row from outliving the list.
    return () => setActiveRow(undefined);
  }, [listRef, setActiveRow]);
  return (
    <div
      {...rest}
      ref={listRef}
      id={listId}
      role="listbox"
      // The focus stays on the trigger, which handles the keys.
      onMouseDown={(event) => event.preventDefault()}
      className={cn(
        'fixed inset-auto m-0 my-1 max-h-60 w-[anchor-size(width)] animate-appear overflow-y-auto rounded-md border bg-popover p-1 text-popover-foreground shadow-popover [position-anchor:--select] [position-area:end_span-end] [position-try-fallbacks:flip-block]',
        className,
      )}
    />
  );
}

export interface SelectItemProps extends ComponentProps<'div'> {
  value: string;
  disabled?: boolean;
}

/**
 * The active row is tracked by element id, not by value, because the trigger points to it with
 * `aria-activedescendant`. It follows pointer moves, so scrolling by key under a resting pointer
 * doesn't change it.
 */
export function SelectItem({ value, disabled, className, children, onClick, ...rest }: SelectItemProps) {
  const { value: current, choose, activeRow, setActiveRow } = useSelect();
  const id = useId();
  const selected = current === value;
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: the trigger keeps the focus and handles the keys
    // biome-ignore lint/a11y/useFocusableInteractive: the trigger points here by aria-activedescendant
    <div
      id={id}
      {...rest}
      role="option"
      aria-selected={selected}
      aria-disabled={disabled || undefined}
      onPointerMove={() => !disabled && activeRow !== id && setActiveRow(id)}
      onClick={(event) => {
        // A div gets clicks even when marked as disabled, so they are dropped here. Otherwise the
        // caller's handler runs before the value changes and the list closes.
        if (disabled) return;
        onClick?.(event);
        choose(value);
      }}
      className={cn(
        'flex min-h-8 cursor-default select-none items-center justify-between gap-2 rounded-sm px-2 py-1 text-control',
        (selected || activeRow === id) && 'bg-accent text-accent-foreground',
        disabled && 'pointer-events-none opacity-50',
        className,
      )}
    >
      <span className="min-w-0">{children}</span>
      {selected && <Check className="size-4 shrink-0" />}
    </div>
  );
}
