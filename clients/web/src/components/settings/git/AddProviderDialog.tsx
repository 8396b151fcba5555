// Connects to a git hosting service: first which one, then where it is and with what token.
import type { RepositoryProvider } from '@corvantile/schema/user_credential';
import { ChevronLeft } from 'lucide-react';
import { GitProviderIcon } from '@/components/repositories/GitProviderIcon.tsx';
import { Button } from '@/components/ui/Button.tsx';
import { focusFirstEmpty } from '@/components/ui/focus-first-empty.ts';
import { cleanToken } from '@/components/ui/pasted-secrets.ts';
import { useDialogSave } from '@/components/ui/use-dialog-save.ts';
import { useInterruptedForm } from '@/lib/drafts/interrupted-form.ts';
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
  const [form, forget, setForm] = useInterruptedForm('git-connection', () => EMPTY);
  const { preset } = form;
  const state = useDialogSave({
    failedText: text('failed'),
    logLabel: 'Failed to create provider:',
    onClose,
  });

  const choose = (next: ProviderPreset) =>
    setForm(({ token }) => ({ preset: next, name: next.name, baseUrl: next.defaultUrl, token }));
  const back = () => {
    setForm({ ...form, preset: undefined });
    state.setFailure(undefined);
  };
  const save = (typed: HTMLFormElement) => {
    const { name, baseUrl } = form;
    const botToken = cleanToken(form.token);
    if (!preset || botToken === undefined) return;
    if (!name || !baseUrl || !botToken) {
      state.setFailure(text('fillAll'));
      focusFirstEmpty(typed);
      return;
    }
    void state.save(async () => {
      onSuccess(await createRepositoryProvider({ providerType: preset.type, name, baseUrl, botToken }));
      forget();
    });
  };

  return (
    <ProviderDialog title={text('title')} onClose={onClose} onSave={preset && save} state={state} t={t}>
      {preset ? (
        <>
          <Button type="button" variant="ghost" size="sm" className="-ml-2 self-start px-2" onClick={back}>
            <ChevronLeft />
            {t('common.back')}
          </Button>
          <ProviderFields
            key={preset.type}
            form={form}
            onChange={(fields) => setForm({ ...form, ...fields })}
            isRefused={state.failure === text('failed')}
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
