// An invitation to an organisation, opened by its link. Signed-in users can accept it here.
import { Users } from 'lucide-react';
import { useState } from 'react';
import { AuthFooterLine, AuthPage } from '@/components/auth/AuthPage.tsx';
import { homeRoute } from '@/components/auth/after-sign-in.ts';
import { ButtonLink } from '@/components/auth/ButtonLink.tsx';
import { LoadingScreen } from '@/components/auth/LoadingScreen.tsx';
import { Outcome } from '@/components/auth/Outcome.tsx';
import { ServiceAway } from '@/components/auth/ServiceAway.tsx';
import { isRefusal, refusalText } from '@/components/auth/service-refusal.ts';
import { TextLink } from '@/components/auth/TextLink.tsx';
import { useEnterOrganization } from '@/components/auth/use-enter-organization.ts';
import { Button } from '@/components/ui/Button.tsx';
import { Notice } from '@/components/ui/Notice.tsx';
import { useAsyncData } from '@/components/ui/use-async-data.ts';
import { useSave } from '@/components/ui/use-save.ts';
import { type InvitationInfoRecord, invitationApi } from '@/lib/account/invitation-api.ts';
import { useParams } from '@/lib/navigation/navigation.ts';
import { loginUrlWithRedirect, registerUrlWithRedirect } from '@/lib/navigation/redirects.ts';
import { useCurrentUser, useIsAuthenticated } from '@/lib/session/auth-store.ts';

/**
 * Loads the invitation by the token in the address and shows one of several screens: service away,
 * invalid, loading, expired, or the invitation itself. The invitation then offers either a button
 * to accept it or links to sign in and sign up, depending on the session. Accepting hands the
 * request to enterOrganization, which leads into the organisation.
 */
export default function InvitePage() {
  const { token = '' } = useParams();
  const { data, error, refetch } = useAsyncData(() => invitationApi.getByToken(token), [token], {
    onError: (failure) => console.warn('The invitation could not be loaded:', failure),
  });

  // An error that is not a refusal says nothing about the invitation, so the user may try again.
  // It has to be tested first, because the next branch treats every remaining error as an invalid
  // invitation.
  if (error && !isRefusal(error)) return <ServiceAway onRetry={refetch} />;
  if (error) {
    return (
      <AuthPage>
        <Outcome
          kind="failure"
          title="Invalid Invitation"
          description="This invitation is invalid or has expired."
        >
          <ButtonLink href="/login">Go to Sign In</ButtonLink>
        </Outcome>
      </AuthPage>
    );
  }
  // With the errors handled above, missing data means that the answer is still awaited.
  if (!data) return <LoadingScreen message="Loading invitation..." />;
  const { invitation } = data;
  // The server's flag decides, not a comparison of the expiry date with this computer's clock,
  // which may be wrong.
  if (invitation.is_expired) {
    return (
      <AuthPage>
        <Outcome
          kind="warning"
          title="Invitation Expired"
          description={
            <>
              This invitation to join <strong>{invitation.organization_name}</strong> has expired. Please ask
              the organization admin to send a new invitation.
            </>
          }
        >
          <ButtonLink href="/login">Go to Sign In</ButtonLink>
        </Outcome>
      </AuthPage>
    );
  }
  return <Invitation token={token} invitation={invitation} />;
}

/**
 * Draws the invitation's details, which are visible without signing in, and below them the one
 * action that fits the session. The accept form needs the user's address, so a session without a
 * loaded user still gets the sign-in links.
 */
function Invitation({ token, invitation }: { token: string; invitation: InvitationInfoRecord }) {
  const signedIn = useIsAuthenticated();
  const user = useCurrentUser();
  // An unreadable date does not throw here but yields NaN as its time. The finite check below then
  // leaves out the expiry line instead of printing "Invalid Date".
  const expiry = new Date(invitation.expires_at);
  return (
    <AuthPage>
      <div className="text-center">
        <div className="mx-auto grid size-14 place-items-center rounded-full bg-primary/10 text-primary">
          <Users className="size-6" />
        </div>
        <h1 className="mt-5 font-semibold text-base">You're invited to join</h1>
        <p className="mt-1 font-bold text-primary text-title">{invitation.organization_name}</p>
        <p className="mt-2 text-control text-muted-foreground">
          {invitation.inviter_name} has invited you to join as{' '}
          <span className="font-medium text-foreground capitalize">{invitation.role}</span>
        </p>
      </div>
      {signedIn && user ? <AcceptForm token={token} email={user.email} /> : <SignInFirst token={token} />}
      {Number.isFinite(expiry.getTime()) && (
        <p className="mt-6 border-t pt-4 text-center text-muted-foreground text-xs">
          This invitation expires on {expiry.toLocaleDateString()}
        </p>
      )}
    </AuthPage>
  );
}

/**
 * Accepts the invitation for the account whose address it displays, so that the user can notice
 * being signed in with the wrong one.
 */
function AcceptForm({ token, email }: { token: string; email: string }) {
  const enterOrganization = useEnterOrganization();
  const { saving, failure, save } = useSave();
  /** The button stays busy until the organisation's first page is there. */
  const [hasJoined, setJoined] = useState(false);
  // Two flags are joined because saving covers only the running request. Without hasJoined the
  // button could become clickable again after success, while this form is still on the screen.
  const accepting = saving || hasJoined;

  const accept = () =>
    save(
      async (_turn, draftId) => {
        // The pending acceptance is passed on without being awaited, as when an organisation is
        // created. Here homeRoute supplies the destination.
        await enterOrganization(invitationApi.accept(token, draftId), homeRoute);
        // Reached only on success; after a failure the flag stays false, so the button can be used
        // again.
        setJoined(true);
      },
      (error) => refusalText(error) ?? 'Failed to accept invitation. Please try again.',
    );

  return (
    <div className="mt-6 flex flex-col gap-3">
      <Notice>{failure}</Notice>
      <p className="text-center text-control text-muted-foreground">
        Signed in as <strong className="text-foreground">{email}</strong>
      </p>
      <Button loading={accepting} onClick={accept}>
        {accepting ? 'Joining...' : 'Accept Invitation'}
      </Button>
    </div>
  );
}

/**
 * Gives both links the address of this invitation as their redirect, so that neither signing in
 * nor signing up loses it.
 */
function SignInFirst({ token }: { token: string }) {
  // Encoding keeps the token a single path segment: "a/b" becomes "a%2Fb" and adds no further
  // level to the route.
  const invitation = `/invite/${encodeURIComponent(token)}`;
  return (
    <div className="mt-6">
      <p className="mb-3 text-center text-control text-muted-foreground">Sign in to accept this invitation</p>
      <ButtonLink href={loginUrlWithRedirect(invitation)}>Sign In to Accept</ButtonLink>
      <AuthFooterLine>
        Don't have an account? <TextLink href={registerUrlWithRedirect(invitation)}>Sign up</TextLink>
      </AuthFooterLine>
    </div>
  );
}
