// A labelled drop-down. It shows the chosen option's text; a click on the label focuses it.
import { type ReactNode, useId, useRef } from 'react';
import { cn } from './class-names.ts';
import { FieldError, fieldErrorLook } from './Input.tsx';
import { Label } from './Label.tsx';
import { Select, SelectContent, SelectItem, SelectTrigger } from './Select.tsx';

export interface SelectOption {
  /**
   * Must be unique among the options: it is the React key of the item, and the first match
   * supplies the text in the trigger.
   */
  value: string;
  text: string;
  /** Shown after the text, less prominent. */
  detail?: string;
  /**
   * Blocks only the picking. If this option is already the chosen one, the trigger still shows it.
   */
  disabled?: boolean;
  /** The option is a prompt such as "Choose…", not a value. */
  isPrompt?: boolean;
}

export interface OptionSelectProps {
  /**
   * Goes on the trigger, and is also the stem of the other ids: "role" gives "role-label" and
   * "role-desc".
   */
  id?: string;
  label: ReactNode;
  options: readonly SelectOption[];
  value: string;
  onChange: (value: string) => void;
  required?: boolean;
  /**
   * Takes the place of the hint and marks the trigger as invalid. An empty string counts as no
   * error.
   */
  error?: string;
  /** Shown below the drop-down while there is no error. */
  hint?: ReactNode;
  autoFocus?: boolean;
  className?: string;
}

export function OptionSelect({
  id,
  label,
  options,
  value,
  onChange,
  required,
  error,
  hint,
  autoFocus,
  className,
}: OptionSelectProps) {
  // Called even when `id` is given, since hooks must run in the same order at each rendering.
  const ownId = useId();
  const labelId = `${id ?? ownId}-label`;
  // One id is enough for the error and the hint, as they are never shown together. The trigger
  // refers to it only when one of them is there.
  const noteId = `${id ?? ownId}-desc`;
  // The label has no `htmlFor`, so its click handler moves the focus through this ref.
  const triggerRef = useRef<HTMLButtonElement>(null);
  // Undefined when no option has the value, which leaves the trigger without text.
  const chosen = options.find((option) => option.value === value);
  return (
    <div className={cn('flex flex-col gap-2', className)}>
      <Label id={labelId} className="w-fit" onClick={() => triggerRef.current?.focus()}>
        {label}
      </Label>
      <div>
        <Select value={value} onValueChange={onChange}>
          <SelectTrigger
            ref={triggerRef}
            id={id}
            autoFocus={autoFocus}
            aria-labelledby={labelId}
            aria-required={required}
            aria-invalid={error ? true : undefined}
            aria-describedby={error || hint ? noteId : undefined}
            className={cn(error && fieldErrorLook)}
          >
            <OptionText option={chosen} />
          </SelectTrigger>
          <SelectContent>
            {options.map((option) => (
              <SelectItem key={option.value} value={option.value} disabled={option.disabled}>
                <OptionText option={option} />
              </SelectItem>
            ))}
          </SelectContent>
        </Select>
        {error ? (
          <FieldError id={noteId}>{error}</FieldError>
        ) : (
          hint && (
            <p id={noteId} className="mt-1 text-muted-foreground text-xs">
              {hint}
            </p>
          )
        )}
      </div>
    </div>
  );
}

/**
 * Draws the trigger's content as well as the items, so the chosen option looks the same in both,
 * with its detail and the muted look of a prompt.
 */
function OptionText({ option }: { option: SelectOption | undefined }) {
  if (!option) return null;
  return (
    <>
      <span className={cn(option.isPrompt && 'text-muted-foreground')}>{option.text}</span>
      {option.detail && <span className="text-muted-foreground"> {option.detail}</span>}
    </>
  );
}
