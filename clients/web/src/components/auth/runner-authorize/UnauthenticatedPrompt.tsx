// Sends a signed-out user to sign in, and back to the runner that waits.
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { loginUrlWithRedirect, registerUrlWithRedirect } from '@/lib/navigation/redirects.ts';
import { AuthFooterLine } from '../AuthPage.tsx';
import { ButtonLink } from '../ButtonLink.tsx';
import { TextLink } from '../TextLink.tsx';

/**
 * Shows a signed-out visitor a sign-in button and a sign-up link, both built from the same return
 * path, so that either way leads back to the request named by `authKey`.
 */
export function UnauthenticatedPrompt({ authKey }: { authKey: string }) {
  const t = useTranslations('runners.authorize');
  // The key is escaped because it goes into a query string: a key `a&b` becomes `a%26b`, where a
  // bare `&` would end the value after `a`.
  const here = `/runners/authorize?key=${encodeURIComponent(authKey)}`;
  return (
    <div className="mt-6">
      <p className="mb-3 text-center text-control text-muted-foreground">{t('signInRequired')}</p>
      <ButtonLink href={loginUrlWithRedirect(here)}>{t('signInToAuthorize')}</ButtonLink>
      <AuthFooterLine>
        {t('noAccount')} <TextLink href={registerUrlWithRedirect(here)}>{t('signUp')}</TextLink>
      </AuthFooterLine>
    </div>
  );
}
