// Changes what a key is called and may do. How long it is good stays as it was made.
import { useId, useState } from 'react';
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogHeader,
  DialogTitle,
} from '@/components/ui/Dialog.tsx';
import { Label } from '@/components/ui/Label.tsx';
import { Switch } from '@/components/ui/Switch.tsx';
import type { Translator } from '@/lib/i18n/translations.tsx';
import type { ApiKey, ApiKeyEdit } from '@/lib/organization/api-key-client.ts';
import { changedFields } from '@/lib/session/changed-fields.ts';
import { APIKeyForm } from './APIKeyForm.tsx';

export interface EditAPIKeyDialogProps {
  apiKey: ApiKey;
  onSave: (apiKey: ApiKey, change: Partial<ApiKeyEdit>) => Promise<void>;
  onClose: () => void;
  t: Translator;
}

export function EditAPIKeyDialog({ apiKey, onSave, onClose, t }: EditAPIKeyDialogProps) {
  const ids = useId();
  const [opened] = useState(() => {
    const { name, description, scopes, isEnabled } = apiKey;
    return { name, description, scopes, isEnabled };
  });
  const [isEnabled, setEnabled] = useState(opened.isEnabled);
  const text = (key: string) => t(`settings.apiKeys.editDialog.${key}`);
  return (
    <Dialog open onOpenChange={onClose}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>{text('title')}</DialogTitle>
          <DialogDescription className="font-mono">{apiKey.keyPrefix}...</DialogDescription>
        </DialogHeader>
        <APIKeyForm
          about={String(apiKey.id)}
          initial={opened}
          onSubmit={(input) => onSave(apiKey, changedFields(opened, { ...input, isEnabled }))}
          onCancel={onClose}
          failed={{ textKey: 'settings.apiKeys.updateFailed', log: 'Failed to update API key:' }}
          submitText={text('save')}
          submittingText={text('saving')}
          cancelText={text('cancel')}
          afterScopes={
            <div className="flex items-center justify-between">
              <Label htmlFor={`${ids}-enabled`}>{t('settings.apiKeys.enabled')}</Label>
              <Switch id={`${ids}-enabled`} checked={isEnabled} onCheckedChange={setEnabled} />
            </div>
          }
          t={t}
        />
      </DialogContent>
    </Dialog>
  );
}
