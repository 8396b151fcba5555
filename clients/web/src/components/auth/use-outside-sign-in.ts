// Takes over a session from a sign-in in the browser. Such links can be forged: if the sign-in wasn't started here, the user
// has to accept the account before it replaces the current session. A failed sign-in changes nothing.
import { invoke } from '@corvantile/desktop-adapter/invoke.ts';
import { useEffect, useRef, useState } from 'react';
import { errorMessageOr } from '@/lib/errors/api-error.ts';
import { usePathname, useRouter, useSearchParams } from '@/lib/navigation/navigation.ts';
import { type CachedUser, readCurrentUser, useAuthStore } from '@/lib/session/auth-store.ts';
import { keepSignIn, takeSignInStart, useArrivedResult } from '@/lib/session/sign-in-link.ts';
import { findHome } from './after-sign-in.ts';
import { takeSession } from './take-session.ts';
import { useLeadOn } from './use-lead-on.ts';
import { rememberUse, wasUsed } from './used-sign-ins.ts';

const REDIRECT_MS = 1500;

export type OutsideSignIn =
  | { kind: 'loading' }
  /** The sign-in wasn't started here: only `accept` takes the session over. */
  | { kind: 'unasked'; user: CachedUser; accept: () => void }
  | { kind: 'success'; home: string }
  | { kind: 'denied' }
  /** The provider's or the service's own code. */
  | { kind: 'refused'; code: string }
  | { kind: 'no-token' }
  /** The session could not be taken over. */
  | { kind: 'failed'; message: string };

interface FoundSession {
  token: string;
  refresh_token: string;
  user: CachedUser;
}

async function begin(session: FoundSession): Promise<OutsideSignIn> {
  await takeSession(session);
  await rememberUse(session.token);
  return { kind: 'success', home: await findHome() };
}

async function judge(
  result: URLSearchParams,
  accept: (session: FoundSession) => void,
): Promise<OutsideSignIn> {
  const wasStartedHere = takeSignInStart();
  const code = result.get('error');
  if (code) return code === 'access_denied' ? { kind: 'denied' } : { kind: 'refused', code };
  const token = result.get('token');
  if (!token) return { kind: 'no-token' };
  const isSignedIn = useAuthStore.getState().isAuthenticated();
  if (isSignedIn && (await wasUsed(token))) return { kind: 'success', home: await findHome() };
  const user = (await invoke('session:accountOf', token)) as CachedUser;
  const session = { token, refresh_token: result.get('refresh_token') ?? '', user };
  // The link of a verification mail brings the account that has just registered here.
  const isPresentAccount = readCurrentUser()?.id === user.id;
  if (wasStartedHere || isPresentAccount) return begin(session);
  return { kind: 'unasked', user, accept: () => accept(session) };
}

const failed = (error: unknown): OutsideSignIn => ({ kind: 'failed', message: errorMessageOr(error, '') });

/** Handles all results that arrive while the page is open, one after another, and leaves the page after a success. */
export function useOutsideSignIn(): OutsideSignIn {
  const router = useRouter();
  const pathname = usePathname();
  const query = useSearchParams();
  const result = useArrivedResult();
  const [state, setState] = useState<OutsideSignIn>(() =>
    result || query.size > 0 ? { kind: 'loading' } : { kind: 'no-token' },
  );
  const queue = useRef(Promise.resolve());

  useEffect(() => {
    if (query.size === 0) return;
    // The service may also have redirected to this page. Tokens must not stay in the history.
    keepSignIn(query);
    router.replace(pathname);
  }, [query, pathname, router]);

  useEffect(() => {
    if (!result) return;
    keepSignIn(undefined);
    const work = (step: () => Promise<OutsideSignIn>) => {
      queue.current = queue.current.then(async () => {
        setState({ kind: 'loading' });
        setState(await step().catch(failed));
      });
    };
    work(() => judge(result, (session) => work(() => begin(session))));
  }, [result]);

  useLeadOn(state.kind === 'success' && state.home, REDIRECT_MS);
  return state;
}
