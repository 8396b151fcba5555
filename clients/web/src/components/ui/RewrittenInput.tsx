// A text field that takes only some characters, or writes them in its own way, while the caret stays where one types.
import { Input, type InputProps } from './Input.tsx';

export interface RewrittenInputProps extends Omit<InputProps, 'value' | 'onChange'> {
  value: string;
  onValueChange: (value: string) => void;
  /** Makes of any text what the field holds. */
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
        // Or it would jump to the end.
        target.setSelectionRange(caret, caret);
        onValueChange(target.value);
      }}
    />
  );
}
