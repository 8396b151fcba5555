// The toolbar at the upper edge of a message.
import { Check, Copy, Ellipsis, Eye, Pencil, Trash2 } from 'lucide-react';
import { useEffect, useState } from 'react';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '@/components/ui/DropdownMenu.tsx';
import { IconButton } from '@/components/ui/IconButton.tsx';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { copyText } from '@/lib/window/copy-text.ts';

/**
 * How long the check mark replaces the copy icon, in milliseconds.
 */
const COPIED_MS = 2000;

export interface MessageActionsProps {
  /** The text to copy. */
  text: string;
  /** Only the author can edit and delete the message and see who has read it. */
  isOwn: boolean;
  onEdit: () => void;
  onDelete: () => void;
  onShowReaders: () => void;
  /**
   * Passed straight to the menu, as the toolbar keeps no open state of its own.
   */
  onMenuOpenChange: (open: boolean) => void;
  /**
   * Has to be a translator without a prefix, since the keys used here are written out in full.
   */
  t: Translator;
}

/**
 * `isOwn` only decides which menu items are shown. Copying is handled here, while editing,
 * deleting and showing the readers are left to the callbacks.
 */
export function MessageActions({
  text,
  isOwn,
  onEdit,
  onDelete,
  onShowReaders,
  onMenuOpenChange,
  t,
}: MessageActionsProps) {
  const [copied, setCopied] = useState(false);
  // Brings the copy icon back, and clears the timer if the message goes away first. Copying again
  // while the check mark is shown doesn't change the state, so the timer isn't restarted: after
  // copies at 0 and 1500 ms, the icon still returns about 2000 ms after the first.
  useEffect(() => {
    if (!copied) return;
    const timer = setTimeout(() => setCopied(false), COPIED_MS);
    return () => clearTimeout(timer);
  }, [copied]);
  // Shared by the button and the menu item, so copying from the menu also shows the check mark on
  // the button. It appears only once the promise of `copyText` is fulfilled.
  const copy = () => void copyText(text).then(() => setCopied(true));
  const copyLabel = t('channels.messages.copyMessage');
  return (
    // Inside the row, since `content-visibility` clips rows at their edges.
    <div className="absolute top-0 right-2 flex rounded-sm bg-popover ring-1 ring-border ring-inset">
      <IconButton label={copyLabel} side="top" onClick={copy} className="size-6">
        {copied ? <Check className="text-success" /> : <Copy />}
      </IconButton>
      <DropdownMenu onOpenChange={onMenuOpenChange}>
        <DropdownMenuTrigger asChild>
          <IconButton label={t('channels.messages.moreActions')} side="top" className="size-6">
            <Ellipsis />
          </IconButton>
        </DropdownMenuTrigger>
        <DropdownMenuContent align="end">
          <DropdownMenuItem onSelect={copy}>
            <Copy />
            {copyLabel}
          </DropdownMenuItem>
          {isOwn && (
            <>
              <DropdownMenuItem onSelect={onShowReaders}>
                <Eye />
                {t('channels.messages.readBy')}
              </DropdownMenuItem>
              <DropdownMenuSeparator />
              <DropdownMenuItem onSelect={onEdit}>
                <Pencil />
                {t('channels.messages.editMessage')}
              </DropdownMenuItem>
              <DropdownMenuItem variant="destructive" onSelect={onDelete}>
                <Trash2 />
                {t('channels.messages.deleteMessage')}
              </DropdownMenuItem>
            </>
          )}
        </DropdownMenuContent>
      </DropdownMenu>
    </div>
  );
}
