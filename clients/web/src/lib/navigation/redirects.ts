// Makes sure that redirect targets from an address are pages of the application.

/** The path, if it is one inside the application. */
export function safeRedirectPath(raw: unknown): string | undefined {
  if (typeof raw !== 'string' || !raw.startsWith('/')) return undefined;
  return raw[1] === '/' || raw[1] === '\\' ? undefined : raw;
}

/** The sign-in page that returns to `target` afterwards. */
export function loginUrlWithRedirect(target: unknown): string {
  return withRedirect('/login', target);
}

/** The same for users without an account. */
export function registerUrlWithRedirect(target: unknown): string {
  return withRedirect('/register', target);
}

function withRedirect(page: string, target: unknown): string {
  const path = safeRedirectPath(target);
  return path ? `${page}?redirect=${encodeURIComponent(path)}` : page;
}
