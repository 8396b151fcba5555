// The page that opens with an organisation.
import { DEFAULT_BREAKPOINTS } from './use-breakpoint.ts';

/** Windows narrower than this, in pixels, have the mobile shell. */
export const MOBILE_BREAKPOINT = DEFAULT_BREAKPOINTS.tablet;

export function getDefaultRoute(slug: string): string {
  const narrow = typeof window !== 'undefined' && window.innerWidth < MOBILE_BREAKPOINT;
  return narrow ? `/${slug}/channels` : `/${slug}/workspace`;
}
