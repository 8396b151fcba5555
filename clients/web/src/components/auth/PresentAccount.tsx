// Shows the signed-in account, with a button to sign out: users without an organisation have no settings page.
import { useState } from 'react';
import { useSignOut } from '@/components/shell/use-sign-out.ts';
import { Button } from '@/components/ui/Button.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useCurrentUser } from '@/lib/session/auth-store.ts';
import { AuthFooterLine } from './AuthPage.tsx';

/**
 * Reads the user from the session and shows the e-mail address in the line below a form, or
 * nothing when nobody is signed in.
 */
export function PresentAccount() {
  const t = useTranslations();
  const user = useCurrentUser();
  const signOut = useSignOut();
  const [leaving, setLeaving] = useState(false);
  // Has to stay below the hooks: React needs them in the same order on every render, also on the
  // one after the user is gone.
  if (!user) return null;
  return (
    <AuthFooterLine>
      {t('runners.authorize.signedInAs')} <strong className="text-foreground">{user.email}</strong>
      <Button
        variant="link"
        className="ml-1 h-auto px-1"
        loading={leaving}
        onClick={() => {
          // Set before the call, so that the button shows the wait at once.
          setLeaving(true);
          void signOut();
        }}
      >
        {t('commandPalette.signOut')}
      </Button>
    </AuthFooterLine>
  );
}
