// A text that the user has written and that has lost its place, to copy.
import { X } from 'lucide-react';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { CopyButton } from './CopyButton.tsx';
import { cn } from './class-names.ts';
import { keepFocus } from './keep-focus.ts';
import { wrappedLines } from './wrapped-text.tsx';

export interface LeftoverTextProps {
  /** Why it could not stay where it was written. */
  reason: string;
  text: string;
  /** The user doesn't need it any more. */
  onClose: () => void;
  className?: string;
}

export function LeftoverText({ reason, text, onClose, className }: LeftoverTextProps) {
  const t = useTranslations();
  return (
    <section
      aria-label={reason}
      className={cn('flex flex-col gap-2 rounded-md border bg-popover p-3 text-control', className)}
    >
      <div className="flex items-start gap-2">
        <p className="min-w-0 flex-1 break-words font-medium">{reason}</p>
        <button
          type="button"
          aria-label={t('common.close')}
          title={t('common.close')}
          onMouseDown={keepFocus}
          onClick={onClose}
          className="focus-ring shrink-0 rounded-sm p-0.5 text-muted-foreground hover:bg-accent hover:text-foreground"
        >
          <X className="size-4" />
        </button>
      </div>
      <p className="max-h-32 select-text overflow-y-auto whitespace-pre-wrap break-words rounded-sm border bg-background px-2 py-1.5">
        {wrappedLines(text)}
      </p>
      <CopyButton
        text={text}
        label={t('leftoverTexts.copyText')}
        withText
        className="-mb-1 -ml-2 self-start"
      />
    </section>
  );
}
