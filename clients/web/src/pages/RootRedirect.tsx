// The page of "/", where a window starts: leads to the sign-in, the activity that was left last (the workspace at first),
// or the creation of a first organisation.
import { Navigate } from 'react-router';
import { useIDEStore } from '@/lib/layout/ide-store.ts';
import {
  useAuthOrganizations,
  useAuthStore,
  useCurrentOrg,
  useIsAuthenticated,
} from '@/lib/session/auth-store.ts';

export function RootRedirect() {
  const hydrated = useAuthStore((state) => state._hasHydrated);
  const authenticated = useIsAuthenticated();
  const currentOrg = useCurrentOrg();
  const organizations = useAuthOrganizations();
  if (!hydrated) return null;
  if (!authenticated) return <Navigate replace to="/login" />;
  const slug = (currentOrg ?? organizations[0])?.slug;
  const activity = useIDEStore.getState().activeActivity || 'workspace';
  return <Navigate replace to={slug ? `/${slug}/${activity}` : '/onboarding'} />;
}
