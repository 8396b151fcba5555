// Where an organisation opens.
import { DEFAULT_BREAKPOINTS } from './use-breakpoint.ts';

/** Below this window width, in pixels, the shell for narrow windows shows. */
export const MOBILE_BREAKPOINT = DEFAULT_BREAKPOINTS.tablet;

export function getDefaultRoute(slug: string): string {
  const narrow = typeof window !== 'undefined' && window.innerWidth < MOBILE_BREAKPOINT;
  return narrow ? `/${slug}/channels` : `/${slug}/workspace`;
}
