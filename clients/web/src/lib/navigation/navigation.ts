// Navigation for all screens. A window's location is the part of its address after "#".
import { useCallback, useMemo, useRef } from 'react';
import { useLocation, useNavigate, useParams as useRouteParams } from 'react-router';

export interface NavigationOptions {
  /** Accepted for compatibility, without effect. */
  scroll?: boolean;
  /** For `push`: the former page is gone at once, not when the new one is ready. A click can't meet its links any more. */
  flushSync?: boolean;
}

export interface Router {
  /** An absolute path with an optional query, or only a query ("?tab=runners"), which keeps the current path. */
  push: (url: string, options?: NavigationOptions) => void;
  replace: (url: string, options?: NavigationOptions) => void;
  back: () => void;
  forward: () => void;
  /** Reloads the current location. */
  refresh: () => void;
  prefetch: (url: string) => void;
}

type Navigate = (url: string, options: { replace: boolean; flushSync?: boolean | undefined }) => void;

function currentPath(): string {
  return window.location.hash.slice(1).split(/[?#]/, 1)[0] || '/';
}

/** Completes `url` with the current path, if it is only a query. */
function locationOf(url: string): string {
  if (!url.startsWith('?')) return url;
  return url === '?' ? currentPath() : currentPath() + url;
}

/**
 * Adds a history entry for `url`. The router ignores navigation while it is still mounting; the address is then set
 * directly, and the router follows it.
 */
export function pushWithHashFallback(navigate: Navigate): Router['push'] {
  return (url, { flushSync } = {}) => {
    const location = locationOf(url);
    navigate(location, { replace: false, flushSync });
    if (window.location.hash !== `#${location}`) window.location.hash = location;
  };
}

/** Like `pushWithHashFallback`, but replaces the current history entry. */
export function replaceWithHashFallback(navigate: Navigate): (url: string) => void {
  return (url) => {
    const location = locationOf(url);
    navigate(location, { replace: true });
    if (window.location.hash === `#${location}`) return;
    const oldURL = window.location.href;
    window.history.replaceState(window.history.state, '', `#${location}`);
    // The router needs this event, which `replaceState` doesn't send.
    window.dispatchEvent(new PopStateEvent('popstate', { state: window.history.state }));
    window.dispatchEvent(new HashChangeEvent('hashchange', { oldURL, newURL: window.location.href }));
  };
}

/** Stable for the component's lifetime, so effects may depend on it. */
export function useRouter(): Router {
  const navigate = useNavigate();
  const latest = useRef(navigate);
  latest.current = navigate;
  return useMemo(() => {
    const go: Navigate = (url, options) => void latest.current(url, options);
    return {
      push: pushWithHashFallback(go),
      replace: replaceWithHashFallback(go),
      back: () => void latest.current(-1),
      forward: () => void latest.current(1),
      refresh: () => void latest.current(0),
      prefetch: () => {},
    };
  }, []);
}

/**
 * Redirects from the address for which the screen was rendered. If the user has navigated elsewhere meanwhile, it does
 * nothing, although the old screen is still shown for a moment. It changes with the address, so that effects run again.
 */
export function useRedirectFromHere(): (url: string) => void {
  const router = useRouter();
  const { pathname, search } = useLocation();
  return useCallback(
    (url) => {
      if (window.location.hash === `#${pathname}${search}`) router.replace(url);
    },
    [router, pathname, search],
  );
}

export function usePathname(): string {
  return useLocation().pathname;
}

/** The query of the current location, read-only. */
export function useSearchParams(): URLSearchParams {
  const { search } = useLocation();
  return useMemo(() => new URLSearchParams(search), [search]);
}

/** The named segments of the current route: `org`, `slug`, `id`, `podKey`, `token`. */
export function useParams(): Readonly<Record<string, string | undefined>> {
  return useRouteParams();
}
