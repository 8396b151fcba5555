// Keeps redirect targets that come in an address inside the application.

/** The text itself when it is a path inside the application, else nothing. */
export function safeRedirectPath(raw: unknown): string | undefined {
  if (typeof raw !== 'string' || !raw.startsWith('/')) return undefined;
  return raw[1] === '/' || raw[1] === '\\' ? undefined : raw;
}

/** The sign-in page that brings the user back to `target`. */
export function loginUrlWithRedirect(target: unknown): string {
  const path = safeRedirectPath(target);
  return path ? `/login?redirect=${encodeURIComponent(path)}` : '/login';
}
