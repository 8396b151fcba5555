// The window's start-up module: everything that a window does before its first screen, in this order.

import { installRealtimeMirror } from '@corvantile/desktop-adapter/realtime-mirror.ts';
import { createDesktopServiceProvider } from '@corvantile/desktop-adapter/service-provider.ts';
import {
  markServiceReady,
  registerServiceProvider,
  setPlatformInit,
} from '@corvantile/desktop-adapter/service-registry.ts';
import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { createRoot } from 'react-dom/client';
import { RouterProvider } from 'react-router';
import { storeTicks } from '@/lib/realtime/store-ticks.ts';
import { followOtherWindows } from '@/lib/session/follow-other-windows.ts';
import { signInRoute } from '@/lib/session/sign-in-link.ts';
import { installConsoleCapture } from '@/lib/window/console-capture.ts';
import { markDesktopPlatform } from '@/lib/window/platform-classes.ts';
import { AppProviders } from '@/pages/AppProviders.tsx';
import { RootErrorBoundary } from '@/pages/RootErrorBoundary.tsx';
import { router } from '@/pages/router.tsx';

installConsoleCapture();
markDesktopPlatform();

// Runs when the first screen asks for the platform, before it shows anything.
setPlatformInit(async () => {
  registerServiceProvider(createDesktopServiceProvider());
  markServiceReady();
  installRealtimeMirror(storeTicks);
  followOtherWindows();
});

const queryClient = new QueryClient({ defaultOptions: { queries: { staleTime: 60_000, retry: 1 } } });

window.desktopApi?.onOAuthCallback?.((link) => {
  const route = signInRoute(link);
  if (route) void router.navigate(route);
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
