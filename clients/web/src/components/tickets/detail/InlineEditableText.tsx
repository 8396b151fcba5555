// A text that becomes a field when one clicks it. Enter and leaving the field save, Escape brings the old text back. What is
// not saved yet outlives the window, and belongs to the user who wrote it.
import { Check, X } from 'lucide-react';
import { type FocusEvent, type KeyboardEvent, useCallback, useEffect, useRef, useState } from 'react';
import { toast } from 'sonner';
import { cn } from '@/components/ui/class-names.ts';
import { IconButton } from '@/components/ui/IconButton.tsx';
import { FieldError, fieldErrorLook, fieldLook } from '@/components/ui/Input.tsx';
import { keepFocus } from '@/components/ui/keep-focus.ts';
import { Spinner } from '@/components/ui/Spinner.tsx';
import { getLocalizedErrorMessage } from '@/lib/errors/api-error.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { openWindows, WINDOW_ID } from '@/lib/saved-text/open-windows.ts';
import {
  keepUnsent,
  readUnsent,
  restored,
  unsentPlace,
  useUnsent,
  useUnsentPlace,
} from '@/lib/saved-text/unsent-texts.ts';

export interface InlineEditableTextProps {
  value: string;
  /** The field stays open with the text until this has succeeded. */
  onSave: (text: string) => Promise<void>;
  placeholder?: string;
  /** Names the field. */
  label: string;
  /** Names the text among all that are edited in place. */
  draftId: string;
  /** Of the text and of the field alike. */
  className?: string;
}

/** Places of texts that are being saved: a screen that opens meanwhile shows no open field. */
const onTheirWay = new Set<string>();

interface InlineEdit {
  text: string;
  /** The text that the field opened with. A field that is left as it was saves nothing, so no other user's change is undone. */
  base: string;
  /** The window where it is written. */
  window?: string;
}

export function InlineEditableText({
  value,
  onSave,
  placeholder = 'Click to edit...',
  label,
  draftId,
  className,
}: InlineEditableTextProps) {
  const t = useTranslations();
  const place = useUnsentPlace('inline-edits', draftId);
  const edit = useUnsent<InlineEdit>(place);
  /** Nothing is stored until it says something else. */
  const write = (text: string, base: string) =>
    keepUnsent<InlineEdit>(place, { text, base, window: WINDOW_ID }, text !== base);
  /** Other windows show the same field: it is saved from where it was written. */
  const isOwn = useRef(false);
  const [saving, setSaving] = useState(false);
  const draft = saving || !onTheirWay.has(place) ? edit?.text : undefined;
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
      // The answer may have been slow: whoever writes elsewhere by now goes on there.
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
    keepUnsent(place, undefined);
    forgetError();
  };
  /** Another person may have signed in: nothing is sent or told in their name. */
  const isStillHere = () => unsentPlace('inline-edits', draftId) === place;
  const save = async () => {
    if (!edit || saving || !isStillHere()) return;
    if (edit.text === edit.base || edit.text === value) return close();
    setSaving(true);
    onTheirWay.add(place);
    forgetError();
    try {
      await onSave(edit.text);
      onTheirWay.delete(place);
      // What was written since in another window is not saved yet.
      if (readUnsent<InlineEdit>(place)?.text === edit.text) keepUnsent(place, undefined);
      isOwn.current = false;
    } catch (failure) {
      console.error('Failed to save:', failure);
      onTheirWay.delete(place);
      // A screen that was opened meanwhile shows the field now.
      const unsaved = readUnsent<InlineEdit>(place);
      if (unsaved) keepUnsent(place, { ...unsaved });
      if (!isStillHere()) return;
      const reason = getLocalizedErrorMessage(failure, t, 'Failed to save');
      setError(reason);
      refusal.current = { reason, text: edit.text };
      if (!field.current) tellRefusal();
      takeFocusBack.current = false;
    } finally {
      setSaving(false);
    }
  };
  // Only the answer to an earlier save was lost.
  useEffect(() => {
    if (edit && !isOwn.current && edit.text === value) keepUnsent(place, undefined);
  }, [edit, value, place]);
  // Nobody leaves a field that goes away with its page or the window: what stands in it is saved, or told if it was refused.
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

  // It could not be saved before its window closed, or before the user went elsewhere. What others have changed since stays.
  useEffect(() => {
    const saveIfLeft = async () => {
      await restored;
      const { window: writer = '' } = readUnsent<InlineEdit>(place) ?? {};
      if (writer !== WINDOW_ID && (await openWindows()).has(writer)) return;
      const left = readUnsent<InlineEdit>(place);
      if (left && left.base === latestValue.current && !isOwn.current && !onTheirWay.has(place))
        void saveLast.current();
    };
    void saveIfLeft();
  }, [place]);

  const handleKey = (event: KeyboardEvent) => {
    if (event.nativeEvent.isComposing || (event.key !== 'Enter' && event.key !== 'Escape')) return;
    event.preventDefault();
    event.stopPropagation();
    takeFocusBack.current = true;
    if (event.key === 'Enter') void save();
    else close();
  };
  /** The buttons belong to the field: to press one is not to leave it. */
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
    // biome-ignore lint/a11y/noStaticElementInteractions: it only watches whether the focus leaves the field and its buttons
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
