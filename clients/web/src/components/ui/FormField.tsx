// One row of a form: label, control, and under it the error or else the hint.
import type { ReactNode } from 'react';
import { cn } from './class-names.ts';
import { Label } from './Label.tsx';

export interface FormFieldProps {
  label?: ReactNode;
  htmlFor?: string;
  error?: string;
  hint?: string;
  required?: boolean;
  /** Dims the label only; the caller disables the control itself. */
  disabled?: boolean;
  className?: string;
  children?: ReactNode;
}

export function FormField({
  label,
  htmlFor,
  error,
  hint,
  required,
  disabled,
  className,
  children,
}: FormFieldProps) {
  return (
    <div className={cn('flex flex-col gap-2', className)}>
      <Label htmlFor={htmlFor} className={cn('block', disabled && 'cursor-not-allowed opacity-50')}>
        {label}
        {required && <span className="ml-1 text-destructive">*</span>}
      </Label>
      {children}
      {error ? (
        <p role="alert" className="text-destructive text-xs">
          {error}
        </p>
      ) : (
        hint && <p className="text-muted-foreground text-xs">{hint}</p>
      )}
    </div>
  );
}
