// Where tickets are shown: all of them, or one.
import { useCallback } from 'react';
import { useCurrentOrg } from '@/lib/session/auth-store.ts';

/** Gives the route of a ticket; without a slug that of the board and the list. */
export function useTicketAddress(): (slug?: string) => string {
  const org = useCurrentOrg()?.slug ?? '';
  return useCallback(
    (slug) => `/${org}/tickets${slug === undefined ? '' : `/${encodeURIComponent(slug)}`}`,
    [org],
  );
}
