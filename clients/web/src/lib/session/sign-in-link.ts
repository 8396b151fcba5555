// A link of our own scheme comes back from the system's browser after a sign-in there.

/** The route that such a link leads to; nothing when it isn't a link at all. */
export function signInRoute(link: string): string | undefined {
  const url = URL.parse(link);
  return url ? `/auth/callback${url.search}` : undefined;
}
