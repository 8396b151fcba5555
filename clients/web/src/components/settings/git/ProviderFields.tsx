// Name, address and token of a git connection.
import { useId } from 'react';
import { FormField } from '@/components/ui/FormField.tsx';
import { Input } from '@/components/ui/Input.tsx';
import { cleanToken } from '@/components/ui/pasted-secrets.ts';
import { SecretInput } from '@/components/ui/SecretInput.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';

export interface ProviderForm {
  name: string;
  baseUrl: string;
  token: string;
}

export interface ProviderFieldsProps {
  form: ProviderForm;
  change: (fields: Partial<ProviderForm>) => void;
  /** The service has refused the form: an invalid address is marked then. */
  isRefused: boolean;
  baseUrlHint?: string;
  tokenHint: string;
  placeholders?: ProviderForm;
}

function isWebAddress(text: string): boolean {
  return /^https?:$/.test(URL.parse(text.trim())?.protocol ?? '');
}

export function ProviderFields({
  form,
  change,
  isRefused,
  baseUrlHint,
  tokenHint,
  placeholders,
}: ProviderFieldsProps) {
  const t = useTranslations('settings.gitSettings');
  const ids = useId();
  const isAddressWrong = isRefused && form.baseUrl !== '' && !isWebAddress(form.baseUrl);
  return (
    <>
      <FormField label={t('providers.dialog.name')} htmlFor={`${ids}-name`}>
        <Input
          id={`${ids}-name`}
          autoFocus
          value={form.name}
          placeholder={placeholders?.name}
          onChange={(event) => change({ name: event.target.value })}
        />
      </FormField>
      <FormField
        label={t('providers.dialog.baseUrl')}
        htmlFor={`${ids}-url`}
        hint={baseUrlHint}
        error={isAddressWrong ? t('providers.dialog.baseUrlHint') : undefined}
      >
        <Input
          id={`${ids}-url`}
          spellCheck={false}
          value={form.baseUrl}
          placeholder={placeholders?.baseUrl}
          onChange={(event) => change({ baseUrl: event.target.value })}
        />
      </FormField>
      <FormField
        label={t('providers.dialog.token')}
        htmlFor={`${ids}-token`}
        hint={tokenHint}
        error={cleanToken(form.token) === undefined ? t('brokenToken') : undefined}
      >
        <SecretInput
          id={`${ids}-token`}
          value={form.token}
          placeholder={placeholders?.token}
          onChange={(event) => change({ token: event.target.value })}
        />
      </FormField>
    </>
  );
}
