// Lets a runner that signs in through the browser join one of the user's organisations.
import { Server } from 'lucide-react';
import { useState } from 'react';
import { AuthPage } from '@/components/auth/AuthPage.tsx';
import { ButtonLink } from '@/components/auth/ButtonLink.tsx';
import { LoadingScreen } from '@/components/auth/LoadingScreen.tsx';
import { Outcome } from '@/components/auth/Outcome.tsx';
import { AuthorizeForm } from '@/components/auth/runner-authorize/AuthorizeForm.tsx';
import { UnauthenticatedPrompt } from '@/components/auth/runner-authorize/UnauthenticatedPrompt.tsx';
import { ServiceAway } from '@/components/auth/ServiceAway.tsx';
import { isRefusal } from '@/components/auth/service-refusal.ts';
import { useAsyncData } from '@/components/ui/use-async-data.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useSearchParams } from '@/lib/navigation/navigation.ts';
import { runnerAuthApi } from '@/lib/runners/runner-api.ts';
import { useAuthStore, useCurrentUser, useIsAuthenticated } from '@/lib/session/auth-store.ts';

/**
 * Takes the key from the address, asks the service for the state of that authorisation and shows
 * one view for it. The checks run from the outside in: service trouble, a bad or missing key,
 * loading, an expired request, a finished one, and at last the actual question. Only that last
 * view depends on the session, so a user who isn't signed in still learns that a key has expired.
 * The fetched state and the local `authorized` flag together decide whether the work is done.
 */
export default function RunnerAuthorizePage() {
  const t = useTranslations('runners.authorize');
  const tCommon = useTranslations('common');
  const authKey = useSearchParams().get('key');
  const hydrated = useAuthStore((state) => state._hasHydrated);
  const signedIn = useIsAuthenticated();
  const email = useCurrentUser()?.email;
  const [authorized, setAuthorized] = useState(false);

  // The request is enabled only with a key, so the fallback for a missing one merely satisfies the
  // parameter's type. Another key in the address is a new dependency and asks for a new state.
  const {
    data: status,
    error,
    refetch,
  } = useAsyncData(() => runnerAuthApi.getAuthStatus(authKey ?? ''), [authKey], {
    enabled: Boolean(authKey),
    onError: (failure) => console.warn('The state of the authorisation is not known:', failure),
  });

  // An error that isn't a refusal says nothing about the key, so the user may retry. A refusal
  // falls through to the next check, which calls the key invalid.
  if (authKey && error && !isRefusal(error)) return <ServiceAway onRetry={refetch} />;
  if (!authKey || error) {
    return (
      <AuthPage>
        <Outcome kind="failure" description={t(authKey ? 'invalidAuthKey' : 'missingAuthKey')}>
          <ButtonLink href="/login">{t('goToLogin')}</ButtonLink>
        </Outcome>
      </AuthPage>
    );
  }
  // Also waits for the stored session. Without that, a signed-in user could briefly get the prompt
  // to sign in.
  if (!status || !hydrated) return <LoadingScreen message={tCommon('loading')} />;
  if (status.status === 'expired') {
    return (
      <AuthPage>
        <Outcome kind="warning" title={t('expiredTitle')} description={t('expiredDescription')}>
          <p className="text-muted-foreground text-xs">{t('rerunCommand')}</p>
        </Outcome>
      </AuthPage>
    );
  }
  // The fetched state still says what it said before the user agreed, so the flag set by the form
  // brings up the success view without another request.
  if (status.status === 'authorized' || authorized) {
    return (
      <AuthPage>
        <Outcome kind="success" title={t('successTitle')} description={t('successDescription')}>
          <p className="text-muted-foreground text-xs">{t('closeWindow')}</p>
        </Outcome>
      </AuthPage>
    );
  }
  // The form needs both a session and an email to show whose account is used. Otherwise the prompt
  // appears, and it gets the same key so that the authorisation can be carried on.
  return (
    <AuthPage>
      <div className="text-center">
        <div className="mx-auto grid size-14 place-items-center rounded-full bg-primary/10 text-primary">
          <Server className="size-6" />
        </div>
        <h1 className="mt-5 font-semibold text-lg">{t('title')}</h1>
        <p className="mt-2 text-pretty text-control text-muted-foreground">{t('description')}</p>
      </div>
      {signedIn && email ? (
        <AuthorizeForm
          authKey={authKey}
          userEmail={email}
          nodeId={status.node_id}
          onAuthorized={() => setAuthorized(true)}
        />
      ) : (
        <UnauthenticatedPrompt authKey={authKey} />
      )}
    </AuthPage>
  );
}
