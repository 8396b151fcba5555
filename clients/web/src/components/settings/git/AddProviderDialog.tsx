// Adds a connection to a git hosting service: first its kind, then its address and a token.
import type { RepositoryProvider } from '@corvantile/schema/user_credential';
import { ChevronLeft } from 'lucide-react';
import { GitProviderIcon } from '@/components/repositories/GitProviderIcon.tsx';
import { Button } from '@/components/ui/Button.tsx';
import { focusFirstEmpty } from '@/components/ui/focus-first-empty.ts';
import { cleanToken } from '@/components/ui/pasted-secrets.ts';
import { useDialogForm } from '@/components/ui/use-dialog-form.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { createRepositoryProvider } from '@/lib/repositories/provider-client.ts';
import { ProviderDialog } from './ProviderDialog.tsx';
import { ProviderFields, type ProviderForm } from './ProviderFields.tsx';
import { PROVIDERS, type ProviderPreset, TOKEN_EXAMPLE } from './provider-presets.ts';

export interface AddProviderDialogProps {
  onClose: () => void;
  onSuccess: (created: RepositoryProvider) => void;
}

const PLACEHOLDERS: ProviderForm = {
  name: 'My GitHub',
  baseUrl: PROVIDERS[0].defaultUrl,
  token: TOKEN_EXAMPLE,
};

interface NewProviderForm extends ProviderForm {
  /** Chosen first. */
  preset?: ProviderPreset;
}

const EMPTY: NewProviderForm = { name: '', baseUrl: '', token: '' };

/** Exists while it is open. */
export function AddProviderDialog({ onClose, onSuccess }: AddProviderDialogProps) {
  const t = useTranslations();
  const text = (key: string) => t(`settings.gitSettings.providers.dialog.${key}`);
  const form = useDialogForm({
    name: 'git-connection',
    initial: EMPTY,
    failedText: text('failed'),
    logLabel: 'Failed to create provider:',
    onClose,
  });

  const { values, change } = form;
  const { preset } = values;

  const choose = (next: ProviderPreset) =>
    change({ preset: next, name: next.name, baseUrl: next.defaultUrl });
  const back = () => {
    change({ preset: undefined });
    form.setFailure(undefined);
  };
  const save = (typed: HTMLFormElement) => {
    const { name, baseUrl } = values;
    const botToken = cleanToken(values.token);
    if (!preset || botToken === undefined) return;
    if (!name || !baseUrl || !botToken) {
      form.setFailure(text('fillAll'));
      focusFirstEmpty(typed);
      return;
    }
    void form.save(async () =>
      onSuccess(await createRepositoryProvider({ providerType: preset.type, name, baseUrl, botToken })),
    );
  };

  return (
    <ProviderDialog title={text('title')} onClose={onClose} onSave={preset && save} state={form} t={t}>
      {preset ? (
        <>
          <Button type="button" variant="ghost" size="sm" className="-ml-2 self-start px-2" onClick={back}>
            <ChevronLeft />
            {t('common.back')}
          </Button>
          <ProviderFields
            key={preset.type}
            form={values}
            change={change}
            isRefused={form.failure === text('failed')}
            baseUrlHint={text('baseUrlHint')}
            tokenHint={text('tokenHint')}
            placeholders={PLACEHOLDERS}
          />
        </>
      ) : (
        <>
          <p className="text-muted-foreground">{text('selectType')}</p>
          {PROVIDERS.map((provider, index) => (
            <Button
              key={provider.type}
              type="button"
              variant="outline"
              autoFocus={index === 0}
              className="h-11 justify-start"
              onClick={() => choose(provider)}
            >
              <GitProviderIcon provider={provider.type} className="size-5" />
              {provider.name}
            </Button>
          ))}
        </>
      )}
    </ProviderDialog>
  );
}
