// A searchable choice of several options. The chosen ones are shown in the field as tags that can be removed.
import { ChevronDown, X } from 'lucide-react';
import { ChoicePanel, type ChoiceTexts } from './ChoicePanel.tsx';
import type { ChoiceOption } from './choice-options.ts';
import { cn } from './class-names.ts';
import { fieldErrorLook, fieldLook } from './Input.tsx';
import { useChoiceBox } from './use-choice-box.ts';

export interface MultiSelectProps extends ChoiceTexts {
  /**
   * Goes on the button that opens the panel, not on the outer box, so a label with a matching
   * `htmlFor` reaches that button.
   */
  id?: string;
  /** Names the field for assistive technology. */
  label: string;
  /** Undefined while they load. */
  options: readonly ChoiceOption[] | undefined;
  /**
   * Tags appear in this order. The values must be distinct, since each one is the React key of its
   * tag.
   */
  values: readonly string[];
  /**
   * Gets the whole new array, while `values` itself is left unchanged. No copy of the choice is
   * kept here, so the tags change only when the caller passes the new array back in.
   */
  onChange: (values: string[]) => void;
  /** Shown while nothing is chosen. */
  placeholder?: string;
  /** Names the button that removes a tag. */
  removeLabel?: (text: string) => string;
  /**
   * Makes the whole box inert, so the tags' remove buttons and an open panel stop responding
   * together with the trigger.
   */
  disabled?: boolean;
  isInvalid?: boolean;
  className?: string;
}

/**
 * Tags, Backspace and the panel all report through `onChange`. A pick in the panel toggles: with
 * ["a", "b"], picking "a" gives ["b"], and picking "c" gives ["a", "b", "c"].
 */
export function MultiSelect({
  id,
  label,
  options,
  values,
  onChange,
  placeholder,
  removeLabel = (text) => `Remove ${text}`,
  disabled,
  isInvalid = false,
  className,
  ...texts
}: MultiSelectProps) {
  // `box` is set on the element around both the field and the panel, and `trigger` on the button
  // that opens the panel and takes the focus after a removal.
  const { open, setOpen, box, trigger, close, openOnArrow } = useChoiceBox();
  // While the options load, or when none has this value, the tag shows the raw value, so it can
  // still be seen and removed.
  const textOf = (value: string) => options?.find((option) => option.value === value)?.text ?? value;
  const remove = (value: string) => {
    onChange(values.filter((other) => other !== value));
    // The pressed button disappears with its tag, and the focus would be lost with it.
    trigger.current?.focus();
  };
  return (
    <div ref={box} inert={disabled} className={cn('w-full [anchor-scope:--choice]', className)}>
      <div
        className={cn(
          fieldLook,
          'flex min-h-9 flex-wrap items-center gap-1 p-1 [anchor-name:--choice]',
          isInvalid && fieldErrorLook,
          disabled && 'opacity-50',
        )}
      >
        {values.map((value) => (
          <span
            key={value}
            className="flex h-6 min-w-0 max-w-full items-center gap-1 rounded-sm bg-secondary pl-2 text-secondary-foreground text-xs"
          >
            <span className="truncate" title={textOf(value)}>
              {textOf(value)}
            </span>
            <button
              type="button"
              aria-label={removeLabel(textOf(value))}
              onClick={() => remove(value)}
              className="focus-ring-inset rounded-sm p-1 text-muted-foreground hover:text-foreground"
            >
              <X className="size-3.5" />
            </button>
          </span>
        ))}
        <button
          ref={trigger}
          id={id}
          type="button"
          aria-label={values.length === 0 && placeholder ? `${label}: ${placeholder}` : label}
          aria-haspopup="listbox"
          aria-expanded={open}
          aria-invalid={isInvalid || undefined}
          onClick={() => setOpen(!open)}
          onKeyDown={(event) => {
            // Undefined when nothing is chosen, and Backspace then removes nothing. With ["a",
            // "b"] it removes "b", the last tag.
            const last = values.at(-1);
            if (event.key === 'Backspace' && last !== undefined) remove(last);
            openOnArrow(event);
          }}
          className="focus-ring flex h-6 min-w-8 flex-1 cursor-default items-center gap-2 rounded-sm px-2 text-left text-muted-foreground"
        >
          <span className="min-w-0 flex-1 truncate">{values.length === 0 && placeholder}</span>
          <ChevronDown className="size-4 shrink-0" />
        </button>
      </div>
      {open && (
        <ChoicePanel
          {...texts}
          multiple
          label={label}
          options={options}
          chosen={values}
          onPick={(value) =>
            onChange(values.includes(value) ? values.filter((other) => other !== value) : [...values, value])
          }
          onLeave={close}
        />
      )}
    </div>
  );
}
