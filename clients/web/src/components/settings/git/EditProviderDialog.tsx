// Edits a git connection. Fields that are left empty stay unchanged.
import type { RepositoryProvider } from '@corvantile/schema/user_credential';
import { useId } from 'react';
import { Label } from '@/components/ui/Label.tsx';
import { cleanToken } from '@/components/ui/pasted-secrets.ts';
import { Switch } from '@/components/ui/Switch.tsx';
import { useDialogForm } from '@/components/ui/use-dialog-form.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { updateRepositoryProvider } from '@/lib/repositories/provider-client.ts';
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
  const { name, baseUrl, isActive } = provider;
  const form = useDialogForm({
    name: `git-connection ${provider.id}`,
    initial: { name, baseUrl, isActive, token: '' },
    failedText: text('failed'),
    logLabel: 'Failed to update provider:',
    onClose,
  });
  const { values, change } = form;

  const save = () => {
    const { token = '', ...changes } = form.changed();
    const botToken = cleanToken(token);
    if (botToken === undefined) return;
    // An emptied name or address stays as it was.
    const input = {
      ...changes,
      name: changes.name || undefined,
      baseUrl: changes.baseUrl || undefined,
      botToken: botToken || undefined,
    };
    void form.save(async () => onSuccess(await updateRepositoryProvider(provider.id, input)));
  };

  return (
    <ProviderDialog title={text('editTitle')} onClose={onClose} onSave={save} state={form} t={t}>
      <ProviderFields
        form={values}
        change={change}
        isRefused={form.failure !== undefined}
        tokenHint={text('tokenUpdateHint')}
      />
      <div className="flex items-center justify-between">
        <Label htmlFor={activeId}>{text('active')}</Label>
        <Switch
          id={activeId}
          checked={values.isActive}
          onCheckedChange={(next) => change({ isActive: next })}
        />
      </div>
    </ProviderDialog>
  );
}
