// Changes a git connection, or switches it off. A field that is left empty keeps what the service has.
import type { RepositoryProvider } from '@corvantile/schema/user_credential';
import { useId, useState } from 'react';
import { Label } from '@/components/ui/Label.tsx';
import { cleanToken } from '@/components/ui/pasted-secrets.ts';
import { Switch } from '@/components/ui/Switch.tsx';
import { useDialogSave } from '@/components/ui/use-dialog-save.ts';
import { useInterruptedForm } from '@/lib/drafts/interrupted-form.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { updateRepositoryProvider } from '@/lib/repositories/provider-client.ts';
import { changedFields } from '@/lib/session/changed-fields.ts';
import { ProviderDialog } from './ProviderDialog.tsx';
import { ProviderFields } from './ProviderFields.tsx';

export interface EditProviderDialogProps {
  provider: RepositoryProvider;
  onClose: () => void;
  onSuccess: (changed: RepositoryProvider) => void;
}

/** Exists while it is open, for one connection. */
export function EditProviderDialog({ provider, onClose, onSuccess }: EditProviderDialogProps) {
  const t = useTranslations();
  const text = (key: string) => t(`settings.gitSettings.providers.dialog.${key}`);
  const activeId = useId();
  const [opened] = useState(() => {
    const { name, baseUrl, isActive } = provider;
    return { name, baseUrl, isActive };
  });
  const [form, forget, setForm] = useInterruptedForm(`git-connection ${provider.id}`, () => ({
    ...opened,
    token: '',
  }));
  const { isActive } = form;
  const change = (fields: Partial<typeof form>) => setForm((current) => ({ ...current, ...fields }));
  const state = useDialogSave({
    failedText: text('failed'),
    logLabel: 'Failed to update provider:',
    onClose,
  });

  const save = () => {
    const botToken = cleanToken(form.token);
    if (botToken === undefined) return;
    void state.save(async () => {
      const name = form.name || opened.name;
      const baseUrl = form.baseUrl || opened.baseUrl;
      const changes = changedFields(opened, { name, baseUrl, isActive });
      onSuccess(await updateRepositoryProvider(provider.id, { ...changes, botToken: botToken || undefined }));
      forget();
    });
  };

  return (
    <ProviderDialog title={text('editTitle')} onClose={onClose} onSave={save} state={state} t={t}>
      <ProviderFields
        form={form}
        onChange={change}
        isRefused={state.failure !== undefined}
        tokenHint={text('tokenUpdateHint')}
      />
      <div className="flex items-center justify-between">
        <Label htmlFor={activeId}>{text('active')}</Label>
        <Switch id={activeId} checked={isActive} onCheckedChange={(next) => change({ isActive: next })} />
      </div>
    </ProviderDialog>
  );
}
