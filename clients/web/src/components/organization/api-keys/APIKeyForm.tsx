// What a new key and one that is changed have in common: the form's state, and its fields.
import { type FormEvent, type ReactNode, useId, useState } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { DialogBody, DialogFooter } from '@/components/ui/Dialog.tsx';
import { FormField } from '@/components/ui/FormField.tsx';
import { Input } from '@/components/ui/Input.tsx';
import { Notice } from '@/components/ui/Notice.tsx';
import { useInterruptedForm } from '@/lib/drafts/interrupted-form.ts';
import { getLocalizedErrorMessage } from '@/lib/errors/api-error.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { toggleScope } from './api-key-scopes.ts';
import { ScopeSelector } from './ScopeSelector.tsx';

export interface APIKeyFieldValues {
  /** Without blanks around them. */
  name: string;
  description: string;
  scopes: string[];
}

export interface APIKeyFormProps {
  /** Which key the form is about. */
  about: string;
  initial?: APIKeyFieldValues;
  /** Rejects when the service refuses: everything stays as it was typed. */
  onSubmit: (values: APIKeyFieldValues) => Promise<void>;
  onCancel: () => void;
  /** What failed, in the catalog and for the log. */
  failed: { textKey: string; log: string };
  submitText: string;
  submittingText: string;
  cancelText: string;
  placeholders?: boolean;
  /** Between the description and the permissions. */
  beforeScopes?: ReactNode;
  afterScopes?: ReactNode;
  t: Translator;
}

const NOTHING: APIKeyFieldValues = { name: '', description: '', scopes: [] };

export function APIKeyForm(props: APIKeyFormProps) {
  const { about, initial = NOTHING, onSubmit, onCancel, failed, placeholders = false, t } = props;
  const ids = useId();
  const [{ name, description, scopes }, forget, setValues] = useInterruptedForm(`api-key ${about}`, () => {
    const { name, description, scopes } = initial;
    return { name, description, scopes };
  });
  const change = (fields: Partial<APIKeyFieldValues>) => setValues((values) => ({ ...values, ...fields }));
  const [busy, setBusy] = useState(false);
  const [failure, setFailure] = useState<ReactNode>();
  const text = (key: string) => t(`settings.apiKeys.createDialog.${key}`);
  const isComplete = name.trim() !== '' && scopes.length > 0;

  const submit = async (event: FormEvent) => {
    event.preventDefault();
    if (!isComplete || busy) return;
    setBusy(true);
    setFailure(undefined);
    try {
      await onSubmit({ name: name.trim(), description: description.trim(), scopes });
      forget();
    } catch (error) {
      console.error(failed.log, error);
      const title = t(failed.textKey);
      const reason = getLocalizedErrorMessage(error, t, title);
      setFailure(reason === title ? title : `${title}. ${reason}`);
    }
    setBusy(false);
  };

  return (
    <form noValidate onSubmit={submit}>
      <DialogBody className="flex flex-col gap-4">
        <FormField label={text('nameLabel')} htmlFor={`${ids}-name`}>
          <Input
            id={`${ids}-name`}
            autoFocus
            value={name}
            placeholder={placeholders ? text('namePlaceholder') : undefined}
            onChange={(event) => change({ name: event.target.value })}
          />
        </FormField>
        <FormField label={text('descriptionLabel')} htmlFor={`${ids}-description`}>
          <Input
            id={`${ids}-description`}
            value={description}
            placeholder={placeholders ? text('descriptionPlaceholder') : undefined}
            onChange={(event) => change({ description: event.target.value })}
          />
        </FormField>
        {props.beforeScopes}
        <FormField label={text('scopesLabel')}>
          <ScopeSelector
            selectedScopes={scopes}
            onToggle={(scope) => change({ scopes: toggleScope(scopes, scope) })}
            t={t}
          />
        </FormField>
        {props.afterScopes}
      </DialogBody>
      <DialogFooter className="flex-wrap">
        <Notice className="basis-full">{failure}</Notice>
        <Button type="button" variant="outline" onClick={onCancel}>
          {props.cancelText}
        </Button>
        <Button type="submit" loading={busy} disabled={!isComplete}>
          {busy ? props.submittingText : props.submitText}
        </Button>
      </DialogFooter>
    </form>
  );
}
