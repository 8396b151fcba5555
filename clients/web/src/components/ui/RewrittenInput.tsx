// A text field that drops or changes characters while the user types, and keeps the caret in place.
import { Input, type InputProps } from './Input.tsx';

export interface RewrittenInputProps extends Omit<InputProps, 'value' | 'onChange'> {
  value: string;
  onValueChange: (value: string) => void;
  /** Converts what was typed to what the field keeps. */
  rewrite: (text: string) => string;
}

export function RewrittenInput({ onValueChange, rewrite, ...rest }: RewrittenInputProps) {
  return (
    <Input
      {...rest}
      onChange={({ target }) => {
        const typed = target.value;
        const caret = rewrite(typed.slice(0, target.selectionEnd ?? typed.length)).length;
        target.value = rewrite(typed);
        // Otherwise the caret would jump to the end.
        target.setSelectionRange(caret, caret);
        onValueChange(target.value);
      }}
    />
  );
}
