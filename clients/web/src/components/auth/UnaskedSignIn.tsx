// Asks before a link signs the user in that wasn't requested from this machine, and says to whom the account belongs.
import { Button } from '@/components/ui/Button.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useRouter } from '@/lib/navigation/navigation.ts';
import { type CachedUser, useCurrentUser } from '@/lib/session/auth-store.ts';
import { AuthPage } from './AuthPage.tsx';
import { Outcome } from './Outcome.tsx';

/**
 * Names the account of the link and waits for a decision. Accepting calls `onAccept`; the other
 * button goes back one page without calling it. When somebody is signed in already, the
 * description adds whose session would be replaced, and the second button says who stays. The
 * component itself changes nothing in the session.
 */
export function UnaskedSignIn({ user, onAccept }: { user: CachedUser; onAccept: () => void }) {
  const t = useTranslations('auth.unaskedSignIn');
  const router = useRouter();
  const present = useCurrentUser();
  return (
    <AuthPage>
      <Outcome
        kind="warning"
        title={t('title', { email: user.email })}
        description={
          <>
            {t('origin')}
            {present && (
              <>
                <br />
                {t('replaces', { email: present.email })}
              </>
            )}
          </>
        }
      >
        <Button onClick={onAccept}>{t('accept')}</Button>
        <Button variant="outline" onClick={router.back}>
          {present ? t('stay', { email: present.email }) : t('decline')}
        </Button>
      </Outcome>
    </AuthPage>
  );
}
