// A text that turns into an input field on a click. Enter and leaving the field save it, Escape takes the change back. The
// draft of an edit is stored until it is saved, so it survives a restart.
import { mergeTexts } from '@corvantile/state/blocks/merge-texts.ts';
import { Check, X } from 'lucide-react';
import { type FocusEvent, type KeyboardEvent, useCallback, useEffect, useRef, useState } from 'react';
import { toast } from 'sonner';
import { cn } from '@/components/ui/class-names.ts';
import { IconButton } from '@/components/ui/IconButton.tsx';
import { FieldError, fieldErrorLook, fieldLook } from '@/components/ui/Input.tsx';
import { keepFocus } from '@/components/ui/keep-focus.ts';
import { Spinner } from '@/components/ui/Spinner.tsx';
import {
  draftKeyOf,
  draftsRestored,
  readStoredDraft,
  storeDraft,
  useDraftKey,
  useStoredDraft,
} from '@/lib/drafts/draft-storage.ts';
import { getLocalizedErrorMessage } from '@/lib/errors/api-error.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { openWindows, WINDOW_ID } from '@/lib/window/open-windows.ts';

export interface InlineEditableTextProps {
  value: string;
  /** The field stays open until this has resolved. */
  onSave: (text: string) => Promise<void>;
  placeholder?: string;
  /** The accessible name of the field. */
  label: string;
  /** Identifies the text among all that use this component. */
  draftId: string;
  /** For the text and for the field. */
  className?: string;
}

/** The draft keys of texts that are being saved. A screen that opens meanwhile doesn't show them as open fields. */
const beingSaved = new Set<string>();

interface InlineEdit {
  text: string;
  /** The text when the field was opened. What other users have changed since is kept. */
  base: string;
  /** The window in which the user edits it. */
  window?: string;
}

/** The text to save when `value` is the current one. */
const editedText = ({ text, base }: InlineEdit, value: string) =>
  mergeTexts(base, text, value, { isExact: true });

export function InlineEditableText({
  value,
  onSave,
  placeholder = 'Click to edit...',
  label,
  draftId,
  className,
}: InlineEditableTextProps) {
  const t = useTranslations();
  const draftKey = useDraftKey('inline-edits', draftId);
  const edit = useStoredDraft<InlineEdit>(draftKey);
  /** An edit that changes nothing is not stored. */
  const write = (text: string, base: string) =>
    storeDraft<InlineEdit>(draftKey, { text, base, window: WINDOW_ID }, text !== base);
  /** Whether the user edits the text in this window. Other windows show the open field as well, but don't save it. */
  const isOwn = useRef(false);
  const [saving, setSaving] = useState(false);
  const draft = saving || !beingSaved.has(draftKey) ? edit?.text : undefined;
  const [error, setError] = useState('');
  const shown = useRef<HTMLButtonElement>(null);
  const field = useRef<HTMLInputElement>(null);
  const takeFocusBack = useRef(false);
  const refusal = useRef<{ reason: string; text: string }>(undefined);
  const isEditing = draft !== undefined;

  useEffect(() => {
    if (isEditing) {
      if (!isOwn.current) return;
      field.current?.focus();
      field.current?.select();
    } else if (takeFocusBack.current) {
      takeFocusBack.current = false;
      // The reply may have been slow, and the user may have moved the focus elsewhere.
      if (document.activeElement === document.body) shown.current?.focus();
    }
  }, [isEditing]);

  const tellRefusal = useCallback(() => {
    const refused = refusal.current;
    refusal.current = undefined;
    if (refused) toast.error(`${label}: ${refused.reason}`, { description: refused.text });
  }, [label]);

  const forgetError = () => {
    refusal.current = undefined;
    setError('');
  };
  const open = () => {
    isOwn.current = true;
    write(value, value);
  };
  const close = () => {
    isOwn.current = false;
    storeDraft(draftKey, undefined);
    forgetError();
  };
  /** If another user has signed in, nothing is saved in their name or shown to them. */
  const isSameUser = () => draftKeyOf('inline-edits', draftId) === draftKey;
  const save = async () => {
    if (!edit || saving || !isSameUser()) return;
    const edited = editedText(edit, value);
    if (edited === value) return close();
    setSaving(true);
    beingSaved.add(draftKey);
    forgetError();
    try {
      await onSave(edited);
      beingSaved.delete(draftKey);
      // Another window may have changed the text meanwhile.
      if (readStoredDraft<InlineEdit>(draftKey)?.text === edit.text) storeDraft(draftKey, undefined);
      isOwn.current = false;
    } catch (failure) {
      console.error('Failed to save:', failure);
      beingSaved.delete(draftKey);
      // Renders screens that were opened meanwhile, so that they show the open field.
      const unsaved = readStoredDraft<InlineEdit>(draftKey);
      if (unsaved) storeDraft(draftKey, { ...unsaved });
      if (!isSameUser()) return;
      const reason = getLocalizedErrorMessage(failure, t, 'Failed to save');
      setError(reason);
      refusal.current = { reason, text: edit.text };
      if (!field.current) tellRefusal();
      takeFocusBack.current = false;
    } finally {
      setSaving(false);
    }
  };
  // An earlier save has succeeded, although its reply was lost.
  useEffect(() => {
    if (edit && !isOwn.current && editedText(edit, value) === value) storeDraft(draftKey, undefined);
  }, [edit, value, draftKey]);
  // No blur event comes when the page or the window closes: the text is saved, or the failure of the last save is shown.
  const saveLast = useRef(save);
  saveLast.current = save;
  const latestValue = useRef(value);
  latestValue.current = value;
  useEffect(() => {
    const saveNow = () => {
      if (isOwn.current) void saveLast.current();
    };
    window.addEventListener('beforeunload', saveNow);
    return () => {
      window.removeEventListener('beforeunload', saveNow);
      if (refusal.current) tellRefusal();
      else saveNow();
    };
  }, [tellRefusal]);

  // Saves an edit that could not be saved before its window or page closed, unless another user has changed the text since.
  useEffect(() => {
    const saveIfAbandoned = async () => {
      await draftsRestored;
      const { window: writer = '' } = readStoredDraft<InlineEdit>(draftKey) ?? {};
      if (writer !== WINDOW_ID && (await openWindows()).has(writer)) return;
      const left = readStoredDraft<InlineEdit>(draftKey);
      if (left && left.base === latestValue.current && !isOwn.current && !beingSaved.has(draftKey))
        void saveLast.current();
    };
    void saveIfAbandoned();
  }, [draftKey]);

  const handleKey = (event: KeyboardEvent) => {
    if (event.nativeEvent.isComposing || (event.key !== 'Enter' && event.key !== 'Escape')) return;
    event.preventDefault();
    event.stopPropagation();
    takeFocusBack.current = true;
    if (event.key === 'Enter') void save();
    else close();
  };
  /** Pressing one of the field's buttons doesn't count as leaving the field. */
  const handleBlur = (event: FocusEvent) => {
    if (!event.currentTarget.contains(event.relatedTarget)) void save();
  };

  if (!isEditing) {
    return (
      <button
        ref={shown}
        type="button"
        onClick={open}
        className={cn(
          'focus-ring -mx-1 line-clamp-6 w-full cursor-text break-words rounded-sm px-1 text-left hover:bg-muted',
          !value && 'text-muted-foreground italic',
          className,
        )}
      >
        {value || placeholder}
      </button>
    );
  }
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only notices when the focus leaves the field and its buttons
    <div onBlur={handleBlur}>
      <div className="relative">
        <input
          ref={field}
          aria-label={label}
          aria-invalid={Boolean(error)}
          value={draft}
          readOnly={saving}
          placeholder={placeholder}
          onChange={(event) => {
            isOwn.current = true;
            write(event.target.value, edit?.base ?? value);
            forgetError();
          }}
          onKeyDown={handleKey}
          className={cn(fieldLook, '-mx-1 h-9 px-1 pr-18', error && fieldErrorLook, className)}
        />
        <span className="absolute inset-y-0 right-1 flex items-center gap-0.5">
          {saving ? (
            <Spinner size="sm" className="mr-2" />
          ) : (
            <>
              <IconButton label="Save (Enter)" onMouseDown={keepFocus} onClick={save}>
                <Check />
              </IconButton>
              <IconButton label="Cancel (Escape)" onMouseDown={keepFocus} onClick={close}>
                <X />
              </IconButton>
            </>
          )}
        </span>
      </div>
      {error && <FieldError id="">{error}</FieldError>}
    </div>
  );
}
