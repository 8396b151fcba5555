// The letters before a ticket's number. They are capital however they are typed.
import type { ComponentProps } from 'react';
import { Input } from '@/components/ui/Input.tsx';

export interface TicketPrefixInputProps extends Omit<ComponentProps<typeof Input>, 'value' | 'onChange'> {
  value: string;
  onValueChange: (value: string) => void;
}

export function TicketPrefixInput({ onValueChange, ...rest }: TicketPrefixInputProps) {
  return (
    <Input
      placeholder="PROJ"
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
