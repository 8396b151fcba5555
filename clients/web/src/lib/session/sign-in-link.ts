// After a sign-in in the system's browser, a link with the application's own scheme brings the session back. Addresses are
// stored in history files, so the session isn't put into the page's address: the page takes it from here.
import { create } from 'zustand';

const CALLBACK_ROUTE = '/auth/callback';

/** The result from the last link, until a page takes it. */
const useArrivedSignIn = create<{ result: URLSearchParams | undefined }>()(() => ({ result: undefined }));

/** Returns the route for such a link, or undefined if it isn't a valid one. */
export function receiveSignInLink(link: string): string | undefined {
  const url = URL.parse(link);
  if (!url) return undefined;
  keepSignIn(url.searchParams);
  return CALLBACK_ROUTE;
}

export function keepSignIn(result: URLSearchParams | undefined): void {
  useArrivedSignIn.setState({ result });
}

export const useArrivedResult = () => useArrivedSignIn(({ result }) => result);

/** A sign-in that takes longer than this has to be confirmed by the user. */
const ON_ITS_WAY_MS = 10 * 60_000;
/** In storage that all windows share: the link reaches the primary window, even if another one opened the page. */
const STARTED_KEY = 'corvantile-sign-in-started';

export function rememberSignInStart(): void {
  localStorage.setItem(STARTED_KEY, String(Date.now()));
}

/** Whether this application has started a sign-in. True only once for each. */
export function takeSignInStart(): boolean {
  const waited = Date.now() - Number(localStorage.getItem(STARTED_KEY));
  localStorage.removeItem(STARTED_KEY);
  return waited >= 0 && waited < ON_ITS_WAY_MS;
}
