// Makes a key for an outside service.
import { useId } from 'react';
import { Dialog, DialogContent } from '@/components/ui/Dialog.tsx';
import { FormField } from '@/components/ui/FormField.tsx';
import { NativeSelect } from '@/components/ui/NativeSelect.tsx';
import { useDialogForm } from '@/components/ui/use-dialog-form.ts';
import { refusalReason } from '@/lib/errors/refusal-reason.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import type { NewApiKey } from '@/lib/organization/api-key-client.ts';
import { type APIKeyFieldValues, APIKeyForm } from './APIKeyForm.tsx';
import { EXPIRATION_OPTIONS } from './api-key-scopes.ts';

/**
 * Collects the name, description, scopes and lifetime of a new key and passes them to `onCreate`
 * in the form the service call expects. `useDialogForm` holds the values and the saving state,
 * `APIKeyForm` draws the shared fields, and the expiration select is slotted in before the scopes.
 * On submit the values are tidied, then sent along with the draft id that the form supplies. The
 * secret never comes back here, as `onCreate` resolves without a value.
 */
export interface CreateAPIKeyDialogProps {
  /** Rejects when the service refuses. */
  onCreate: (input: NewApiKey, draftId: string) => Promise<void>;
  onClose: () => void;
  t: Translator;
}

/**
 * Extends the shared field values, so `APIKeyForm` can work on this form without knowing of the
 * lifetime.
 */
interface NewKeyForm extends APIKeyFieldValues {
  /** In seconds; 0 for a key that never expires. */
  lifetime: number;
}

/**
 * The lifetime starts at 0, which matches the first of the expiration options, so a key doesn't
 * expire unless a period is chosen.
 */
const EMPTY: NewKeyForm = { name: '', description: '', scopes: [], lifetime: 0 };

/** Exists while it is open. */
export function CreateAPIKeyDialog({ onCreate, onClose, t }: CreateAPIKeyDialogProps) {
  const ids = useId();
  const text = (key: string) => t(`settings.apiKeys.createDialog.${key}`);
  const form = useDialogForm({
    name: 'api-key new',
    initial: EMPTY,
    failedText: t('settings.apiKeys.createFailed'),
    logLabel: 'Failed to create API key:',
    reasonOf: (error) => refusalReason(error, t, ''),
    onClose,
  });
  const { name, description, scopes, lifetime } = form.values;
  // An empty or blank description becomes undefined, and so does a lifetime of 0, which leaves the
  // key without an expiry. With 30 days chosen, the select gives the string "2592000",
  // `form.change` stores the number 2592000, and `expiresIn` is sent as 2592000n.
  const create = () => {
    const input = {
      name: name.trim(),
      description: description.trim() || undefined,
      scopes,
      expiresIn: lifetime ? BigInt(lifetime) : undefined,
    };
    // The promise isn't awaited here: a rejection of `onCreate` has to reach `form.save`, which
    // handles it with the texts given above.
    void form.save((draftId) => onCreate(input, draftId));
  };
  return (
    <Dialog open onOpenChange={onClose}>
      <DialogContent title={text('title')} description={t('settings.apiKeys.description')}>
        <APIKeyForm
          form={form}
          placeholders
          onSubmit={create}
          onCancel={onClose}
          submitText={text('create')}
          submittingText={text('creating')}
          cancelText={text('cancel')}
          beforeScopes={
            <FormField label={text('expirationLabel')} htmlFor={`${ids}-expiration`}>
              <NativeSelect
                id={`${ids}-expiration`}
                value={lifetime}
                onChange={(event) => form.change({ lifetime: Number(event.target.value) })}
              >
                {EXPIRATION_OPTIONS.map(({ seconds, labelKey }) => (
                  <option key={seconds} value={seconds}>
                    {t(labelKey)}
                  </option>
                ))}
              </NativeSelect>
            </FormField>
          }
          t={t}
        />
      </DialogContent>
    </Dialog>
  );
}
