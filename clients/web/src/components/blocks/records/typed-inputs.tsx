// Text, number and date fields of records. They save after a pause in typing, when they lose the focus and before they
// unmount.

import { movedSelection } from '@corvantile/state/blocks/text-changes.ts';
import { type ComponentProps, type KeyboardEvent, useLayoutEffect, useRef, useState } from 'react';
import { cn } from '@/components/ui/class-names.ts';
import { keepNumber } from '@/components/ui/number-wheel.ts';
import { addPendingSave, removePendingSave } from '@/lib/blocks/pending-saves.ts';
import { type TextAccess, type TextMergeBase, useTypedText } from '../use-typed-text.ts';
import { recordFieldLook } from './record-field-look.ts';

/** Enter saves. In a table it moves to the cell below, elsewhere the field keeps the focus. */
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
  /** `mergeBase` is given by `TypedLine`, whose texts are merged. */
  onChange: (typed: string, mergeBase?: TextMergeBase) => void;
}

const textAccess: TextAccess<HTMLInputElement> = {
  read: (input) => input.value,
  show(input, lines) {
    const { value: before, selectionStart, selectionEnd } = input;
    // The browser would drop line ends and join two words.
    const text = lines.replace(/[\r\n]/g, ' ');
    if (before === text) return;
    input.value = text;
    // Setting the selection would take the focus.
    if (document.activeElement !== input || selectionStart === null || selectionEnd === null) return;
    input.setSelectionRange(...movedSelection(selectionStart, selectionEnd, before, text));
  },
};

/** A line of text, merged with what other users write in it meanwhile. */
export function TypedLine({ value, onChange, className, ...rest }: TypedInputProps) {
  const input = useRef<HTMLInputElement>(null);
  const { handlers } = useTypedText(input, textAccess, { value, onChange, isExact: true });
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

/** A number or date, which can't be merged: the last change wins. */
export function TypedValue({ value, onChange, className, ...rest }: TypedInputProps) {
  /** The text as typed, until the field loses the focus: "1.0" may become "1.05". */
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
        // An incomplete date reads as an empty one, which must not be saved.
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
