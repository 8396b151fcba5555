// The page that a notification opens.

/** Converts a notification's link to a route. The link may or may not start with the organisation. */
export function notificationRoute(link: string, orgSlug: string): string {
  const path = link.startsWith('/') ? link : `/${link}`;
  return path === `/${orgSlug}` || path.startsWith(`/${orgSlug}/`) ? path : `/${orgSlug}${path}`;
}
