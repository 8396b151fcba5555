// Adds a git repository from which the market takes skills. Cancelling keeps the draft, Escape discards it.
import { type FormEvent, useId } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { Dialog, DialogBody, DialogContent, DialogFooter } from '@/components/ui/Dialog.tsx';
import { FormField } from '@/components/ui/FormField.tsx';
import { Input } from '@/components/ui/Input.tsx';
import { NativeSelect } from '@/components/ui/NativeSelect.tsx';
import { Notice } from '@/components/ui/Notice.tsx';
import { SecretInput } from '@/components/ui/SecretInput.tsx';
import { Textarea } from '@/components/ui/Textarea.tsx';
import { useDialogForm } from '@/components/ui/use-dialog-form.ts';
import { refusalReason } from '@/lib/errors/refusal-reason.ts';
import { createSkillRegistry } from '@/lib/extensions/skill-registry-client.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { currentOrgSlug } from '@/lib/session/auth-store.ts';
import {
  AUTH_TYPES,
  EMPTY_REGISTRY,
  type RegistryForm,
  registryToCreate,
  toggleAgent,
} from './new-registry.ts';
import { SUPPORTED_AGENTS } from './registry-looks.ts';

/**
 * Shows a form for one repository and sends it as a new skill registry of the current
 * organisation. `useDialogForm` holds the draft, and `RegistryFields` edits it through partial
 * changes, keeping no state of its own. On submit, `registryToCreate` turns the draft into the
 * request, and `onAdded` runs once the service has accepted it. The parent owns `open`, so each
 * way of closing has to report back through `onOpenChange`.
 */
export interface AddRegistryDialogProps {
  t: Translator;
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /** Fetches the lists again. */
  onAdded: () => void;
}

export function AddRegistryDialog({ t, open, onOpenChange, onAdded }: AddRegistryDialogProps) {
  const text = (key: string) => t(`extensions.skillRegistries.${key}`);
  const form = useDialogForm({
    name: 'skill-registry',
    initial: EMPTY_REGISTRY,
    failedText: t('extensions.failedToAddSource'),
    logLabel: 'Failed to add a skill registry:',
    reasonOf: (error) => refusalReason(error, t, ''),
    doneText: t('extensions.sourceAdded'),
    // This just closes the dialog. Unlike `close`, it doesn't call `form.leave()`, as here it is
    // the form that asks for the closing.
    onClose: () => onOpenChange(false),
  });
  const { values, saving } = form;
  // Trimmed as in `registryToCreate`, so a URL of nothing but spaces counts as missing and isn't
  // sent. The URL is the one field that must be filled in.
  const canAdd = values.repositoryUrl.trim() !== '';

  const close = () => {
    form.leave();
    onOpenChange(false);
  };
  // Resets the draft first and then takes the same way out as Cancel.
  const discard = () => {
    form.reset();
    close();
  };
  const add = (event: FormEvent) => {
    // Without this the browser would submit the form itself and load the page anew.
    event.preventDefault();
    // The form is `noValidate`, so the browser doesn't enforce the required URL. This check holds
    // even if a submit comes by another way than the button, which is disabled in the same case.
    if (!canAdd) return;
    // The order matters: `onAdded` fetches the lists again, so it must wait until the registry
    // exists. If the creation throws, it is skipped. The organisation is read at the moment of
    // saving, not when the dialog was opened.
    void form.save(async () => {
      await createSkillRegistry(currentOrgSlug(), registryToCreate(values));
      onAdded();
    });
  };

  // `onOpenChange` goes to `discard` whatever value it brings, since opening is up to the parent.
  // The notice prefers the reason for a refusal and falls back to the general failure when there
  // is none.
  return (
    <Dialog open={open} onOpenChange={discard}>
      <DialogContent title={text('addSource')}>
        <form noValidate onSubmit={add}>
          <DialogBody className="flex flex-col gap-4">
            <Notice>{form.reason || form.failure}</Notice>
            <RegistryFields t={t} form={values} change={form.change} />
          </DialogBody>
          <DialogFooter>
            <Button type="button" variant="outline" onClick={close}>
              {t('common.cancel')}
            </Button>
            <Button type="submit" loading={saving} disabled={!canAdd}>
              {saving ? t('extensions.adding') : text('addSource')}
            </Button>
          </DialogFooter>
        </form>
      </DialogContent>
    </Dialog>
  );
}

interface RegistryFieldsProps {
  t: Translator;
  form: RegistryForm;
  change: (fields: Partial<RegistryForm>) => void;
}

function RegistryFields({ t, form, change }: RegistryFieldsProps) {
  // A prefix unique to this instance, so that labels find their own inputs even if another form on
  // the page has a field of the same name.
  const ids = useId();
  const text = (key: string) => t(`extensions.skillRegistries.${key}`);
  // `name` serves as the end of the id, as the key to read and as the key to change: typing `dev`
  // into the branch calls `change({ branch: 'dev' })`. Its type admits just these three text
  // fields.
  const field = (name: 'repositoryUrl' | 'branch' | 'sourceType', label: string, placeholder: string) => (
    <FormField label={label} htmlFor={`${ids}-${name}`} required={name === 'repositoryUrl'}>
      <Input
        id={`${ids}-${name}`}
        autoFocus={name === 'repositoryUrl'}
        value={form[name]}
        placeholder={placeholder}
        onChange={(event) => change({ [name]: event.target.value })}
      />
    </FormField>
  );
  // Choosing another way to authenticate empties the credential. `registryToCreate` reads it
  // whatever the type, so a token typed for one type would otherwise be sent along with the next.
  // The two credential fields may share an id because their conditions exclude each other:
  // `ssh_key` gets several lines, the two token types a secret input, and `none` gets neither.
  return (
    <>
      {field('repositoryUrl', t('extensions.repoUrl'), 'https://github.com/org/skills')}
      <div className="grid grid-cols-2 gap-4">
        {field('branch', t('extensions.branch'), 'main')}
        {field('sourceType', text('sourceType'), text('sourceTypePlaceholder'))}
      </div>
      <FormField label={text('compatibleAgents')} hint={text('compatibleAgentsHint')}>
        <div className="flex flex-wrap gap-2">
          {SUPPORTED_AGENTS.map(({ slug, label }) => {
            // A click on a chosen agent takes it out, a click on another appends it:
            // `['claude-code']` becomes `['claude-code', 'aider']`. With none chosen, the request
            // leaves the agents undefined.
            const isChosen = form.agents.includes(slug);
            return (
              <Button
                key={slug}
                type="button"
                size="sm"
                variant={isChosen ? 'default' : 'outline'}
                aria-pressed={isChosen}
                onClick={() => change({ agents: toggleAgent(form.agents, slug) })}
              >
                {label}
              </Button>
            );
          })}
        </div>
      </FormField>
      <FormField
        label={text('authentication')}
        hint={text('authenticationHint')}
        htmlFor={`${ids}-auth`}
        className="border-t pt-4"
      >
        <NativeSelect
          id={`${ids}-auth`}
          value={form.authType}
          onChange={(event) => change({ authType: event.target.value, credential: '' })}
        >
          {AUTH_TYPES.map((type) => (
            <option key={type.value} value={type.value}>
              {text(type.text)}
            </option>
          ))}
        </NativeSelect>
      </FormField>
      {form.authType === 'ssh_key' && (
        <FormField label={text('sshKeyLabel')} htmlFor={`${ids}-credential`}>
          <Textarea
            id={`${ids}-credential`}
            value={form.credential}
            placeholder={text('sshKeyPlaceholder')}
            autoComplete="off"
            spellCheck={false}
            rows={4}
            className="resize-y font-mono"
            onChange={(event) => change({ credential: event.target.value })}
          />
        </FormField>
      )}
      {form.authType !== 'none' && form.authType !== 'ssh_key' && (
        <FormField label={text('patLabel')} htmlFor={`${ids}-credential`}>
          <SecretInput
            id={`${ids}-credential`}
            value={form.credential}
            placeholder={text('patPlaceholder')}
            onChange={(event) => change({ credential: event.target.value })}
          />
        </FormField>
      )}
    </>
  );
}
