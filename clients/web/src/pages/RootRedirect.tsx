// The page of "/": leads to the sign-in, the user's workspace, or the creation of a first organisation.
import { Navigate } from 'react-router';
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
  return <Navigate replace to={slug ? `/${slug}/workspace` : '/onboarding'} />;
}
