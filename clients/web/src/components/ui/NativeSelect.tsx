// The platform's own drop-down, styled like the other fields.
import { ChevronDown } from 'lucide-react';
import type { ComponentProps } from 'react';
import { cn } from './class-names.ts';
import { fieldLook } from './Input.tsx';

export interface NativeSelectProps extends ComponentProps<'select'> {
  /** The text while the value is empty. It is also the first option, which takes the choice back. */
  placeholder?: string;
}

export function NativeSelect({ className, placeholder, children, ...rest }: NativeSelectProps) {
  const isPlaceholder = placeholder !== undefined && rest.value === '';
  return (
    <div className={cn('relative', className)}>
      <select
        {...rest}
        className={cn(
          fieldLook,
          'h-9 appearance-none truncate bg-background pr-9 pl-3 [&>option]:text-foreground',
          isPlaceholder && 'text-muted-foreground',
        )}
      >
        {placeholder !== undefined && <option value="">{placeholder}</option>}
        {children}
      </select>
      <ChevronDown className="pointer-events-none absolute top-2.5 right-3 size-4 text-muted-foreground" />
    </div>
  );
}
