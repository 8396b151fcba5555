// Edits an imported repository.
import type { CachedRepository } from '@corvantile/state/repository/repository-records.ts';
import { type FormEvent, useId } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { Checkbox } from '@/components/ui/Checkbox.tsx';
import { Dialog, DialogBody, DialogContent, DialogFooter } from '@/components/ui/Dialog.tsx';
import { FormField } from '@/components/ui/FormField.tsx';
import { Input } from '@/components/ui/Input.tsx';
import { Label } from '@/components/ui/Label.tsx';
import { Notice } from '@/components/ui/Notice.tsx';
import { useDialogForm } from '@/components/ui/use-dialog-form.ts';
import { refusalReason } from '@/lib/errors/refusal-reason.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import type { UpdateRepositoryInput } from '@/lib/repositories/repository-client.ts';
import { TicketPrefixInput } from '../TicketPrefixInput.tsx';

/**
 * Shows a repository's fields in a dialog and hands the edits to the caller. useDialogForm holds
 * the values, starting from the given repository, and its changed() supplies what onSave receives.
 * The text fields are drawn from one table, while the ticket prefix and the active flag have
 * controls of their own. A name is the one thing the dialog itself insists on.
 */
export interface EditRepositoryModalProps {
  repository: CachedRepository;
  onClose: () => void;
  /**
   * Runs inside form.save, so a failure should reject this promise rather than be swallowed by the
   * caller.
   */
  onSave: (change: UpdateRepositoryInput) => Promise<void>;
}

/** In the order of the form: the field, its text in the catalog, and an example. */
const TEXT_FIELDS = [
  ['name', 'name', undefined],
  ['default_branch', 'defaultBranch', undefined],
  ['http_clone_url', 'httpCloneUrl', 'https://github.com/org/repo.git'],
  ['ssh_clone_url', 'sshCloneUrl', 'git@github.com:org/repo.git'],
] as const;

/**
 * The dialog is open for as long as it is mounted, so onClose has to make the caller remove it.
 * Each control passes change an object with just its own field, such as { default_branch: "main"
 * }.
 */
export function EditRepositoryModal({ repository, onClose, onSave }: EditRepositoryModalProps) {
  const t = useTranslations();
  // Prefix for the ids that tie labels to their controls, unique to this mounted dialog. The name
  // field gets the prefix followed by "-name".
  const ids = useId();
  // Shortens the keys of this dialog: text('title') reads "repositories.edit.title". Texts from
  // elsewhere, such as "common.cancel", still go through t.
  const text = (key: string) => t(`repositories.edit.${key}`);
  // Missing clone addresses and a missing prefix become empty strings, because React treats an
  // input whose value is null or undefined as uncontrolled.
  const { values, change, saving, ...form } = useDialogForm({
    name: `repository ${repository.id}`,
    initial: {
      name: repository.name,
      default_branch: repository.default_branch,
      http_clone_url: repository.http_clone_url ?? '',
      ssh_clone_url: repository.ssh_clone_url ?? '',
      ticket_prefix: repository.ticket_prefix ?? '',
      is_active: repository.is_active,
    },
    failedText: text('updateFailed'),
    logLabel: 'Failed to update repository:',
    // When no reason results, the notice at the end of the form shows form.failure in its place.
    reasonOf: (error) => refusalReason(error, t, ''),
    onClose,
  });

  const save = (event: FormEvent) => {
    // Without this, the browser would submit the form itself and load the page anew.
    event.preventDefault();
    // Repeats the condition of the submit button, so the rule holds however the submit event
    // arises. With the name emptied, nothing is sent and the field shows its error.
    if (values.name) void form.save(() => onSave(form.changed()));
  };

  return (
    <Dialog open onOpenChange={onClose}>
      <DialogContent title={text('title')}>
        {/* The service validates the fields. */}
        <form noValidate onSubmit={save}>
          <DialogBody className="flex flex-col gap-4">
            {TEXT_FIELDS.map(([field, label, placeholder]) => (
              <FormField
                key={field}
                label={text(label)}
                htmlFor={`${ids}-${field}`}
                required={field === 'name'}
                error={field === 'name' && !values.name ? text('nameRequired') : undefined}
              >
                <Input
                  id={`${ids}-${field}`}
                  autoFocus={field === 'name'}
                  value={values[field]}
                  placeholder={placeholder}
                  onChange={(event) => change({ [field]: event.target.value })}
                />
              </FormField>
            ))}
            <FormField label={text('ticketPrefixOptional')} htmlFor={`${ids}-prefix`}>
              <TicketPrefixInput
                id={`${ids}-prefix`}
                value={values.ticket_prefix}
                onValueChange={(prefix) => change({ ticket_prefix: prefix })}
              />
            </FormField>
            <div className="flex items-center gap-2">
              <Checkbox
                id={`${ids}-active`}
                checked={values.is_active}
                onCheckedChange={(is_active) => change({ is_active })}
              />
              <Label htmlFor={`${ids}-active`}>{text('active')}</Label>
            </div>
            <Notice>{form.reason || form.failure}</Notice>
          </DialogBody>
          <DialogFooter>
            <Button type="button" variant="outline" onClick={onClose}>
              {t('common.cancel')}
            </Button>
            <Button type="submit" loading={saving} disabled={!values.name}>
              {text(saving ? 'saving' : 'saveChanges')}
            </Button>
          </DialogFooter>
        </form>
      </DialogContent>
    </Dialog>
  );
}
