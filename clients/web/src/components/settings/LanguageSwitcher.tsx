// Chooses the language of the user interface: as a drop-down, or as a button that opens a list.
import { Check, Globe } from 'lucide-react';
import { useState } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { cn } from '@/components/ui/class-names.ts';
import { NativeSelect } from '@/components/ui/NativeSelect.tsx';
import { Popover, PopoverContent, PopoverTrigger } from '@/components/ui/Popover.tsx';
import { chosenRowLook, rowLook } from '@/components/ui/row-look.ts';
import { localeNames, locales, useSetLocale } from '@/lib/i18n/locales.ts';
import { useLocale } from '@/lib/i18n/translations.tsx';

/**
 * Offers the entries of locales in one of two forms and passes the choice to the setter from
 * useSetLocale. The current language is read with useLocale and not copied into local state, so
 * both forms mark whatever is in force. The only state held here is whether the popover is open.
 */
export interface LanguageSwitcherProps {
  variant?: 'icon' | 'full' | 'select';
  className?: string;
  /** For the label of the drop-down. */
  id?: string;
}

/**
 * The id reaches the drop-down alone; the popover forms ignore it.
 */
export function LanguageSwitcher({ variant = 'icon', className, id }: LanguageSwitcherProps) {
  const locale = useLocale();
  const setLocale = useSetLocale();
  const [open, setOpen] = useState(false);

  // This return stands after the hooks because React needs the same hooks in the same order on
  // each render, even if variant changes.
  if (variant === 'select') {
    return (
      <NativeSelect
        id={id}
        value={locale}
        onChange={(event) => setLocale(event.target.value)}
        className={className}
      >
        {locales.map((code) => (
          <option key={code} value={code}>
            {localeNames[code]}
          </option>
        ))}
      </NativeSelect>
    );
  }

  // 'full' shows the language's name on the button; 'icon' shows the globe and keeps a hidden text
  // as its accessible name.
  return (
    <Popover open={open} onOpenChange={setOpen}>
      <PopoverTrigger asChild>
        <Button type="button" variant="ghost" size={variant === 'full' ? 'sm' : 'icon'} className={className}>
          <Globe />
          {variant === 'full' ? localeNames[locale] : <span className="sr-only">Switch language</span>}
        </Button>
      </PopoverTrigger>
      <PopoverContent align="end" className="flex w-40 flex-col p-1">
        {locales.map((code) => (
          <button
            key={code}
            type="button"
            lang={code}
            aria-pressed={code === locale}
            onClick={() => {
              setLocale(code);
              // The list consists of plain buttons, which do not close a popover by themselves.
              setOpen(false);
            }}
            className={cn(rowLook, 'justify-between', code === locale && chosenRowLook)}
          >
            {localeNames[code]}
            {code === locale && <Check className="size-4" />}
          </button>
        ))}
      </PopoverContent>
    </Popover>
  );
}
