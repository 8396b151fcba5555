// Takes over a sign-in that took place in the browser: its result stands in the query of the page's address.
import { useEffect, useRef, useState } from 'react';
import { userApi } from '@/lib/account/user-api.ts';
import { errorMessageOr } from '@/lib/errors/api-error.ts';
import { usePathname, useRouter, useSearchParams } from '@/lib/navigation/navigation.ts';
import { useAuthStore } from '@/lib/session/auth-store.ts';
import { findHome } from './after-sign-in.ts';
import { takeSession } from './take-session.ts';
import { useLeadOn } from './use-lead-on.ts';
import { rememberUse, wasUsed } from './used-sign-ins.ts';

const REDIRECT_MS = 1500;

export type OutsideSignIn =
  | { kind: 'loading' }
  | { kind: 'success'; home: string }
  | { kind: 'denied' }
  /** The provider's or the service's own code. */
  | { kind: 'refused'; code: string }
  | { kind: 'no-token' }
  /** There was a session, but it could not be taken over. */
  | { kind: 'failed'; message: string };

/** Until the service has said who it is. */
const NOBODY_YET = { id: 0, email: '', username: '' };

async function takeOver(query: URLSearchParams): Promise<OutsideSignIn> {
  const code = query.get('error');
  if (code) return code === 'access_denied' ? { kind: 'denied' } : { kind: 'refused', code };
  const token = query.get('token');
  if (!token) return { kind: 'no-token' };
  const refresh_token = query.get('refresh_token') ?? '';
  try {
    const isSignedIn = useAuthStore.getState().isAuthenticated();
    if (isSignedIn && (await wasUsed(token))) return { kind: 'success', home: await findHome() };
    await takeSession({ token, refresh_token, user: NOBODY_YET });
    const { user } = await userApi.getMe();
    await takeSession({ token, refresh_token, user });
    await rememberUse(token);
    return { kind: 'success', home: await findHome() };
  } catch (error) {
    await useAuthStore
      .getState()
      .logout()
      .catch((failure: unknown) => console.error('The half-begun session was not cleared:', failure));
    return { kind: 'failed', message: errorMessageOr(error, '') };
  }
}

/** Handles every result that arrives while the page is open, one after the other, and leaves after a success. */
export function useOutsideSignIn(): OutsideSignIn {
  const router = useRouter();
  const pathname = usePathname();
  const query = useSearchParams();
  const [state, setState] = useState<OutsideSignIn>({ kind: 'loading' });
  const handled = useRef<string>(undefined);
  const queue = useRef(Promise.resolve());

  useEffect(() => {
    const result = query.toString();
    if (result === handled.current) return;
    const wasEmptied = result === '' && handled.current !== undefined;
    handled.current = result;
    if (wasEmptied) return;
    // Tokens have no place in the history.
    if (result) router.replace(pathname);
    queue.current = queue.current.then(async () => {
      setState({ kind: 'loading' });
      setState(await takeOver(query));
    });
  }, [query, pathname, router]);

  useLeadOn(state.kind === 'success' && state.home, REDIRECT_MS);
  return state;
}
