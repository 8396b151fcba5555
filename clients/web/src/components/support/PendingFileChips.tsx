// The files that will be attached to a ticket or a reply, and the button that adds files.
import { Paperclip, X } from 'lucide-react';
import { type ReactNode, useRef } from 'react';
import { Button, type ButtonProps } from '@/components/ui/Button.tsx';
import { IconButton } from '@/components/ui/IconButton.tsx';
import type { PendingFile } from '@/lib/drafts/pending-files.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useFileChoice } from './use-file-choice.ts';

/**
 * Shows the files that the caller holds, and offers a button that adds to them. The button clicks
 * a hidden file input; what the user picks goes through `useFileChoice` to `onChoose`, and the
 * caller passes the longer list back as `files`. The accepted types only guide the browser's
 * picker, where a user can still choose another kind of file.
 */
const OFFERED = 'image/*,.pdf,.txt,.log';

export interface PendingFileChipsProps {
  files: readonly PendingFile[];
  onRemove: (file: PendingFile) => void;
  disabled: boolean;
}

export function PendingFileChips({ files, onRemove, disabled }: PendingFileChipsProps) {
  const t = useTranslations('common');
  // Callers can render this without a check: no empty list is left in the page.
  if (files.length === 0) return null;
  return (
    <ul className="flex flex-wrap gap-1.5">
      {files.map((file) => (
        <li
          key={file.id}
          className="flex h-7 min-w-0 max-w-60 items-center gap-1.5 rounded-md border bg-muted pl-2"
        >
          <Paperclip aria-hidden="true" className="size-3.5 shrink-0 text-muted-foreground" />
          <span title={file.name} className="min-w-0 truncate text-xs">
            {file.name}
          </span>
          <IconButton
            label={t('removeNamed', { name: file.name })}
            disabled={disabled}
            className="size-6"
            onClick={() => onRemove(file)}
          >
            <X className="size-3.5" />
          </IconButton>
        </li>
      ))}
    </ul>
  );
}

/**
 * `onClick` is left out because the button needs it to open the picker.
 */
export interface FileButtonProps extends Omit<ButtonProps, 'onClick'> {
  onChoose: (files: readonly PendingFile[]) => void;
  children: ReactNode;
}

/**
 * `type` stands after the spread props, so the button can't submit a form around it, whatever a
 * caller passes.
 */
export function FileButton({ onChoose, children, ...rest }: FileButtonProps) {
  const picker = useRef<HTMLInputElement>(null);
  const addChosen = useFileChoice(onChoose);
  return (
    <>
      <Button {...rest} type="button" onClick={() => picker.current?.click()}>
        {children}
      </Button>
      <input
        ref={picker}
        type="file"
        multiple
        hidden
        accept={OFFERED}
        onChange={({ currentTarget }) => {
          // Copied into an array first, because clearing the value also empties the input's own
          // list.
          const chosen = [...(currentTarget.files ?? [])];
          // Allows choosing the same files again.
          currentTarget.value = '';
          addChosen(chosen);
        }}
      />
    </>
  );
}
