// The paths of the tickets page and of single tickets.
import { useCallback } from 'react';
import { useCurrentOrg } from '@/lib/session/auth-store.ts';

/** Returns the path of a ticket, or without a slug that of the tickets page. */
export function useTicketAddress(): (slug?: string) => string {
  const org = useCurrentOrg()?.slug ?? '';
  return useCallback(
    (slug) => `/${org}/tickets${slug === undefined ? '' : `/${encodeURIComponent(slug)}`}`,
    [org],
  );
}
