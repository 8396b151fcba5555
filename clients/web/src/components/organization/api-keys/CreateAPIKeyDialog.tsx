// Makes a key for an outside service.
import { useId, useState } from 'react';
import { Dialog, DialogContent } from '@/components/ui/Dialog.tsx';
import { FormField } from '@/components/ui/FormField.tsx';
import { NativeSelect } from '@/components/ui/NativeSelect.tsx';
import type { Translator } from '@/lib/i18n/translations.tsx';
import type { NewApiKey } from '@/lib/organization/api-key-client.ts';
import { APIKeyForm } from './APIKeyForm.tsx';
import { EXPIRATION_OPTIONS } from './api-key-scopes.ts';

export interface CreateAPIKeyDialogProps {
  onCreate: (input: NewApiKey) => Promise<void>;
  onClose: () => void;
  t: Translator;
}

/** Exists while it is open: every opening starts afresh. */
export function CreateAPIKeyDialog({ onCreate, onClose, t }: CreateAPIKeyDialogProps) {
  const ids = useId();
  const [lifetime, setLifetime] = useState(0);
  const text = (key: string) => t(`settings.apiKeys.createDialog.${key}`);
  return (
    <Dialog open onOpenChange={onClose}>
      <DialogContent title={text('title')} description={t('settings.apiKeys.description')}>
        <APIKeyForm
          about="new"
          placeholders
          onSubmit={({ description, ...input }) =>
            onCreate({
              ...input,
              ...(description ? { description } : undefined),
              ...(lifetime ? { expiresIn: BigInt(lifetime) } : undefined),
            })
          }
          onCancel={onClose}
          failed={{ textKey: 'settings.apiKeys.createFailed', log: 'Failed to create API key:' }}
          submitText={text('create')}
          submittingText={text('creating')}
          cancelText={text('cancel')}
          beforeScopes={
            <FormField label={text('expirationLabel')} htmlFor={`${ids}-expiration`}>
              <NativeSelect
                id={`${ids}-expiration`}
                value={lifetime}
                onChange={(event) => setLifetime(Number(event.target.value))}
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
