// The page of "/", where a window starts. It redirects to the sign-in page, to the last activity (at first the workspace),
// or to the onboarding.
import { Navigate } from 'react-router';
import { useIDEStore } from '@/lib/layout/ide-store.ts';
import { activityRoute } from '@/lib/navigation/activity-routes.ts';
import { readCurrentOrg, readOrganizations, useAuthStore } from '@/lib/session/auth-store.ts';

/** The start page of a window without an address. Call it only after the session has been restored. */
export function homeRoute(): string {
  if (!useAuthStore.getState().isAuthenticated()) return '/login';
  const slug = (readCurrentOrg() ?? readOrganizations()[0])?.slug;
  return slug ? activityRoute(useIDEStore.getState().activeActivity, slug) : '/onboarding';
}

export function RootRedirect() {
  const route = useAuthStore((state) => (state._hasHydrated ? homeRoute() : undefined));
  return route ? <Navigate replace to={route} /> : null;
}
