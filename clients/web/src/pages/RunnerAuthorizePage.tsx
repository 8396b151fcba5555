// Lets a runner that signs in through the browser join one of the user's organisations.
import { Server } from 'lucide-react';
import { useEffect, useState } from 'react';
import { AuthPage } from '@/components/auth/AuthPage.tsx';
import { ButtonLink } from '@/components/auth/ButtonLink.tsx';
import { LoadingScreen } from '@/components/auth/LoadingScreen.tsx';
import { Outcome } from '@/components/auth/Outcome.tsx';
import { AuthorizeForm } from '@/components/auth/runner-authorize/AuthorizeForm.tsx';
import { UnauthenticatedPrompt } from '@/components/auth/runner-authorize/UnauthenticatedPrompt.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useSearchParams } from '@/lib/navigation/navigation.ts';
import { type RunnerAuthStatusRecord, runnerAuthApi } from '@/lib/runners/runner-api.ts';
import { useAuthStore, useCurrentUser, useIsAuthenticated } from '@/lib/session/auth-store.ts';

type Loaded = { kind: 'loading' } | { kind: 'invalid' } | { kind: 'known'; status: RunnerAuthStatusRecord };

export default function RunnerAuthorizePage() {
  const t = useTranslations('runners.authorize');
  const tCommon = useTranslations('common');
  const authKey = useSearchParams().get('key');
  const hydrated = useAuthStore((state) => state._hasHydrated);
  const signedIn = useIsAuthenticated();
  const email = useCurrentUser()?.email;
  const [loaded, setLoaded] = useState<Loaded>({ kind: 'loading' });
  const [authorized, setAuthorized] = useState(false);

  useEffect(() => {
    if (!authKey) return;
    let wanted = true;
    setLoaded({ kind: 'loading' });
    runnerAuthApi.getAuthStatus(authKey).then(
      (status) => wanted && setLoaded({ kind: 'known', status }),
      (error: unknown) => {
        console.warn('The state of the authorisation is not known:', error);
        if (wanted) setLoaded({ kind: 'invalid' });
      },
    );
    return () => {
      wanted = false;
    };
  }, [authKey]);

  if (!authKey || loaded.kind === 'invalid') {
    return (
      <AuthPage>
        <Outcome kind="failure" description={t(authKey ? 'invalidAuthKey' : 'missingAuthKey')}>
          <ButtonLink href="/login">{t('goToLogin')}</ButtonLink>
        </Outcome>
      </AuthPage>
    );
  }
  if (loaded.kind === 'loading' || !hydrated) return <LoadingScreen message={tCommon('loading')} />;
  const { status } = loaded;
  if (status.status === 'expired') {
    return (
      <AuthPage>
        <Outcome kind="warning" title={t('expiredTitle')} description={t('expiredDescription')}>
          <p className="text-muted-foreground text-xs">{t('rerunCommand')}</p>
        </Outcome>
      </AuthPage>
    );
  }
  if (status.status === 'authorized' || authorized) {
    return (
      <AuthPage>
        <Outcome kind="success" title={t('successTitle')} description={t('successDescription')}>
          <p className="text-muted-foreground text-xs">{t('closeWindow')}</p>
        </Outcome>
      </AuthPage>
    );
  }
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
