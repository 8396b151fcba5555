// Says that the verification mail has been sent, and can send it again. With the mail's token, it verifies the address.
import { useState } from 'react';
import { AuthFooterLine, AuthPage } from '@/components/auth/AuthPage.tsx';
import { findHome } from '@/components/auth/after-sign-in.ts';
import { Outcome } from '@/components/auth/Outcome.tsx';
import { TextLink } from '@/components/auth/TextLink.tsx';
import { takeSession } from '@/components/auth/take-session.ts';
import { useOnceFor } from '@/components/auth/use-once.ts';
import { verificationFailure } from '@/components/auth/verification-failure.ts';
import { Button } from '@/components/ui/Button.tsx';
import { Notice } from '@/components/ui/Notice.tsx';
import { useSave } from '@/components/ui/use-save.ts';
import { authApi } from '@/lib/account/auth-api.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useRouter, useSearchParams } from '@/lib/navigation/navigation.ts';
import { useLatestOnly } from '@/lib/requests/latest-only.ts';

/**
 * Shows progress while a token is verified, then success until the router moves on, and in other
 * cases the mail screen with its resend button. Verifying and resending share the failure text
 * from useSave, but the stage of verifying and the notice of a sent mail have their own states. A
 * failed token leads back to the mail screen, where a new mail can be requested.
 */
const FAILURE_TEXTS = {
  'already-verified': 'alreadyVerifiedError',
  'bad-link': 'invalidToken',
  unknown: 'verificationFailed',
};

export default function VerifyEmailPage() {
  const t = useTranslations('auth.verifyEmailPage');
  const router = useRouter();
  const query = useSearchParams();
  // Without an address the resend button is disabled and the subtitle is the general one.
  const email = query.get('email') ?? '';
  const token = query.get('token');
  const latest = useLatestOnly();
  // No code sets "idle" again, so it means that no token has been tried since the page was
  // mounted.
  const [verifying, setVerifying] = useState<'idle' | 'verifying' | 'success' | 'error'>('idle');
  const [sent, setSent] = useState(false);
  const { saving: sending, failure, setFailure, save } = useSave();

  const handleVerifyToken = async (unproved: string) => {
    // Taken before the first await, so that after both awaits the call can tell whether it is
    // still the newest and may navigate.
    const turn = latest.start();
    setVerifying('verifying');
    setSent(false);
    setFailure(undefined);
    try {
      await takeSession(await authApi.verifyEmail(unproved));
      // Set before the home is looked up, so the success screen is already visible during that
      // wait.
      setVerifying('success');
      const home = await findHome();
      if (turn.newest()) router.push(home);
    } catch (error) {
      // The kind of failure selects a catalog key: "bad-link" gives "invalidToken", whose
      // translation is shown.
      setFailure(t(FAILURE_TEXTS[verificationFailure(error)]));
      setVerifying('error');
    }
  };
  // Once an attempt has changed the stage, the hook gets null instead of the token.
  useOnceFor(verifying === 'idle' ? token : null, handleVerifyToken);

  const handleResend = () => {
    // Hides the notice of an earlier mail, which would otherwise stand beside the progress or
    // failure of this attempt.
    setSent(false);
    void save(
      async () => {
        await authApi.resendVerification(email);
        setSent(true);
      },
      (error) => {
        console.warn('The verification mail was not sent again:', error);
        return t('resendFailed');
      },
    );
  };

  // The second condition covers the render before the attempt has begun; without it, the mail
  // screen would flash up first.
  if (verifying === 'verifying' || (verifying === 'idle' && token)) {
    return (
      <AuthPage>
        <Outcome kind="working" title={t('verifying')} description={t('pleaseWait')} />
      </AuthPage>
    );
  }
  if (verifying === 'success') {
    return (
      <AuthPage>
        <Outcome kind="success" title={t('verificationSuccessTitle')} description={t('redirecting')} />
      </AuthPage>
    );
  }
  return (
    <AuthPage>
      <Outcome
        kind="mail"
        title={t('title')}
        description={
          <>
            {email ? t('subtitle', { email }) : t('subtitleDefault')}
            <br />
            {t('clickLink')}
          </>
        }
      >
        <Notice tone="success">{sent && t('emailSent')}</Notice>
        <Notice>{failure}</Notice>
        <Button variant="outline" disabled={!email} loading={sending} onClick={handleResend}>
          {t(sending ? 'sending' : 'resendEmail')}
        </Button>
      </Outcome>
      <AuthFooterLine>
        {t('wrongEmail')} <TextLink href="/register">{t('signUpDifferent')}</TextLink>
      </AuthFooterLine>
      <hr className="mt-6" />
      <AuthFooterLine>
        {t('alreadyVerified')} <TextLink href="/login">{t('signIn')}</TextLink>
      </AuthFooterLine>
    </AuthPage>
  );
}
