// Copies a text, and confirms it for a moment.
import { Check, Copy } from 'lucide-react';
import { useEffect, useState } from 'react';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { copyText } from '@/lib/window/copy-text.ts';
import { Button } from './Button.tsx';
import { cn } from './class-names.ts';
import { IconButton } from './IconButton.tsx';

/**
 * Writes the text to the clipboard, then shows a check mark for this many milliseconds. One state
 * holds the text copied last, and the icon, the label and the status message for screen readers
 * all derive from it. An effect clears that state when the time is up.
 */
const COPIED_MS = 2000;

export interface CopyButtonProps {
  text: string;
  /** Says what is copied, where "Copy" alone isn't clear. */
  label?: string;
  /** Shows the label beside the icon. */
  withText?: boolean;
  className?: string;
}

export function CopyButton({ text, label, withText = false, className }: CopyButtonProps) {
  const t = useTranslations('common');
  // An object rather than a plain string, so that copying the same text again is a new state and
  // restarts the timer: with clicks at 0 and 1500 ms the confirmation ends at about 3500 ms, not
  // 2000.
  const [copied, setCopied] = useState<{ text: string }>();
  useEffect(() => {
    if (!copied) return;
    const timer = setTimeout(() => setCopied(undefined), COPIED_MS);
    return () => clearTimeout(timer);
  }, [copied]);

  // Compared with the current text, so the confirmation disappears at once when `text` changes.
  const isCopied = copied?.text === text;
  // The state is set only after `copyText` has resolved; if it rejects, nothing is confirmed.
  const copy = async () => {
    await copyText(text);
    setCopied({ text });
  };
  const glyph = isCopied ? <Check className="text-success" /> : <Copy />;
  return (
    <>
      {withText ? (
        <Button
          type="button"
          variant="ghost"
          size="sm"
          aria-label={label}
          onClick={copy}
          className={cn('h-7 gap-1.5 px-2 text-muted-foreground', className)}
        >
          {glyph}
          {/* Both labels take up space, so that nothing moves. */}
          <span className="grid text-left *:col-start-1 *:row-start-1">
            <span className={cn(isCopied && 'invisible')}>{t('copy')}</span>
            <span className={cn(!isCopied && 'invisible')}>{t('copied')}</span>
          </span>
        </Button>
      ) : (
        <IconButton
          label={isCopied ? t('copied') : (label ?? t('copy'))}
          onClick={copy}
          className={className}
        >
          {glyph}
        </IconButton>
      )}
      <span role="status" className="sr-only">
        {isCopied && t('copied')}
      </span>
    </>
  );
}
