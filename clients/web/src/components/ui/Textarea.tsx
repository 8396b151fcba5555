// A text field of several lines. It looks and shows errors like `Input`.
import { type ComponentProps, useId } from 'react';
import { cn } from './class-names.ts';
import { FieldError, fieldErrorLook, fieldLook } from './Input.tsx';
import { goOnIfFocused } from './type-text.ts';

export interface TextareaProps extends ComponentProps<'textarea'> {
  error?: string;
}

/** Users go on writing behind a text that is there already. */
function goToEnd(box: HTMLElement | null): void {
  const field = box?.querySelector('textarea');
  field?.setSelectionRange(-1, -1);
  goOnIfFocused(field);
}

export function Textarea({ error, className, ...rest }: TextareaProps) {
  const errorId = useId();
  return (
    <div ref={goToEnd} className="w-full">
      <textarea
        aria-invalid={error ? true : undefined}
        aria-describedby={error ? errorId : undefined}
        data-autofocus={rest.autoFocus || undefined}
        {...rest}
        className={cn(fieldLook, 'block min-h-[60px] px-3 py-2', error && fieldErrorLook, className)}
      />
      {error && <FieldError id={errorId}>{error}</FieldError>}
    </div>
  );
}
