// Guards the pop-out windows: without a session they go to the sign-in page, which brings the user back.
import type { ReactNode } from 'react';
import { Navigate, useLocation } from 'react-router';
import { CenteredSpinner } from '@/components/ui/Spinner.tsx';
import { loginUrlWithRedirect } from '@/lib/navigation/redirects.ts';
import { useAuthStore, useCurrentUser } from '@/lib/session/auth-store.ts';

export function RequireAuth({ children }: { children?: ReactNode }) {
  const hydrated = useAuthStore((state) => state._hasHydrated);
  const user = useCurrentUser();
  const { pathname, search, hash } = useLocation();
  if (!hydrated) return <CenteredSpinner />;
  if (!user) return <Navigate replace to={loginUrlWithRedirect(`${pathname || '/'}${search}${hash}`)} />;
  return children;
}
