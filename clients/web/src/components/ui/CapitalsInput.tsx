// A text field whose letters are capital however they are typed.
import { Input, type InputProps } from './Input.tsx';

export interface CapitalsInputProps extends Omit<InputProps, 'value' | 'onChange'> {
  value: string;
  onValueChange: (value: string) => void;
}

export function CapitalsInput({ onValueChange, ...rest }: CapitalsInputProps) {
  return (
    <Input
      {...rest}
      onChange={({ target }) => {
        const { selectionStart, selectionEnd } = target;
        target.value = target.value.toUpperCase();
        // Or the caret would jump to the end.
        target.setSelectionRange(selectionStart, selectionEnd);
        onValueChange(target.value);
      }}
    />
  );
}
