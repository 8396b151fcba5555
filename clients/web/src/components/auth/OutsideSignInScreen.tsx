// Shows the progress of a sign-in that took place in the browser. The two pages that use it differ only in their texts.
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useCurrentUser } from '@/lib/session/auth-store.ts';
import { AuthPage } from './AuthPage.tsx';
import { ButtonLink } from './ButtonLink.tsx';
import { Outcome } from './Outcome.tsx';
import { UnaskedSignIn } from './UnaskedSignIn.tsx';
import { type OutsideSignIn, useOutsideSignIn } from './use-outside-sign-in.ts';

/**
 * Turns the state from `useOutsideSignIn` into a screen: the wait, the success, a question to the
 * user, or the failure. The wording comes from the page through these texts, and `reason` gets the
 * whole state so that it can explain a failure.
 */
export interface OutsideSignInTexts {
  completingSignIn: string;
  pleaseWait: string;
  welcome: string;
  signInSuccess: string;
  redirecting: string;
  signInFailed: string;
  tryAgain: string;
  createAccount: string;
  reason(state: OutsideSignIn): string;
}

export function OutsideSignInScreen({ texts }: { texts: OutsideSignInTexts }) {
  // Needed only for the link with which a present user stays signed in; the other words of this
  // component come from `texts`.
  const t = useTranslations('auth.unaskedSignIn');
  const state = useOutsideSignIn();
  /** When a link fails, a user who is signed in stays so. */
  const present = useCurrentUser();
  if (state.kind === 'loading') {
    return (
      <AuthPage>
        <Outcome kind="working" title={texts.completingSignIn} description={texts.pleaseWait} />
      </AuthPage>
    );
  }
  if (state.kind === 'success') {
    return (
      <AuthPage>
        <Outcome
          kind="success"
          title={texts.welcome}
          description={
            <>
              {texts.signInSuccess}
              <br />
              {texts.redirecting}
            </>
          }
        />
      </AuthPage>
    );
  }
  // Nothing is accepted yet: the state carries the account that the link would sign in, and
  // `accept` runs when the user agrees.
  if (state.kind === 'unasked') return <UnaskedSignIn user={state.user} onAccept={state.accept} />;
  // Each kind without a branch above ends here, so a new kind of state appears as a failure until
  // it gets its own branch. A present user is offered only the way back to the start, others the
  // sign-in and the registration.
  return (
    <AuthPage>
      <Outcome kind="failure" title={texts.signInFailed} description={texts.reason(state)}>
        {present ? (
          <ButtonLink href="/">{t('stay', { email: present.email })}</ButtonLink>
        ) : (
          <>
            <ButtonLink href="/login">{texts.tryAgain}</ButtonLink>
            <ButtonLink variant="outline" href="/register">
              {texts.createAccount}
            </ButtonLink>
          </>
        )}
      </Outcome>
    </AuthPage>
  );
}
