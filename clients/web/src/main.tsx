// The window's start-up module: everything that a window does before its first screen, in this order.

import { createAccountServices } from '@corvantile/desktop-adapter/account-services.ts';
import { registerAccountServices, setPlatformInit } from '@corvantile/desktop-adapter/service-registry.ts';
import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { createRoot } from 'react-dom/client';
import { RouterProvider } from 'react-router';
import { loadMessages } from '@/lib/i18n/load-messages.ts';
import { getSavedLocale } from '@/lib/i18n/locales.ts';
import { bootstrapAuth } from '@/lib/session/bootstrap-auth.ts';
import { followOtherWindows } from '@/lib/session/follow-other-windows.ts';
import { receiveSignInLink } from '@/lib/session/sign-in-link.ts';
import { installConsoleCapture } from '@/lib/window/console-capture.ts';
import { markDesktopPlatform } from '@/lib/window/platform-classes.ts';
import { AppProviders } from '@/pages/AppProviders.tsx';
import { RootErrorBoundary } from '@/pages/RootErrorBoundary.tsx';
import { router } from '@/pages/router.tsx';

installConsoleCapture();
markDesktopPlatform();

const accounts = createAccountServices();
registerAccountServices(accounts);
// Most of the application's code. The sign-in page does without it; every other screen waits for it.
setPlatformInit(async () => {
  const { startPlatform } = await import('@/lib/window/start-platform.ts');
  startPlatform(accounts);
});
followOtherWindows();
// The first screen waits for these two, so they are under way before anything is drawn. It hears of their failures.
void loadMessages(getSavedLocale());
bootstrapAuth().catch(() => {});

const queryClient = new QueryClient({ defaultOptions: { queries: { staleTime: 60_000, retry: 1 } } });

window.desktopApi?.onOAuthCallback?.((link) => {
  const route = receiveSignInLink(link);
  if (route) void router.navigate(route, { replace: router.state.location.pathname === route });
  // Its query may carry a token, which has no place in the log.
  else console.error('[oauth] invalid deep link:', link.split('?', 1)[0]);
});

const root = document.getElementById('root');
if (!root) throw new Error('The page has no element "root" to draw into.');
createRoot(root).render(
  <RootErrorBoundary>
    <QueryClientProvider client={queryClient}>
      <AppProviders>
        <RouterProvider router={router} />
      </AppProviders>
    </QueryClientProvider>
  </RootErrorBoundary>,
);
