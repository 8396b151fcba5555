// The frame of the dialogs that edit a named set of variables: its name, what it is for, and whatever it holds.
import { type FormEvent, type ReactNode, useId } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { DialogBody, DialogContent, DialogFooter } from '@/components/ui/Dialog.tsx';
import { FormField } from '@/components/ui/FormField.tsx';
import { Input } from '@/components/ui/Input.tsx';
import { Notice } from '@/components/ui/Notice.tsx';
import { Textarea } from '@/components/ui/Textarea.tsx';
import type { Translator } from '@/lib/i18n/translations.tsx';
import type { DialogSave } from '../use-dialog-save.ts';

export interface ProfileDialogTexts {
  title: string;
  about: string;
  name: string;
  namePlaceholder: string;
  description: string;
  descriptionPlaceholder: string;
}

export interface NameAndDescription {
  name: string;
  description: string;
}

export interface ProfileDialogProps {
  texts: ProfileDialogTexts;
  form: NameAndDescription;
  onChange: (form: NameAndDescription) => void;
  isEditing: boolean;
  /** Something in it has to be put right first. */
  isInvalid: boolean;
  state: DialogSave;
  onSave: () => void;
  onClose: () => void;
  children: ReactNode;
  t: Translator;
}

export function ProfileDialog({
  texts,
  form,
  onChange,
  isEditing,
  isInvalid,
  state,
  onSave,
  onClose,
  children,
  t,
}: ProfileDialogProps) {
  const ids = useId();
  const canSave = form.name.trim() !== '' && !isInvalid;
  const submit = (event: FormEvent) => {
    event.preventDefault();
    if (canSave) onSave();
  };
  return (
    <DialogContent title={texts.title} description={texts.about}>
      <form noValidate onSubmit={submit}>
        <DialogBody className="flex flex-col gap-4">
          {state.failure && (
            <Notice>
              {state.failure}
              {state.reason && <p className="text-xs">{state.reason}</p>}
            </Notice>
          )}
          <FormField label={texts.name} htmlFor={`${ids}-name`}>
            <Input
              id={`${ids}-name`}
              autoFocus
              value={form.name}
              placeholder={texts.namePlaceholder}
              onChange={(event) => onChange({ ...form, name: event.target.value })}
            />
          </FormField>
          <FormField label={texts.description} htmlFor={`${ids}-description`}>
            <Textarea
              id={`${ids}-description`}
              rows={2}
              value={form.description}
              placeholder={texts.descriptionPlaceholder}
              onChange={(event) => onChange({ ...form, description: event.target.value })}
            />
          </FormField>
          {children}
        </DialogBody>
        <DialogFooter>
          <Button type="button" variant="outline" onClick={onClose}>
            {t('common.cancel')}
          </Button>
          <Button type="submit" loading={state.saving} disabled={!canSave}>
            {t(state.saving ? 'common.saving' : isEditing ? 'common.save' : 'common.create')}
          </Button>
        </DialogFooter>
      </form>
    </DialogContent>
  );
}
