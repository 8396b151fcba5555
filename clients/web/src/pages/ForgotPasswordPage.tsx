// Requests a mail with a link to set a new password. The page never reveals whether the address has an account.

import { type FormEvent, useState } from 'react';
import { AuthFooterLine, AuthPage } from '@/components/auth/AuthPage.tsx';
import { ButtonLink } from '@/components/auth/ButtonLink.tsx';
import { FormError } from '@/components/auth/FormError.tsx';
import { Outcome } from '@/components/auth/Outcome.tsx';
import { TextLink } from '@/components/auth/TextLink.tsx';
import { Button } from '@/components/ui/Button.tsx';
import { FormField } from '@/components/ui/FormField.tsx';
import { Input } from '@/components/ui/Input.tsx';
import { useSave } from '@/components/ui/use-save.ts';
import { authApi } from '@/lib/account/auth-api.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';

/**
 * Sends the typed address to the server and then swaps the form for a confirmation that repeats
 * the address. The submitted flag decides which of the two is drawn; useSave supplies the busy
 * state of the button and the failure text above the field.
 */
export default function ForgotPasswordPage() {
  const t = useTranslations('auth.forgotPasswordPage');
  const [email, setEmail] = useState('');
  const [submitted, setSubmitted] = useState(false);
  const { saving, failure, save } = useSave();

  const handleSubmit = (event: FormEvent) => {
    // Without this the browser would submit the form itself and load the page anew.
    event.preventDefault();
    void save(
      async () => {
        // The flag is set only after the request has succeeded. If it rejects, the next line is
        // skipped and the form stays, with the address still in it.
        await authApi.forgotPassword(email);
        setSubmitted(true);
      },
      (error) => {
        // The cause goes to the log only; the user reads the same general text whatever went
        // wrong.
        console.warn('The reset mail was not sent:', error);
        return t('sendFailed');
      },
    );
  };

  // Nothing here sets the flag back, so a second request needs the page to be mounted again. The
  // return stands after the hooks, whose order must not change between renders.
  if (submitted) {
    return (
      <AuthPage>
        <Outcome kind="success" title={t('checkEmail')} description={t('emailSentDescription', { email })}>
          <ButtonLink variant="outline" href="/login">
            {t('backToSignIn')}
          </ButtonLink>
        </Outcome>
      </AuthPage>
    );
  }
  return (
    <AuthPage title={t('title')} subtitle={t('subtitle')}>
      <form onSubmit={handleSubmit} className="mt-6 flex flex-col gap-4">
        <FormError>{failure}</FormError>
        <FormField label={t('emailLabel')} htmlFor="email">
          <Input
            id="email"
            type="email"
            required
            autoFocus
            autoComplete="username"
            placeholder={t('emailPlaceholder')}
            value={email}
            onChange={(event) => setEmail(event.target.value)}
          />
        </FormField>
        <Button type="submit" className="w-full" loading={saving}>
          {t(saving ? 'sending' : 'sendResetLink')}
        </Button>
      </form>
      <AuthFooterLine>
        {t('rememberPassword')} <TextLink href="/login">{t('signIn')}</TextLink>
      </AuthFooterLine>
    </AuthPage>
  );
}
