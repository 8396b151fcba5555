// The form of a dialog that installs something in a repository.
import { type DialogForm, useDialogForm } from '@/components/ui/use-dialog-form.ts';
import { refusalReason } from '@/lib/errors/refusal-reason.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { currentOrgSlug } from '@/lib/session/auth-store.ts';

export interface InstallFormOptions<Values extends object> {
  name: string;
  initial: Values;
  /** Called after a successful installation, also when the dialog was closed before. */
  onInstalled: () => void;
  onClose: () => void;
}

export interface InstallForm<Values extends object> extends DialogForm<Values> {
  install: Install;
}

export type Install = (work: (orgSlug: string) => Promise<unknown>) => void;

export function useInstallForm<Values extends object>({
  onInstalled,
  ...options
}: InstallFormOptions<Values>): InstallForm<Values> {
  const t = useTranslations();
  const form = useDialogForm({
    ...options,
    failedText: t('extensions.failedToInstall'),
    logLabel: 'Failed to install:',
    reasonOf: (error) => refusalReason(error, t, ''),
    doneText: t('extensions.installed'),
  });
  return {
    ...form,
    install: (work) =>
      void form.save(async () => {
        await work(currentOrgSlug());
        onInstalled();
      }),
  };
}
