// A choice among a few options that are all in view. Arrow keys choose the next one. To switch between panels use `Tabs`.
import { type ReactNode, useId } from 'react';
import { cn } from './class-names.ts';
import { chosenSegmentLook, otherSegmentLook, segmentLook, segmentStripLook } from './segment-look.ts';

export interface SegmentOption<Value extends string> {
  value: Value;
  label: ReactNode;
  icon?: ReactNode;
  /** The name of an option that shows only an icon; for others, an explanation. */
  title?: string;
  disabled?: boolean;
}

export interface SegmentedControlProps<Value extends string> {
  /** What is chosen here, for assistive technology. */
  label: string;
  value: Value;
  onValueChange: (value: Value) => void;
  options: readonly SegmentOption<Value>[];
  size?: 'default' | 'sm';
  className?: string;
}

export function SegmentedControl<Value extends string>({
  label,
  value,
  onValueChange,
  options,
  size = 'default',
  className,
}: SegmentedControlProps<Value>) {
  const name = useId();
  return (
    <div role="radiogroup" aria-label={label} data-size={size} className={cn(segmentStripLook, className)}>
      {options.map((option) => (
        <label
          key={option.value}
          title={option.title}
          className={cn(
            segmentLook,
            'focus-ring relative has-[:disabled]:opacity-50 has-[:focus-visible]:outline-solid',
            option.value === value ? chosenSegmentLook : otherSegmentLook,
          )}
        >
          <input
            type="radio"
            name={name}
            aria-label={option.label ? undefined : option.title}
            checked={option.value === value}
            disabled={option.disabled}
            onChange={() => onValueChange(option.value)}
            className="absolute inset-0 size-full cursor-default opacity-0"
          />
          {option.icon}
          {option.label && <span className="truncate">{option.label}</span>}
        </label>
      ))}
    </div>
  );
}
