// Changes what a key is called and may do. Its expiration stays as it was made.
import { useId } from 'react';
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogHeader,
  DialogTitle,
} from '@/components/ui/Dialog.tsx';
import { Label } from '@/components/ui/Label.tsx';
import { Switch } from '@/components/ui/Switch.tsx';
import { useDialogForm } from '@/components/ui/use-dialog-form.ts';
import { refusalReason } from '@/lib/errors/refusal-reason.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import type { ApiKey, ApiKeyEdit } from '@/lib/organization/api-key-client.ts';
import { APIKeyForm } from './APIKeyForm.tsx';

/**
 * Edits the name, description, scopes and enabled switch of one existing key. The form starts from
 * the key as it was opened, and on saving only the changed fields go to `onSave`, together with
 * that opened key. The receiver needs both to tell what was altered here from what has changed
 * elsewhere in the meantime. The form fields are shared with the create dialog; the switch is
 * added after the scopes.
 */
export interface EditAPIKeyDialogProps {
  apiKey: ApiKey;
  /** Rejects when the service refuses. */
  onSave: (apiKey: ApiKey, change: Partial<ApiKeyEdit>) => Promise<void>;
  onClose: () => void;
  t: Translator;
}

export function EditAPIKeyDialog({ apiKey, onSave, onClose, t }: EditAPIKeyDialogProps) {
  const ids = useId();
  const text = (key: string) => t(`settings.apiKeys.editDialog.${key}`);
  const { name, description, scopes, isEnabled } = apiKey;
  // The id in the name keeps the form of one key apart from that of another. `initial` is the
  // state against which the form finds its changes, so it must list each field that can be edited
  // here.
  const form = useDialogForm({
    name: `api-key ${apiKey.id}`,
    initial: { name, description, scopes, isEnabled },
    failedText: t('settings.apiKeys.updateFailed'),
    logLabel: 'Failed to update API key:',
    reasonOf: (error) => refusalReason(error, t, ''),
    onClose,
  });
  // Trims only what was changed. Trimming an untouched name would turn it into a change and
  // overwrite a newer one at the service.
  const save = () => {
    const change = form.changed();
    if (change.name !== undefined) change.name = change.name.trim();
    // Compared with undefined, not tested for truth: a description that was cleared is '' and must
    // still be sent, or the old text would stay.
    if (change.description !== undefined) change.description = change.description.trim();
    // The draft id that `form.save` offers isn't used, as the key's own id already says what is to
    // be updated.
    void form.save(() => onSave(apiKey, change));
  };
  return (
    <Dialog open onOpenChange={onClose}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>{text('title')}</DialogTitle>
          <DialogDescription className="font-mono">{apiKey.keyPrefix}...</DialogDescription>
        </DialogHeader>
        <APIKeyForm
          form={form}
          onSubmit={save}
          onCancel={onClose}
          submitText={text('save')}
          submittingText={text('saving')}
          cancelText={text('cancel')}
          afterScopes={
            <div className="flex items-center justify-between">
              <Label htmlFor={`${ids}-enabled`}>{t('settings.apiKeys.enabled')}</Label>
              <Switch
                id={`${ids}-enabled`}
                checked={form.values.isEnabled}
                onCheckedChange={(checked) => form.change({ isEnabled: checked })}
              />
            </div>
          }
          t={t}
        />
      </DialogContent>
    </Dialog>
  );
}
