// The page to which sign-ins in the system's browser return.
import { OutsideSignInScreen, type OutsideSignInTexts } from '@/components/auth/OutsideSignInScreen.tsx';

const GENERIC_ERROR = 'Failed to complete authentication.';

const TEXTS: OutsideSignInTexts = {
  completingSignIn: 'Completing sign in...',
  pleaseWait: 'Please wait while we set up your account.',
  welcome: 'Welcome!',
  signInSuccess: 'You have signed in successfully.',
  redirecting: 'Redirecting...',
  signInFailed: 'Sign in failed',
  tryAgain: 'Try again',
  createAccount: 'Create account',
  // Puts the outcome of a sign-in into words. A 'refused' state with the code `access_denied`
  // gives "Authentication failed: access_denied".
  reason(state) {
    switch (state.kind) {
      case 'denied':
        return 'You cancelled the authorization request.';
      case 'refused':
        return `Authentication failed: ${state.code}`;
      case 'no-token':
        return 'Authentication token is missing.';
      case 'failed':
        // With `||`, an empty message gets the general text too, not just a missing one.
        return state.message || GENERIC_ERROR;
      // Covers the remaining kinds, which have no text of their own.
      default:
        return GENERIC_ERROR;
    }
  },
};

export default function OAuthCallbackPage() {
  return <OutsideSignInScreen texts={TEXTS} />;
}
