// A field that filters a list while the user types. Escape clears it.
import { Search, X } from 'lucide-react';
import { type ComponentProps, useRef } from 'react';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { cn } from './class-names.ts';
import { fieldLook } from './Input.tsx';

/**
 * A controlled text field with a search icon and, while it has text, a clear button. Typing,
 * Escape and the button all report through `onValueChange`, and the parent has to pass the new
 * value back.
 */
export interface SearchFieldProps extends Omit<ComponentProps<'input'>, 'value' | 'onChange' | 'ref'> {
  value: string;
  onValueChange: (value: string) => void;
  /** Also the field's accessible name. */
  placeholder: string;
}

export function SearchField({
  value,
  onValueChange,
  placeholder,
  className,
  onKeyDown,
  ...rest
}: SearchFieldProps) {
  const t = useTranslations();
  const fieldRef = useRef<HTMLInputElement>(null);
  return (
    <div className={cn('relative w-full', className)}>
      <Search className="pointer-events-none absolute top-2 left-2 size-4 text-muted-foreground" />
      <input
        aria-label={placeholder}
        {...rest}
        ref={fieldRef}
        value={value}
        placeholder={placeholder}
        onChange={(event) => onValueChange(event.target.value)}
        onKeyDown={(event) => {
          // The caller's handler sees each key first, Escape included.
          onKeyDown?.(event);
          // In an empty field Escape passes on, for instance to close what surrounds it. During a
          // composition the key belongs to the input method.
          if (event.key !== 'Escape' || !value || event.nativeEvent.isComposing) return;
          event.stopPropagation();
          onValueChange('');
        }}
        className={cn(fieldLook, 'h-8 px-8 text-sm')}
      />
      {value && (
        <button
          type="button"
          aria-label={t('tickets.clear')}
          onClick={() => {
            onValueChange('');
            // The button disappears with the text, so the focus would be lost if it weren't moved
            // to the field.
            fieldRef.current?.focus();
          }}
          className="focus-ring absolute top-1.5 right-1.5 rounded-sm p-0.5 text-muted-foreground hover:text-foreground"
        >
          <X className="size-4" />
        </button>
      )}
    </div>
  );
}
