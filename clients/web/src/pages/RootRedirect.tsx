// The page of "/", where a window starts: leads to the sign-in, the activity that was left last (the workspace at first),
// or the creation of a first organisation.
import { Navigate } from 'react-router';
import { useIDEStore } from '@/lib/layout/ide-store.ts';
import { activityRoute } from '@/lib/navigation/activity-routes.ts';
import { readCurrentOrg, readOrganizations, useAuthStore } from '@/lib/session/auth-store.ts';

/** Where a window goes that was asked for no page. To be read once the session has been restored. */
export function homeRoute(): string {
  if (!useAuthStore.getState().isAuthenticated()) return '/login';
  const slug = (readCurrentOrg() ?? readOrganizations()[0])?.slug;
  return slug ? activityRoute(useIDEStore.getState().activeActivity, slug) : '/onboarding';
}

export function RootRedirect() {
  const route = useAuthStore((state) => (state._hasHydrated ? homeRoute() : undefined));
  return route ? <Navigate replace to={route} /> : null;
}
