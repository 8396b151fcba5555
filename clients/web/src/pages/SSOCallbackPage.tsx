// The page to which single sign-on services may return.
import { OutsideSignInScreen } from '@/components/auth/OutsideSignInScreen.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';

/**
 * Gives the shared sign-in screen its translated texts and maps the kind of a failure to a
 * translation key.
 */
const REASONS: Readonly<Record<string, string>> = {
  denied: 'callbackAccessDenied',
  'no-token': 'callbackMissingToken',
};

export default function SSOCallbackPage() {
  const t = useTranslations('auth.sso');
  return (
    <OutsideSignInScreen
      texts={{
        completingSignIn: t('completingSignIn'),
        pleaseWait: t('pleaseWait'),
        welcome: t('welcome'),
        signInSuccess: t('signInSuccess'),
        redirecting: t('redirecting'),
        signInFailed: t('signInFailed'),
        tryAgain: t('tryAgain'),
        createAccount: t('createAccount'),
        // The kind `denied` gives the text of `callbackAccessDenied`. A kind that isn't in the
        // table falls back to the generic error, so the screen has a reason to show for new kinds
        // too.
        reason: ({ kind }) => t(REASONS[kind] ?? 'callbackGenericError'),
      }}
    />
  );
}
