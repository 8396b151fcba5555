// Guards the pop-out windows: without a session they open the sign-in page, which returns to them.
import { type ReactNode, useEffect } from 'react';
import { Navigate, useLocation } from 'react-router';
import { CenteredSpinner } from '@/components/ui/Spinner.tsx';
import { loginUrlWithRedirect } from '@/lib/navigation/redirects.ts';
import { useAuthStore, useCurrentUser } from '@/lib/session/auth-store.ts';

/** The user of this window. It is reloaded for another one, since it has fetched the first user's data. */
let usedBy: number | undefined;

export function RequireAuth({ children }: { children?: ReactNode }) {
  const hydrated = useAuthStore((state) => state._hasHydrated);
  const user = useCurrentUser();
  const { pathname, search, hash } = useLocation();
  const isAnotherUser = usedBy !== undefined && user !== null && user.id !== usedBy;
  useEffect(() => {
    if (isAnotherUser) window.location.reload();
    else if (user) usedBy = user.id;
  }, [isAnotherUser, user]);
  if (!hydrated || isAnotherUser) return <CenteredSpinner />;
  if (!user) return <Navigate replace to={loginUrlWithRedirect(`${pathname || '/'}${search}${hash}`)} />;
  return children;
}
