// A text that the user has written and that has lost its place, to copy.
import { X } from 'lucide-react';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { AnnouncedText } from './Announcer.tsx';
import { CopyButton } from './CopyButton.tsx';
import { cn } from './class-names.ts';
import { IconButton } from './IconButton.tsx';
import { keepFocus } from './keep-focus.ts';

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
      className={cn(
        'flex shrink-0 flex-col gap-1.5 rounded-md border bg-popover p-2 text-control',
        className,
      )}
    >
      <div className="flex items-center gap-1">
        <p className="min-w-0 flex-1 break-words pl-1 font-medium">
          <AnnouncedText>{reason}</AnnouncedText>
        </p>
        <CopyButton text={text} label={t('leftoverTexts.copyText')} withText />
        <IconButton label={t('common.close')} onMouseDown={keepFocus} onClick={onClose}>
          <X />
        </IconButton>
      </div>
      <p className="max-h-24 select-text overflow-y-auto whitespace-pre-wrap break-words rounded-sm border bg-background px-2 py-1">
        {text}
      </p>
    </section>
  );
}
