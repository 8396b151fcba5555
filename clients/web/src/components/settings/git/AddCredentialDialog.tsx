// Stores a personal access token or an SSH key for git. Cancelling keeps the draft until the user leaves the settings tab.
import { type FormEvent, useId } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { Dialog, DialogBody, DialogContent, DialogFooter } from '@/components/ui/Dialog.tsx';
import { FormField } from '@/components/ui/FormField.tsx';
import { focusFirstEmpty } from '@/components/ui/focus-first-empty.ts';
import { Input } from '@/components/ui/Input.tsx';
import { Notice } from '@/components/ui/Notice.tsx';
import { SecretInput } from '@/components/ui/SecretInput.tsx';
import { SegmentedControl } from '@/components/ui/SegmentedControl.tsx';
import { Textarea } from '@/components/ui/Textarea.tsx';
import { useDialogForm } from '@/components/ui/use-dialog-form.ts';
import { createGitCredential, type GitCredentialRecord } from '@/lib/account/git-credential-client.ts';
import { type Translator, useTranslations } from '@/lib/i18n/translations.tsx';
import { getCredentialTypeLabel } from './credential-types.ts';
import {
  type CredentialForm,
  credentialToCreate,
  EMPTY_CREDENTIAL,
  isSecretBroken,
  missingField,
} from './new-credential.ts';
import { TOKEN_EXAMPLE } from './provider-presets.ts';

export interface AddCredentialDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  onSuccess: (created: GitCredentialRecord) => void;
}

const TYPES = (['pat', 'ssh_key'] as const).map((value) => ({ value, label: getCredentialTypeLabel(value) }));

export function AddCredentialDialog({ open, onOpenChange, onSuccess }: AddCredentialDialogProps) {
  const t = useTranslations();
  const text = (key: string) => t(`settings.gitSettings.credentials.dialog.${key}`);
  const form = useDialogForm({
    name: 'git-credential',
    initial: EMPTY_CREDENTIAL,
    isOpen: open,
    failedText: text('failed'),
    logLabel: 'Failed to create credential:',
    onClose: () => onOpenChange(false),
  });
  const close = () => {
    form.leave();
    onOpenChange(false);
  };
  const save = (event: FormEvent<HTMLFormElement>) => {
    event.preventDefault();
    const missing = missingField(form.values);
    if (missing) {
      form.setFailure(text(missing));
      focusFirstEmpty(event.currentTarget);
      return;
    }
    if (isSecretBroken(form.values)) return;
    void form.save(async () => onSuccess(await createGitCredential(credentialToCreate(form.values))));
  };
  return (
    <Dialog open={open} onOpenChange={close}>
      <DialogContent title={text('title')}>
        <form noValidate onSubmit={save}>
          <DialogBody className="flex flex-col gap-4">
            <Notice>{form.failure}</Notice>
            <CredentialFields form={form.values} change={form.change} t={t} />
          </DialogBody>
          <DialogFooter>
            <Button type="button" variant="outline" onClick={close}>
              {t('common.cancel')}
            </Button>
            <Button type="submit" loading={form.saving}>
              {t(form.saving ? 'common.loading' : 'common.save')}
            </Button>
          </DialogFooter>
        </form>
      </DialogContent>
    </Dialog>
  );
}

interface CredentialFieldsProps {
  form: CredentialForm;
  change: (fields: Partial<CredentialForm>) => void;
  t: Translator;
}

function CredentialFields({ form, change, t }: CredentialFieldsProps) {
  const text = (key: string) => t(`settings.gitSettings.credentials.dialog.${key}`);
  const ids = useId();
  const isBroken = isSecretBroken(form);
  return (
    <>
      <FormField label={text('type')}>
        <SegmentedControl
          label={text('type')}
          value={form.type}
          onValueChange={(type) => change({ type })}
          options={TYPES}
          className="self-start"
        />
      </FormField>
      <FormField label={text('name')} htmlFor={`${ids}-name`}>
        <Input
          id={`${ids}-name`}
          autoFocus
          value={form.name}
          placeholder={text('namePlaceholder')}
          onChange={(event) => change({ name: event.target.value })}
        />
      </FormField>
      {form.type === 'pat' ? (
        <FormField
          label={getCredentialTypeLabel('pat')}
          htmlFor={`${ids}-token`}
          hint={text('patHint')}
          error={isBroken ? t('settings.gitSettings.brokenToken') : undefined}
        >
          <SecretInput
            id={`${ids}-token`}
            value={form.token}
            placeholder={TOKEN_EXAMPLE}
            onChange={(event) => change({ token: event.target.value })}
          />
        </FormField>
      ) : (
        <FormField
          label={text('privateKey')}
          htmlFor={`${ids}-key`}
          error={isBroken ? t('settings.gitSettings.brokenKey') : undefined}
        >
          <Textarea
            id={`${ids}-key`}
            value={form.privateKey}
            placeholder="-----BEGIN OPENSSH PRIVATE KEY-----"
            autoComplete="off"
            spellCheck={false}
            className="min-h-30 font-mono"
            onChange={(event) => change({ privateKey: event.target.value })}
          />
        </FormField>
      )}
      <FormField label={text('hostPattern')} htmlFor={`${ids}-hosts`} hint={text('hostPatternHint')}>
        <Input
          id={`${ids}-hosts`}
          spellCheck={false}
          value={form.hostPattern}
          placeholder="github.com, gitlab.company.com"
          onChange={(event) => change({ hostPattern: event.target.value })}
        />
      </FormField>
    </>
  );
}
