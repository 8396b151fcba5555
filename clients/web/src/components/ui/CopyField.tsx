// A value with a copy button: a key, a command, an address. It is copied whole, even if it is shown shortened.
import { Eye, EyeOff } from 'lucide-react';
import { useState } from 'react';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { CopyButton } from './CopyButton.tsx';
import { cn } from './class-names.ts';
import { IconButton } from './IconButton.tsx';

export interface CopyFieldProps {
  value: string;
  /** What the value is, for assistive technology. */
  label: string;
  /** Shown instead of a long value, such as its first characters. */
  shortened?: string;
  /** Shows dots until the user reveals the value. */
  secret?: boolean;
  /** Breaks a long value over several lines instead of cutting it. */
  wrap?: boolean;
  className?: string;
}

export function CopyField({
  value,
  label,
  shortened,
  secret = false,
  wrap = false,
  className,
}: CopyFieldProps) {
  const t = useTranslations('common');
  const [isRevealed, setRevealed] = useState(false);
  const isHidden = secret && !isRevealed;
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset belongs to a form
    <div
      role="group"
      aria-label={label}
      className={cn(
        'flex min-h-8 min-w-0 items-start gap-0.5 rounded-md border bg-muted py-px pr-px pl-3',
        className,
      )}
    >
      <code
        className={cn(
          'min-w-0 flex-1 py-1 font-mono text-sm',
          wrap && !isHidden ? 'whitespace-pre-wrap break-all' : 'truncate',
          !isHidden && 'select-text',
        )}
      >
        {isHidden ? <span aria-hidden="true">{'•'.repeat(16)}</span> : (shortened ?? value)}
      </code>
      {secret && (
        <IconButton label={t(isRevealed ? 'hide' : 'show')} onClick={() => setRevealed(!isRevealed)}>
          {isRevealed ? <EyeOff /> : <Eye />}
        </IconButton>
      )}
      <CopyButton text={value} withText />
    </div>
  );
}
