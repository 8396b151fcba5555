// Keeps redirect targets that come in an address inside the application.

/** The text itself when it is a path inside the application, else nothing. */
export function safeRedirectPath(raw: unknown): string | undefined {
  if (typeof raw !== 'string' || !raw.startsWith('/')) return undefined;
  return raw[1] === '/' || raw[1] === '\\' ? undefined : raw;
}

/** The sign-in page that brings the user back to `target`. */
export function loginUrlWithRedirect(target: unknown): string {
  return withRedirect('/login', target);
}

/** The same for somebody who has no account yet. */
export function registerUrlWithRedirect(target: unknown): string {
  return withRedirect('/register', target);
}

function withRedirect(page: string, target: unknown): string {
  const path = safeRedirectPath(target);
  return path ? `${page}?redirect=${encodeURIComponent(path)}` : page;
}
