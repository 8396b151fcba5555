// The fields that a new key and an existing one have in common.
import { type FormEvent, type ReactNode, useId } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { DialogBody, DialogFooter } from '@/components/ui/Dialog.tsx';
import { FormField } from '@/components/ui/FormField.tsx';
import { Input } from '@/components/ui/Input.tsx';
import { Notice } from '@/components/ui/Notice.tsx';
import type { DialogForm } from '@/components/ui/use-dialog-form.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { toggleScope } from './api-key-scopes.ts';
import { ScopeSelector } from './ScopeSelector.tsx';

/**
 * Fields added through the two slots of the form are not part of these values; whoever fills the
 * slots keeps their state.
 */
export interface APIKeyFieldValues {
  name: string;
  description: string;
  scopes: string[];
}

export interface APIKeyFormProps {
  /**
   * The values, the saving state and the failure live with the caller. The form only shows them
   * and sends its edits through `change`, one field at a time.
   */
  form: DialogForm<APIKeyFieldValues>;
  /**
   * Called without arguments and only for complete values; the caller reads them from `form`.
   */
  onSubmit: () => void;
  onCancel: () => void;
  submitText: string;
  submittingText: string;
  cancelText: string;
  placeholders?: boolean;
  /** Between the description and the permissions. */
  beforeScopes?: ReactNode;
  /**
   * Below the permissions, but still within the same form element and above the buttons.
   */
  afterScopes?: ReactNode;
  t: Translator;
}

export function APIKeyForm(props: APIKeyFormProps) {
  const { onSubmit, onCancel, placeholders = false, t } = props;
  const { values, change, saving, failure, reason } = props.form;
  const { name, description, scopes } = values;
  const ids = useId();
  // The field labels come from the texts of the create dialog wherever the form is used; only the
  // button texts are passed in.
  const text = (key: string) => t(`settings.apiKeys.createDialog.${key}`);
  // A name of nothing but spaces is incomplete, even with a scope chosen. Trimming serves this
  // check only: the value itself keeps its spaces. The description may stay empty.
  const isComplete = name.trim() !== '' && scopes.length > 0;

  const submit = (event: FormEvent) => {
    event.preventDefault();
    // `noValidate` turns off the checks of the browser, so this condition and the disabled button
    // are what hold back an incomplete key.
    if (isComplete) onSubmit();
  };

  // `toggleScope` works out the next scopes from those just drawn, and `change` receives the whole
  // new list. A failure is shown above the buttons, where its notice takes the full width,
  // followed by the reason if there is one.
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
        <Notice className="basis-full">{reason ? `${failure}. ${reason}` : failure}</Notice>
        <Button type="button" variant="outline" onClick={onCancel}>
          {props.cancelText}
        </Button>
        <Button type="submit" loading={saving} disabled={!isComplete}>
          {saving ? props.submittingText : props.submitText}
        </Button>
      </DialogFooter>
    </form>
  );
}
