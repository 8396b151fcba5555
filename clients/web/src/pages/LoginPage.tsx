// The sign-in page: by password, by an organisation's single sign-on or directory, or with another provider's account.

import { ensurePlatformReady } from '@corvantile/desktop-adapter/service-registry.ts';
import { type FormEvent, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { AuthDivider } from '@/components/auth/AuthDivider.tsx';
import { AuthFooterLine } from '@/components/auth/AuthPage.tsx';
import { AuthShell } from '@/components/auth/AuthShell.tsx';
import { routeAfterLogin } from '@/components/auth/after-sign-in.ts';
import { BrandLogo } from '@/components/auth/BrandLogo.tsx';
import { FormError } from '@/components/auth/FormError.tsx';
import { OAuthButtons } from '@/components/auth/OAuthButtons.tsx';
import { SSOSection } from '@/components/auth/SSOSection.tsx';
import { signInErrorKey } from '@/components/auth/service-refusal.ts';
import { TextLink } from '@/components/auth/TextLink.tsx';
import { takeSession } from '@/components/auth/take-session.ts';
import { useSSODiscovery } from '@/components/auth/use-sso-discovery.ts';
import { Button } from '@/components/ui/Button.tsx';
import { Input } from '@/components/ui/Input.tsx';
import { Label } from '@/components/ui/Label.tsx';
import { Spinner } from '@/components/ui/Spinner.tsx';
import { useSave } from '@/components/ui/use-save.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useRouter, useSearchParams } from '@/lib/navigation/navigation.ts';
import { registerUrlWithRedirect } from '@/lib/navigation/redirects.ts';
import { useAuthStore, useIsAuthenticated } from '@/lib/session/auth-store.ts';
import { catchUpOnPresses } from '@/lib/window/draw-into.ts';

/** The workspace's code is loaded in advance while the user types, this long after the page has appeared. */
const PRELOAD_AFTER_MS = 500;

/**
 * Starts both loads at once and doesn't wait for them. A failure ends in a warning, so the sign-in
 * page goes on working; after a success, a later import of the same module is served from the
 * module cache.
 */
function preloadWorkspace(): void {
  Promise.all([ensurePlatformReady(), import('./DashboardShell.tsx')]).catch((error: unknown) => {
    console.warn('The workspace could not be loaded ahead; it loads when it opens:', error);
  });
}

/**
 * Neither submit handler opens the next page. Both sign in through `signIn`, and once the store
 * holds a session and no save is running, the effect on `leaving` chooses the route. This way a
 * sign-in made here and one made in another window take the same path.
 */
export default function LoginPage() {
  const t = useTranslations();
  const router = useRouter();
  const redirect = useSearchParams().get('redirect');
  const hydrated = useAuthStore((state) => state._hasHydrated);
  const authenticated = useIsAuthenticated();
  // Stays false until the store has hydrated, so that no one is sent on before then.
  const signedIn = hydrated && authenticated;
  const sso = useSSODiscovery();
  const [email, setEmail] = useState('');
  const [password, setPassword] = useState('');
  const { saving, failure, setFailure, save } = useSave();
  /** Whether the user last signed in with the directory: its button then shows that the request is running. */
  const [usesDirectory, setUsesDirectory] = useState(false);
  const form = useRef<HTMLFormElement>(null);
  const ssoBox = useRef<HTMLDivElement>(null);
  // Undefined when no config uses LDAP; `handleLdapSubmit` then refuses without a request.
  const directory = sso.configs.find(({ protocol }) => protocol === 'ldap');
  // One enforcing config is enough: with two configs of which one has `enforce_sso`, the password
  // field, its button and the other providers' buttons all go. An empty list gives false.
  const enforced = sso.configs.some((config) => config.enforce_sso);

  // The static form is shown before this code has loaded: the user may have filled it in.
  const { settle } = sso;
  // Keeps the function of the first render, so that the effect below can use it and still run only
  // on mount.
  const settleAtStart = useRef(settle);
  // A layout effect runs before the browser paints, so the state takes over the typed values
  // first. The fields are found by their order in the form: an input placed before the email field
  // would be read as the email.
  useLayoutEffect(() => {
    const [emailField, passwordField] = form.current?.querySelectorAll('input') ?? [];
    if (emailField) setEmail(emailField.value);
    if (passwordField) setPassword(passwordField.value);
    // While the email field has the focus, its own blur will settle the address later. If the user
    // has already moved on, that blur is past, so the address is settled here. An empty one is
    // skipped.
    if (emailField?.value && document.activeElement !== emailField) settleAtStart.current(emailField.value);
  }, []);
  useEffect(() => {
    // After the state above has been set.
    queueMicrotask(() => form.current && catchUpOnPresses(form.current));
  }, []);

  // Also when the user signs in in another window. With an expired session the page stays, to sign in again.
  const leaving = signedIn && !saving;
  // Waiting for `saving` to end matters for the directory: there the session is taken before the
  // organisations are fetched, and the route must not be chosen between the two.
  useEffect(() => {
    if (!leaving) return;
    // Belongs to this run of the effect. The cleanup sets it to false, so a route that arrives
    // after the page has gone, or after `redirect` has changed, isn't opened.
    let here = true;
    void routeAfterLogin(redirect).then((route) => here && router.push(route));
    return () => {
      here = false;
    };
  }, [leaving, redirect, router]);

  // The password field is removed: if it had the focus, the single sign-on button gets it.
  useEffect(() => {
    // The browser moves the focus to the body when the focused element is removed. A focus
    // anywhere else, such as in the email field, is left alone.
    if (enforced && document.activeElement === document.body)
      ssoBox.current?.querySelector('button')?.focus();
  }, [enforced]);

  // A user who leaves before the delay has passed cancels the timer, and nothing is loaded ahead.
  useEffect(() => {
    const timer = setTimeout(preloadWorkspace, PRELOAD_AFTER_MS);
    return () => clearTimeout(timer);
  }, []);

  // The shared path of both sign-ins. The flag is set along with the save, so that only the button
  // in use shows progress: `saving && usesDirectory` for the directory, `saving && !usesDirectory`
  // for the password.
  const signIn = (withDirectory: boolean, work: () => Promise<void>) => {
    setUsesDirectory(withDirectory);
    void save(work, (error) => t(signInErrorKey(error)));
  };

  // The form and its email field remain when single sign-on is enforced, so a submit event can
  // still come. It is stopped here before `login` is called with a password.
  const handleSubmit = (event: FormEvent) => {
    event.preventDefault();
    if (enforced) return;
    signIn(false, () => useAuthStore.getState().login(email, password));
  };

  // Checks its input before any request. A username of spaces counts as missing, but is otherwise
  // sent as typed; the password isn't trimmed, as spaces may belong to it.
  const handleLdapSubmit = (username: string, ldapPassword: string) => {
    if (!directory || !username.trim() || !ldapPassword) {
      return setFailure(t('auth.loginPage.invalidCredentials'));
    }
    signIn(true, async () => {
      // Both modules are imported side by side when a directory sign-in needs them. A failed
      // import rejects the work just as a refused sign-in does, and so reaches the error text in
      // `signIn`.
      const [{ ssoApi }, { fromProtoSession }] = await Promise.all([
        import('@/lib/account/sso-api.ts'),
        import('@/lib/account/auth-api.ts'),
      ]);
      const credentials = { username, password: ldapPassword };
      // The session must be taken before the organisations are fetched for it. If either step
      // fails, the rest is skipped.
      await takeSession(fromProtoSession(await ssoApi.ldapAuth(directory.domain, credentials)));
      await useAuthStore.getState().fetchOrganizations();
    });
  };

  return (
    <AuthShell>
      <header className="mb-8">
        <BrandLogo />
        <h1 className="mt-8 font-semibold text-lg">{t('auth.loginPage.title')}</h1>
        <p className="mt-1 text-control text-muted-foreground">{t('auth.loginPage.subtitle')}</p>
      </header>
      <form ref={form} onSubmit={handleSubmit} className="flex flex-col gap-4">
        <FormError>{failure}</FormError>
        <div className="flex flex-col gap-2">
          {/* Beside the label, so that nothing moves while the user types the password. */}
          <div className="flex h-4 items-center justify-between">
            <Label htmlFor="email">{t('auth.loginPage.emailLabel')}</Label>
            {sso.checking && (
              <output className="flex items-center gap-2 text-muted-foreground text-xs">
                <Spinner size="sm" />
                {t('auth.sso.checking')}
              </output>
            )}
          </div>
          <Input
            id="email"
            type="email"
            required
            autoFocus
            autoComplete="username"
            placeholder={t('auth.loginPage.emailPlaceholder')}
            value={email}
            onChange={(event) => {
              setEmail(event.target.value);
              // Runs at each keystroke, whereas `settle` waits until the field is left: what was
              // found for one address must not be offered for another.
              sso.forget();
            }}
            onBlur={(event) => sso.settle(event.target.value)}
          />
        </div>
        {sso.configs.length > 0 && (
          <div ref={ssoBox}>
            <SSOSection
              ssoConfigs={sso.configs}
              onLdapSubmit={handleLdapSubmit}
              ldapLoading={saving && usesDirectory}
            />
          </div>
        )}
        {!enforced && (
          <>
            {sso.configs.length > 0 && <AuthDivider text={t('auth.sso.orUsePassword')} />}
            {/* The link is shown beside the label, but comes after the field in tab order. */}
            <div className="grid grid-cols-[1fr_auto] items-baseline gap-2">
              <Label htmlFor="password">{t('auth.loginPage.passwordLabel')}</Label>
              <div className="col-span-2 row-start-2">
                <Input
                  id="password"
                  type="password"
                  required
                  autoComplete="current-password"
                  placeholder={t('auth.loginPage.passwordPlaceholder')}
                  value={password}
                  onChange={(event) => setPassword(event.target.value)}
                />
              </div>
              <TextLink href="/forgot-password" className="col-start-2 row-start-1 text-xs">
                {t('auth.forgotPassword')}
              </TextLink>
            </div>
            <Button type="submit" className="mt-2 w-full" loading={(saving && !usesDirectory) || signedIn}>
              {t('auth.loginPage.signIn')}
            </Button>
          </>
        )}
      </form>
      {!enforced && (
        <>
          <AuthDivider text={t('auth.loginPage.orContinueWith')} />
          <OAuthButtons />
        </>
      )}
      <AuthFooterLine>
        {t('auth.loginPage.dontHaveAccount')}{' '}
        <TextLink href={registerUrlWithRedirect(redirect)}>{t('auth.loginPage.signUp')}</TextLink>
      </AuthFooterLine>
    </AuthShell>
  );
}
