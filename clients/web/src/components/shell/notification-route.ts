// Where a notification leads.

/** A notification's link as a route: it may or may not begin with the organisation. */
export function notificationRoute(link: string, orgSlug: string): string {
  const path = link.startsWith('/') ? link : `/${link}`;
  return path === `/${orgSlug}` || path.startsWith(`/${orgSlug}/`) ? path : `/${orgSlug}${path}`;
}
