// The toolbar of the input field: formatting, mentions, attachments, and the button that sends the message.
import {
  ArrowUp,
  AtSign,
  Bold,
  Code,
  Italic,
  Link,
  type LucideIcon,
  Paperclip,
  Strikethrough,
  Type,
  X,
} from 'lucide-react';
import { type RefObject, useRef, useState } from 'react';
import { IconButton } from '@/components/ui/IconButton.tsx';
import { Kbd } from '@/components/ui/Kbd.tsx';
import { Spinner } from '@/components/ui/Spinner.tsx';
import { getLocalizedErrorMessage } from '@/lib/errors/api-error.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { type AttachedFile, isUploading } from './channel-drafts.ts';
import { applyFormat, type FormatRule, RULES } from './text-format.ts';

export interface MessageInputToolbarProps {
  /**
   * The textarea of the input field. Formatting is applied to it directly, and the focus returns
   * to it after a file has been chosen.
   */
  field: RefObject<HTMLTextAreaElement | null>;
  disabled: boolean;
  /**
   * Already takes `disabled` into account, so the send button needs no further check.
   */
  canSend: boolean;
  file: AttachedFile | undefined;
  compact: boolean;
  onAttach: (file: File) => void;
  onMention: () => void;
  onSend: () => void;
}

export function MessageInputToolbar({
  field,
  disabled,
  canSend,
  file,
  compact,
  onAttach,
  onMention,
  onSend,
}: MessageInputToolbarProps) {
  const t = useTranslations('channels.composer');
  // The visible button clicks this hidden file input, which opens the browser's file dialog.
  const picker = useRef<HTMLInputElement>(null);
  // Holds back only the attach button, so one upload runs at a time. Writing and sending text
  // remain possible meanwhile.
  const uploading = isUploading(file);
  return (
    <div className="flex items-center gap-0.5">
      <FormatMenu field={field} disabled={disabled} />
      <IconButton side="top" label={t('mention')} disabled={disabled} onClick={onMention}>
        <AtSign />
      </IconButton>
      <IconButton
        side="top"
        label={t('attach')}
        disabled={disabled || uploading}
        onClick={() => picker.current?.click()}
      >
        {uploading ? <Spinner size="sm" /> : <Paperclip />}
      </IconButton>
      <input
        ref={picker}
        type="file"
        hidden
        onChange={({ currentTarget }) => {
          // Has to come before the reset below, which empties the input's file list. `files` can
          // be null, hence the fallback. Only the first file is taken, as the input doesn't allow
          // several.
          const [chosen] = currentTarget.files ?? [];
          // Allows choosing the same file again.
          currentTarget.value = '';
          // Undefined if the list was empty. Then nothing is attached, and only the focus returns
          // to the text.
          if (chosen) onAttach(chosen);
          field.current?.focus();
        }}
      />
      {!compact && (
        <span className="mr-1 flex-1 text-right text-muted-foreground text-xs">
          <Kbd shortcut="enter" /> / <Kbd shortcut="mod+enter" /> {t('send')}
        </span>
      )}
      <IconButton
        variant="default"
        label={t('send')}
        side="top"
        disabled={!canSend}
        onClick={onSend}
        className="text-primary-foreground"
      >
        <ArrowUp />
      </IconButton>
    </div>
  );
}

/**
 * Typed by the keys of the rules, so a rule with a new key doesn't compile until it has an icon.
 * The same keys complete the translation keys: "Bold" is looked up as
 * `channels.composer.formatBold`.
 */
const FORMAT_ICONS: Record<FormatRule['key'], LucideIcon> = {
  Bold,
  Italic,
  Strike: Strikethrough,
  Code,
  Link,
};

/** The buttons expand in the toolbar, so that no menu covers the text. */
function FormatMenu({ field, disabled }: Pick<MessageInputToolbarProps, 'field' | 'disabled'>) {
  const t = useTranslations('channels.composer');
  // Changed only by the toggle button. Applying a format leaves the buttons open, so that several
  // can be used in a row.
  const [open, setOpen] = useState(false);
  return (
    <>
      <IconButton
        side="top"
        label={t('format')}
        aria-expanded={open}
        disabled={disabled}
        onClick={() => setOpen(!open)}
        className={open ? 'bg-accent text-foreground' : undefined}
      >
        <Type />
      </IconButton>
      {open &&
        RULES.map((rule) => {
          // A local name with a capital letter, since JSX can't take an indexed expression such as
          // `FORMAT_ICONS[rule.key]` as a tag.
          const Icon = FORMAT_ICONS[rule.key];
          return (
            <IconButton
              key={rule.key}
              side="top"
              label={t(`format${rule.key}`)}
              disabled={disabled}
              onClick={() => field.current && applyFormat(field.current, rule)}
            >
              <Icon />
            </IconButton>
          );
        })}
    </>
  );
}

export interface AttachmentChipProps {
  file: AttachedFile;
  /**
   * Detaching the file is left to the caller, as the chip only displays it.
   */
  onRemove: () => void;
}

/**
 * While the file is uploading, dots take the place of the remove button, so it can't be detached
 * from here until the upload has ended. A failure is shown beside the name, and anything but
 * undefined counts as one. Name and error are truncated to keep the chip on one line.
 */
export function AttachmentChip({ file, onRemove }: AttachmentChipProps) {
  const t = useTranslations();
  return (
    <div className="flex h-7 w-fit max-w-full items-center gap-2 rounded-md bg-secondary px-2 text-xs">
      <Paperclip className="size-3.5 shrink-0 text-muted-foreground" />
      <span className="max-w-60 truncate">{file.name}</span>
      {file.failure !== undefined && (
        <span role="alert" className="truncate text-destructive">
          {getLocalizedErrorMessage(file.failure, t, t('common.error'))}
        </span>
      )}
      {isUploading(file) ? (
        <span className="text-muted-foreground">⋯</span>
      ) : (
        <IconButton side="top" label="remove" onClick={onRemove} className="-mr-1.5 size-5">
          <X />
        </IconButton>
      )}
    </div>
  );
}
