// Sets a new password, with the token from the link in the mail.

import { type FormEvent, useState } from 'react';
import { AuthFooterLine, AuthPage } from '@/components/auth/AuthPage.tsx';
import { ButtonLink } from '@/components/auth/ButtonLink.tsx';
import { FormError } from '@/components/auth/FormError.tsx';
import { PASSWORD_MIN_LENGTH, passwordProblem } from '@/components/auth/new-password.ts';
import { Outcome } from '@/components/auth/Outcome.tsx';
import { TextLink } from '@/components/auth/TextLink.tsx';
import { useLeadOn } from '@/components/auth/use-lead-on.ts';
import { Button } from '@/components/ui/Button.tsx';
import { FormField } from '@/components/ui/FormField.tsx';
import { Input } from '@/components/ui/Input.tsx';
import { useSave } from '@/components/ui/use-save.ts';
import { authApi } from '@/lib/account/auth-api.ts';
import { useSearchParams } from '@/lib/navigation/navigation.ts';

/**
 * Lets a user choose a new password with the token from the address, and sends both to the
 * service. The page has three views, checked in this order: the success message, the notice about
 * a missing token, and the form. A successful request sets `success`, which swaps the form for the
 * message and gives `useLeadOn` the sign-in path as its target. Failures keep the form and what
 * was typed, so the user can try again. The constant below is the delay in milliseconds before the
 * user is led on.
 */
const REDIRECT_MS = 2000;

/**
 * The keys are the kinds of problem that `passwordProblem` returns. The minimum length is written
 * out in the text, while the input takes it from `PASSWORD_MIN_LENGTH`, so the two have to be
 * changed together.
 */
const PROBLEMS = {
  different: 'Passwords do not match',
  short: 'Password must be at least 8 characters long',
};

export default function ResetPasswordPage() {
  const token = useSearchParams().get('token');
  const [password, setPassword] = useState('');
  const [confirmPassword, setConfirmPassword] = useState('');
  const { saving, failure, setFailure, save } = useSave();
  const [success, setSuccess] = useState(false);

  // The first argument is `false` until the reset succeeds and `/login` from then on. The call has
  // to stay above the early returns, or the number of hooks would differ between renders.
  useLeadOn(success && '/login', REDIRECT_MS);

  if (success) {
    return (
      <AuthPage>
        <Outcome
          kind="success"
          title="Password reset successful!"
          description="Your password has been reset. Redirecting you to sign in..."
        />
      </AuthPage>
    );
  }
  // Catches an absent token as well as an empty one. Below this point `token` is a string, which
  // the submit handler relies on.
  if (!token) {
    return (
      <AuthPage>
        <Outcome
          kind="failure"
          title="Invalid reset link"
          description="The password reset link is invalid or missing. Please request a new one."
        >
          <ButtonLink href="/forgot-password">Request new reset link</ButtonLink>
        </Outcome>
      </AuthPage>
    );
  }

  const handleSubmit = (event: FormEvent) => {
    event.preventDefault();
    // The passwords are compared here because the confirmation isn't sent; the service gets only
    // the token and the password.
    const problem = passwordProblem(password, confirmPassword);
    if (problem) return setFailure(PROBLEMS[problem]);
    void save(
      async () => {
        await authApi.resetPassword(token, password);
        // Reached only if the request didn't throw, so a refused token never shows the success
        // view.
        setSuccess(true);
      },
      (error) => {
        // The user sees one fixed text whatever the cause, so the console is the only place here
        // that keeps the actual error.
        console.warn('The password was not reset:', error);
        return 'Failed to reset password. The link may have expired.';
      },
    );
  };

  return (
    <AuthPage title="Set new password" subtitle="Enter your new password below.">
      <form onSubmit={handleSubmit} className="mt-6 flex flex-col gap-4">
        <FormError>{failure}</FormError>
        <FormField label="New password" htmlFor="password">
          <Input
            id="password"
            type="password"
            required
            minLength={PASSWORD_MIN_LENGTH}
            autoFocus
            autoComplete="new-password"
            placeholder="Enter new password"
            value={password}
            onChange={(event) => setPassword(event.target.value)}
          />
        </FormField>
        <FormField label="Confirm password" htmlFor="confirm-password">
          <Input
            id="confirm-password"
            type="password"
            required
            autoComplete="new-password"
            placeholder="Confirm new password"
            value={confirmPassword}
            onChange={(event) => setConfirmPassword(event.target.value)}
          />
        </FormField>
        <Button type="submit" className="w-full" loading={saving}>
          {saving ? 'Resetting...' : 'Reset password'}
        </Button>
      </form>
      <AuthFooterLine>
        Remember your password? <TextLink href="/login">Sign in</TextLink>
      </AuthFooterLine>
    </AuthPage>
  );
}
