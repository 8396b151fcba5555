// A text field that drops or changes characters while the user types, and keeps the caret in place.
import { useState } from 'react';
import { Input, type InputProps } from './Input.tsx';

export interface RewrittenInputProps extends Omit<InputProps, 'value' | 'onChange'> {
  value: string;
  onValueChange: (value: string) => void;
  /** Converts what was typed to what the field keeps. */
  rewrite: (text: string) => string;
}

export function RewrittenInput({ value, onValueChange, rewrite, ...rest }: RewrittenInputProps) {
  /** The text during a composition: a change would end it, and the input method would insert its letters again. */
  const [composed, setComposed] = useState<string>();
  const take = (field: HTMLInputElement) => {
    const typed = field.value;
    const caret = rewrite(typed.slice(0, field.selectionEnd ?? typed.length)).length;
    field.value = rewrite(typed);
    // Otherwise the caret would jump to the end.
    field.setSelectionRange(caret, caret);
    onValueChange(field.value);
  };
  return (
    <Input
      {...rest}
      value={composed ?? value}
      onChange={({ target, nativeEvent }) => {
        if ((nativeEvent as InputEvent).isComposing) setComposed(target.value);
        else take(target);
      }}
      onCompositionEnd={({ currentTarget }) => {
        setComposed(undefined);
        take(currentTarget);
      }}
    />
  );
}
