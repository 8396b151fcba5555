// Creates an account and signs it in at once.

import { type ChangeEvent, type FormEvent, useState } from 'react';
import { AuthDivider } from '@/components/auth/AuthDivider.tsx';
import { AuthFooterLine, AuthPage } from '@/components/auth/AuthPage.tsx';
import { FormError } from '@/components/auth/FormError.tsx';
import { PASSWORD_MIN_LENGTH, passwordProblem } from '@/components/auth/new-password.ts';
import { OAuthButtons } from '@/components/auth/OAuthButtons.tsx';
import { refusalText } from '@/components/auth/service-refusal.ts';
import { TextLink } from '@/components/auth/TextLink.tsx';
import { Button } from '@/components/ui/Button.tsx';
import { FormField } from '@/components/ui/FormField.tsx';
import { Input } from '@/components/ui/Input.tsx';
import { useSave } from '@/components/ui/use-save.ts';
import { authApi } from '@/lib/account/auth-api.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useRouter, useSearchParams } from '@/lib/navigation/navigation.ts';
import { loginUrlWithRedirect, safeRedirectPath } from '@/lib/navigation/redirects.ts';
import { useAuthStore } from '@/lib/session/auth-store.ts';
import { serviceAddress } from '@/lib/session/server-url.ts';

/**
 * Collects the data of a new account, registers it and stores the returned session, so that the
 * user needn't sign in separately. All inputs share one state object, and `useSave` supplies the
 * busy state and the failure text for the form. A submission passes the local password check
 * first, then the registration, then the storing of the session, and only then the navigation. The
 * `redirect` parameter decides where the user goes afterwards, and it is also handed on to the
 * sign-in link.
 */
export default function RegisterPage() {
  const t = useTranslations('auth.registerPage');
  const router = useRouter();
  // This is the raw value from the address, or null without the parameter. It must pass through
  // `safeRedirectPath` before any navigation, as in the submit handler.
  const redirect = useSearchParams().get('redirect');
  // The keys serve as the `id` and `name` of the inputs, and `field` accepts no others. A label's
  // `htmlFor` has to repeat the key of its input.
  const [form, setForm] = useState({ name: '', email: '', username: '', password: '', confirmPassword: '' });
  const { saving, failure, setFailure, save } = useSave();

  /** The props that all fields share. */
  const field = (name: keyof typeof form) => ({
    id: name,
    name,
    value: form[name],
    // Builds on the state before the change instead of the rendered `form`, so two changes within
    // one render don't overwrite each other.
    onChange: (event: ChangeEvent<HTMLInputElement>) =>
      setForm((before) => ({ ...before, [name]: event.target.value })),
  });

  // Checks the passwords locally and sends the registration only if they pass. A password problem
  // and a failed request both end up in `failure`, so the form has a single place for errors.
  const handleSubmit = (event: FormEvent) => {
    event.preventDefault();
    const problem = passwordProblem(form.password, form.confirmPassword);
    // Any problem other than `short` is reported as a mismatch, so a new kind of problem needs its
    // own branch here.
    if (problem) return setFailure(t(problem === 'short' ? 'passwordTooShort' : 'passwordsNotMatch'));
    void save(
      async (turn) => {
        // `confirmPassword` stays behind, since it matters only for the local check.
        const { email, username, password, name } = form;
        const session = await authApi.register({ email, username, password, name });
        // The session has to be stored before the navigation below, because the next page may
        // depend on the signed-in user.
        await useAuthStore.getState().setAuth(session.token, session.user, session.refresh_token);
        // An outdated turn no longer navigates, though its session has already been stored. For
        // the newest one, a usable redirect path wins over the verification page. The email is
        // encoded for the query there: a plus sign becomes `%2B`, as a bare one would be read back
        // as a space.
        if (!turn.newest()) return;
        // A user who was invited accepts the invitation first; verifying the address can wait.
        router.push(safeRedirectPath(redirect) ?? `/verify-email?email=${encodeURIComponent(email)}`);
      },
      (error) => refusalText(error) ?? t('registrationFailed'),
    );
  };

  return (
    <AuthPage width="form" title={t('title')} subtitle={t('subtitle')}>
      <form onSubmit={handleSubmit} className="mt-6 grid grid-cols-2 gap-x-3 gap-y-4">
        <FormError className="col-span-2">{failure}</FormError>
        <FormField label={t('fullName')} htmlFor="name">
          <Input {...field('name')} autoFocus autoComplete="name" placeholder={t('fullNamePlaceholder')} />
        </FormField>
        <FormField label={t('emailLabel')} htmlFor="email" required>
          <Input
            {...field('email')}
            type="email"
            required
            autoComplete="email"
            placeholder={t('emailPlaceholder')}
          />
        </FormField>
        <FormField
          label={t('usernameLabel')}
          htmlFor="username"
          required
          hint={t('usernameHint')}
          className="col-span-2"
        >
          <Input
            {...field('username')}
            required
            minLength={3}
            maxLength={50}
            autoComplete="username"
            spellCheck={false}
            placeholder={t('usernamePlaceholder')}
          />
        </FormField>
        <FormField label={t('passwordLabel')} htmlFor="password" required hint={t('passwordHint')}>
          <Input
            {...field('password')}
            type="password"
            required
            minLength={PASSWORD_MIN_LENGTH}
            autoComplete="new-password"
            placeholder={t('passwordPlaceholder')}
          />
        </FormField>
        <FormField label={t('confirmPasswordLabel')} htmlFor="confirmPassword" required>
          <Input
            {...field('confirmPassword')}
            type="password"
            required
            autoComplete="new-password"
            placeholder={t('passwordPlaceholder')}
          />
        </FormField>
        <Button type="submit" className="col-span-2 mt-2" loading={saving}>
          {t(saving ? 'creatingAccount' : 'createAccount')}
        </Button>
      </form>
      <p className="mt-4 text-pretty text-center text-muted-foreground text-xs">
        {t('termsText')} <TextLink href={serviceAddress('/terms')}>{t('termsOfService')}</TextLink> {t('and')}{' '}
        <TextLink href={serviceAddress('/privacy')}>{t('privacyPolicy')}</TextLink>
      </p>
      <AuthDivider text={t('orContinueWith')} />
      <OAuthButtons />
      <AuthFooterLine>
        {t('alreadyHaveAccount')} <TextLink href={loginUrlWithRedirect(redirect)}>{t('signIn')}</TextLink>
      </AuthFooterLine>
    </AuthPage>
  );
}
