// Guards the pop-out windows: without a session they go to the sign-in page, which brings the user back.
import { type ReactNode, useEffect } from 'react';
import { Navigate, useLocation } from 'react-router';
import { CenteredSpinner } from '@/components/ui/Spinner.tsx';
import { loginUrlWithRedirect } from '@/lib/navigation/redirects.ts';
import { useAuthStore, useCurrentUser } from '@/lib/session/auth-store.ts';

/** Who has used this window. For anybody else it starts afresh: what it has fetched is not theirs. */
let usedBy: number | undefined;

export function RequireAuth({ children }: { children?: ReactNode }) {
  const hydrated = useAuthStore((state) => state._hasHydrated);
  const user = useCurrentUser();
  const { pathname, search, hash } = useLocation();
  const isSomebodyElse = usedBy !== undefined && user !== null && user.id !== usedBy;
  useEffect(() => {
    if (isSomebodyElse) window.location.reload();
    else if (user) usedBy = user.id;
  }, [isSomebodyElse, user]);
  if (!hydrated || isSomebodyElse) return <CenteredSpinner />;
  if (!user) return <Navigate replace to={loginUrlWithRedirect(`${pathname || '/'}${search}${hash}`)} />;
  return children;
}
