// Verifies the token from a verification mail, and continues with the onboarding.
import { useState } from 'react';
import { AuthPage } from '@/components/auth/AuthPage.tsx';
import { ButtonLink } from '@/components/auth/ButtonLink.tsx';
import { Outcome } from '@/components/auth/Outcome.tsx';
import { ServiceAway } from '@/components/auth/ServiceAway.tsx';
import { isRefusal } from '@/components/auth/service-refusal.ts';
import { takeSession } from '@/components/auth/take-session.ts';
import { useLeadOn } from '@/components/auth/use-lead-on.ts';
import { useOnceFor } from '@/components/auth/use-once.ts';
import { verificationFailure } from '@/components/auth/verification-failure.ts';
import { authApi } from '@/lib/account/auth-api.ts';
import { useSearchParams } from '@/lib/navigation/navigation.ts';

/**
 * Sends the token from the query to the service and keeps the outcome in a single status, from
 * which the screen is chosen. Success also starts the move to onboarding. A refusal ends in an
 * error text, while any other failure gives a screen whose retry runs the same verification with
 * the same token.
 */
const REDIRECT_MS = 2000;

const MISSING = 'Verification token is missing';
const ALREADY_VERIFIED = 'This email has already been verified. Please sign in.';
/**
 * Shown for every refusal except an already verified address, so also for one whose reason is
 * unknown.
 */
const BAD_LINK = 'The verification link is invalid or has expired.';

type Status =
  | { kind: 'loading' }
  | { kind: 'success' }
  /** The service could not be reached, so the link may be valid. */
  | { kind: 'away' }
  | { kind: 'error'; text: string };

export default function VerifyEmailCallbackPage() {
  const token = useSearchParams().get('token');
  const [status, setStatus] = useState<Status>({ kind: 'loading' });

  const verify = async (current: string) => {
    // Matters on a retry: the status is "away" then, and the retry screen would otherwise stay up
    // until the answer arrives.
    setStatus({ kind: 'loading' });
    try {
      // Success is set only after both steps, so a failure to take the session is sorted by the
      // catch block like a failed verification.
      await takeSession(await authApi.verifyEmail(current));
      setStatus({ kind: 'success' });
    } catch (failure) {
      if (!isRefusal(failure)) {
        console.warn('The address was not verified:', failure);
        setStatus({ kind: 'away' });
        // Without this return, the unreachable service would end as a bad link.
        return;
      }
      const wasVerified = verificationFailure(failure) === 'already-verified';
      setStatus({ kind: 'error', text: wasVerified ? ALREADY_VERIFIED : BAD_LINK });
    }
  };
  useOnceFor(token, verify);

  useLeadOn(status.kind === 'success' && '/onboarding', REDIRECT_MS);

  // Without a token nothing is verified and the status stays "loading", so the missing token is
  // worked out here instead of leaving the user with a spinner.
  const shown: Status = token ? status : { kind: 'error', text: MISSING };
  if (token && shown.kind === 'away') return <ServiceAway onRetry={() => verify(token)} />;
  return (
    <AuthPage>
      {shown.kind === 'loading' && (
        <Outcome
          kind="working"
          title="Verifying your email..."
          description="Please wait while we verify your email address."
        />
      )}
      {shown.kind === 'success' && (
        <Outcome
          kind="success"
          title="Email verified!"
          description={
            <>
              Your email has been verified successfully.
              <br />
              Redirecting you to continue setup...
            </>
          }
        />
      )}
      {shown.kind === 'error' && (
        <Outcome kind="failure" title="Verification failed" description={shown.text}>
          <ButtonLink href="/login">Sign in</ButtonLink>
          <ButtonLink variant="outline" href="/register">
            Sign up again
          </ButtonLink>
        </Outcome>
      )}
    </AuthPage>
  );
}
