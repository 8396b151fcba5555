// A choice among a few options, each a tile with an explanation. Arrow keys choose the next one. For options without an
// explanation use `SegmentedControl`.
import { type ReactNode, useId } from 'react';
import { cn } from './class-names.ts';

export interface ChoiceTile<Value extends string> {
  value: Value;
  label: ReactNode;
  description?: ReactNode;
  icon?: ReactNode;
  /** Shown after the label, such as a tag. */
  after?: ReactNode;
  /** The option can't be undone. */
  isDestructive?: boolean;
}

export interface ChoiceTilesProps<Value extends string> {
  /** What is chosen here, for assistive technology. */
  label: string;
  value: Value;
  onValueChange: (value: Value) => void;
  options: readonly ChoiceTile<Value>[];
  disabled?: boolean;
  className?: string;
}

export function ChoiceTiles<Value extends string>({
  label,
  value,
  onValueChange,
  options,
  disabled,
  className,
}: ChoiceTilesProps<Value>) {
  const name = useId();
  return (
    <div role="radiogroup" aria-label={label} className={cn('grid gap-3', className)}>
      {options.map((option) => (
        <label
          key={option.value}
          className={cn(
            'focus-ring relative flex min-w-0 gap-3 rounded-md border p-3 has-[:focus-visible]:outline-solid',
            option.value !== value && 'hover:bg-muted',
            option.value === value &&
              (option.isDestructive ? 'border-destructive bg-destructive/5' : 'border-primary bg-primary/5'),
          )}
        >
          <input
            type="radio"
            name={name}
            checked={option.value === value}
            disabled={disabled}
            onChange={() => onValueChange(option.value)}
            className={cn(
              'mt-0.5 size-4 shrink-0 outline-none',
              option.isDestructive ? 'accent-(--destructive)' : 'accent-primary',
            )}
          />
          <span className="flex min-w-0 flex-1 flex-col gap-0.5">
            <span className="flex flex-wrap items-center gap-x-2 gap-y-1 font-medium [&>svg]:size-4 [&>svg]:shrink-0">
              {option.icon}
              {option.label}
              {option.after}
            </span>
            {option.description && <span className="text-muted-foreground">{option.description}</span>}
          </span>
        </label>
      ))}
    </div>
  );
}
