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
import { authApi } from '@/lib/account/auth-api.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';

export default function ForgotPasswordPage() {
  const t = useTranslations('auth.forgotPasswordPage');
  const [email, setEmail] = useState('');
  const [loading, setLoading] = useState(false);
  const [submitted, setSubmitted] = useState(false);
  const [error, setError] = useState('');

  const handleSubmit = async (event: FormEvent) => {
    event.preventDefault();
    setLoading(true);
    setError('');
    try {
      await authApi.forgotPassword(email);
      setSubmitted(true);
    } catch (failure) {
      console.warn('The reset mail was not sent:', failure);
      setError(t('sendFailed'));
    } finally {
      setLoading(false);
    }
  };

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
        <FormError>{error}</FormError>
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
        <Button type="submit" className="w-full" loading={loading}>
          {t(loading ? 'sending' : 'sendResetLink')}
        </Button>
      </form>
      <AuthFooterLine>
        {t('rememberPassword')} <TextLink href="/login">{t('signIn')}</TextLink>
      </AuthFooterLine>
    </AuthPage>
  );
}
