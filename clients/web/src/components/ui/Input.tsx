// A single-line text field. Attributes and `className` go to the field itself; an error text shows under it.
import { type ComponentProps, useId } from 'react';
import { cn } from './class-names.ts';
import { keepNumber } from './number-wheel.ts';
import { goOnIfFocused } from './type-text.ts';

/** The look that every text field shares, `Textarea` and the select's trigger included. */
export const fieldLook =
  'focus-ring w-full rounded-md border border-input bg-transparent text-control placeholder:text-muted-foreground disabled:cursor-not-allowed disabled:opacity-50';
export const fieldErrorLook = 'border-destructive focus-visible:outline-destructive';

export interface InputProps extends ComponentProps<'input'> {
  error?: string;
}

const goOn = (box: HTMLElement | null) => goOnIfFocused(box?.querySelector('input'));

export function Input({ error, className, ...rest }: InputProps) {
  const errorId = useId();
  return (
    <div ref={goOn} className="w-full">
      <input
        aria-invalid={error ? true : undefined}
        aria-describedby={error ? errorId : undefined}
        data-autofocus={rest.autoFocus || undefined}
        onWheel={keepNumber}
        {...rest}
        className={cn(fieldLook, 'h-9 px-3', error && fieldErrorLook, className)}
      />
      {error && <FieldError id={errorId}>{error}</FieldError>}
    </div>
  );
}

export function FieldError({ id, children }: { id: string; children: string }) {
  return (
    <p id={id} className="mt-1 text-destructive text-xs">
      {children}
    </p>
  );
}
