// A link of our own scheme comes back from the system's browser after a sign-in there. It carries a session, and what
// stands in an address goes into the browser's history files: so the session waits here for the page that shows it.
import { create } from 'zustand';

const CALLBACK_ROUTE = '/auth/callback';

/** What the last link brought, until a page takes it. */
const useArrivedSignIn = create<{ result: URLSearchParams | undefined }>()(() => ({ result: undefined }));

/** Gives the route that such a link leads to; nothing when it isn't a link at all. */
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

/** Whoever opens a sign-in page comes back from it within this time, or is asked. */
const ON_ITS_WAY_MS = 10 * 60_000;
/** In a place that all windows share: the link reaches the primary one, whichever opened the page. */
const STARTED_KEY = 'corvantile-sign-in-started';

export function rememberSignInStart(): void {
  localStorage.setItem(STARTED_KEY, String(Date.now()));
}

/** Whether this application has asked for a sign-in. One that has come back counts no more. */
export function takeSignInStart(): boolean {
  const waited = Date.now() - Number(localStorage.getItem(STARTED_KEY));
  localStorage.removeItem(STARTED_KEY);
  return waited >= 0 && waited < ON_ITS_WAY_MS;
}
