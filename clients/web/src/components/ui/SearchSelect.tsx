// A searchable choice of one option. Put it into a `FormField`, tied to it by `id`.
import { ChevronDown } from 'lucide-react';
import { ChoicePanel, type ChoiceTexts } from './ChoicePanel.tsx';
import type { ChoiceOption } from './choice-options.ts';
import { cn } from './class-names.ts';
import { fieldErrorLook, fieldLook } from './Input.tsx';
import { useChoiceBox } from './use-choice-box.ts';

/**
 * A button shows the chosen option and opens a panel with the searchable list. The parent holds
 * the value, while useChoiceBox supplies the open state, the refs and the handlers for closing and
 * for arrow keys. A pick in the panel goes to `onChange` and closes it. Props that aren't named
 * here are texts, and go to the panel unchanged.
 */
export interface SearchSelectProps extends ChoiceTexts {
  id?: string;
  /** Names the field for assistive technology. */
  label: string;
  /** Undefined while they load. */
  options: readonly ChoiceOption[] | undefined;
  /**
   * An empty string stands for no choice: the panel then gets an empty list of chosen values.
   */
  value: string;
  onChange: (value: string) => void;
  /** Shown while nothing is chosen. */
  placeholder?: string;
  disabled?: boolean;
  /**
   * When false, `aria-invalid` is left out altogether.
   */
  isInvalid?: boolean;
  className?: string;
}

export function SearchSelect({
  id,
  label,
  options,
  value,
  onChange,
  placeholder,
  disabled,
  isInvalid = false,
  className,
  ...texts
}: SearchSelectProps) {
  const { open, setOpen, box, trigger, close, openOnArrow } = useChoiceBox();
  // A value that matches no option, even after loading, is shown as it is. With neither a match
  // nor a value, the placeholder appears.
  const chosen = options?.find((option) => option.value === value);
  // Until the options have loaded, there is no text for the value.
  const text = chosen?.text ?? value;
  // An `aria-label` replaces the button's content for assistive technology, so it has to include
  // the chosen text too: the label "Branch" with the text "main" is read as "Branch: main".
  return (
    <div ref={box} className={cn('w-full [anchor-scope:--choice]', className)}>
      <button
        ref={trigger}
        id={id}
        type="button"
        disabled={disabled}
        aria-label={text ? `${label}: ${text}` : label}
        aria-haspopup="listbox"
        aria-expanded={open}
        aria-invalid={isInvalid || undefined}
        title={text || undefined}
        onClick={() => setOpen(!open)}
        onKeyDown={openOnArrow}
        className={cn(
          fieldLook,
          'flex h-9 cursor-default items-center gap-2 px-3 text-left [anchor-name:--choice]',
          isInvalid && fieldErrorLook,
        )}
      >
        <span className={cn('min-w-0 flex-1 truncate', !text && 'text-muted-foreground')}>
          {text || placeholder}
          {chosen?.detail && <span className="text-muted-foreground"> {chosen.detail}</span>}
        </span>
        <ChevronDown className="size-4 shrink-0 text-muted-foreground" />
      </button>
      {open && (
        <ChoicePanel
          {...texts}
          label={label}
          options={options}
          chosen={value ? [value] : []}
          onPick={(next) => {
            // One pick completes the choice, so the value is reported and the panel closed in the
            // same step.
            onChange(next);
            close();
          }}
          onLeave={close}
        />
      )}
    </div>
  );
}
