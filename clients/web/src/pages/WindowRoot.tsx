// The root component of a window.
import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { RouterProvider } from 'react-router/dom';
import { AppProviders } from './AppProviders.tsx';
import { RootErrorBoundary } from './RootErrorBoundary.tsx';
import { router } from './router.tsx';

/**
 * Wraps the router in its providers and an error boundary. The query client lives outside the
 * component, so renders keep its cache; data counts as fresh for 60 seconds, and a failed query is
 * retried once.
 */
const queryClient = new QueryClient({ defaultOptions: { queries: { staleTime: 60_000, retry: 1 } } });

export function WindowRoot() {
  return (
    <RootErrorBoundary>
      <QueryClientProvider client={queryClient}>
        <AppProviders>
          <RouterProvider router={router} />
        </AppProviders>
      </QueryClientProvider>
    </RootErrorBoundary>
  );
}
