// Guards the pages of organisations, the personal settings and the support pages: they are shown only to signed-in users,
// and only when the organisation in the address is the current one.
import { type ReactNode, useEffect } from 'react';
import { ResponsiveShell } from '@/components/shell/ResponsiveShell.tsx';
import { useAddressOrganization } from '@/components/shell/use-address-organization.ts';
import { useEventNotifications } from '@/components/shell/use-event-notifications.ts';
import { ErrorState } from '@/components/ui/ErrorState.tsx';
import { CenteredSpinner } from '@/components/ui/Spinner.tsx';
import { TooltipProvider } from '@/components/ui/Tooltip.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useRouter } from '@/lib/navigation/navigation.ts';
import { RealtimeProvider } from '@/lib/realtime/RealtimeProvider.tsx';
import { useAuthStore } from '@/lib/session/auth-store.ts';
import { useSessionGuard, useSessionKeepAlive } from '@/lib/session/use-session-keep-alive.ts';

/**
 * Chooses between an error screen, a spinner and the shell with the page, from the hydration of
 * the store, the session, and the state of the organisation in the address. The hooks stand before
 * the early returns, so they run in each of these cases; those for the organisation and the
 * notifications are told whether the user is signed in.
 */
export default function DashboardShell({ children }: { children?: ReactNode }) {
  const t = useTranslations();
  const router = useRouter();
  const hydrated = useAuthStore((state) => state._hasHydrated);
  const session = useSessionGuard();
  // Before hydration the session counts neither as signed in here nor as signed out in the effect
  // below, so an early value cannot cause a redirect.
  const signedIn = hydrated && session === 'signed-in';
  const organization = useAddressOrganization(signedIn);
  const onEvent = useEventNotifications(signedIn);
  useSessionKeepAlive();

  useEffect(() => {
    if (hydrated && session === 'signed-out') router.push('/login');
  }, [hydrated, session, router]);

  // Tested before the spinner, which would otherwise hide a failure whenever signedIn is false.
  if (organization === 'failed') {
    return (
      <ErrorState
        className="h-full"
        title={t('errors.unexpected')}
        retryLabel={t('errors.reload')}
        onRetry={() => window.location.reload()}
      />
    );
  }
  // This also covers the moment between signing out and arriving at the login page. Switching
  // organisations unmounts the shell, so the local state of its pages does not carry over.
  if (!signedIn || organization === 'switching') return <CenteredSpinner className="bg-background" />;
  return (
    <RealtimeProvider onEvent={onEvent}>
      <TooltipProvider>
        <ResponsiveShell>{children}</ResponsiveShell>
      </TooltipProvider>
    </RealtimeProvider>
  );
}
