// Fields of records that are typed into. They save after a pause, when they are left and when they go away.

import { movedCaret } from '@corvantile/state/blocks/merge-texts.ts';
import { type ComponentProps, type KeyboardEvent, useLayoutEffect, useRef, useState } from 'react';
import { cn } from '@/components/ui/class-names.ts';
import { fieldLook } from '@/components/ui/Input.tsx';
import { keepNumber } from '@/components/ui/number-wheel.ts';
import { addPendingSave, removePendingSave } from '@/lib/blocks/pending-saves.ts';
import { type TextMergeBase, type TextOnScreen, useTypedText } from '../use-typed-text.ts';

/** A cell of a table is frame enough. */
export const recordFieldLook = cn(
  fieldLook,
  'h-8 px-2 in-[td]:rounded-none in-[td]:border-transparent in-[td]:text-sm in-[td]:-outline-offset-2',
);

/** Enter saves. In a table it goes on to the cell below; without one the field keeps the focus. */
function finishByEnter(event: KeyboardEvent<HTMLInputElement>): void {
  if (event.key !== 'Enter' || event.nativeEvent.isComposing) return;
  const input = event.currentTarget;
  input.blur();
  const cell = input.closest('td');
  const below = cell?.closest('tr')?.nextElementSibling?.children[cell.cellIndex];
  const next = below?.querySelector<HTMLElement>('input, select, button') ?? input;
  next.focus();
}

interface TypedInputProps extends Omit<ComponentProps<'input'>, 'value' | 'onChange'> {
  value: string;
  /** `since` comes with lines, which are merged. */
  onChange: (typed: string, mergeBase?: TextMergeBase) => void;
}

const screen: TextOnScreen<HTMLInputElement> = {
  read: (input) => input.value,
  show(input, text) {
    const { value: before, selectionStart, selectionEnd } = input;
    if (before === text) return;
    input.value = text;
    // Moving the caret would take the focus.
    if (document.activeElement !== input) return;
    const moved = (caret: number | null) => movedCaret(caret ?? text.length, before, text);
    input.setSelectionRange(moved(selectionStart), moved(selectionEnd));
  },
};

/** A line of text. What others write into it meanwhile stays. */
export function TypedLine({ value, onChange, className, ...rest }: TypedInputProps) {
  const input = useRef<HTMLInputElement>(null);
  const { handlers } = useTypedText(input, screen, { value, onChange });
  return (
    <input
      {...rest}
      {...handlers}
      ref={input}
      defaultValue={value}
      onKeyDown={finishByEnter}
      className={cn(recordFieldLook, className)}
    />
  );
}

const PAUSE_MS = 300;

/** A number or a date: a value that makes sense as a whole only, so whoever writes last has it. */
export function TypedValue({ value, onChange, className, ...rest }: TypedInputProps) {
  /** Stays as it was typed until the field is left: "1.0" is on its way to "1.05". */
  const [typed, setTyped] = useState<string>();
  const latest = useRef(onChange);
  latest.current = onChange;
  const [pause] = useState(() => {
    let unsaved: string | undefined;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const save = () => {
      clearTimeout(timer);
      removePendingSave(save);
      if (unsaved !== undefined) latest.current(unsaved);
      unsaved = undefined;
    };
    const begin = (text: string) => {
      unsaved = text;
      addPendingSave(save);
      clearTimeout(timer);
      timer = setTimeout(save, PAUSE_MS);
    };
    return { begin, save };
  });
  useLayoutEffect(() => pause.save, [pause]);
  return (
    <input
      {...rest}
      value={typed ?? value}
      onChange={({ target }) => {
        setTyped(target.value);
        // Half a date reads as none.
        if (!target.validity.badInput) pause.begin(target.value);
      }}
      onBlur={() => {
        pause.save();
        setTyped(undefined);
      }}
      onKeyDown={finishByEnter}
      onWheel={keepNumber}
      className={cn(recordFieldLook, className)}
    />
  );
}
