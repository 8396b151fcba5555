// The data and actions of the tickets page.
import type { CachedTicket } from '@corvantile/state/ticket/ticket-records.ts';
import { useCallback, useEffect, useState } from 'react';
import { toast } from 'sonner';
import { getLocalizedErrorMessage } from '@/lib/errors/api-error.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useRouter } from '@/lib/navigation/navigation.ts';
import { useFilteredTickets, useTicketStore, useTickets } from '@/lib/tickets/ticket-store.ts';
import { useTicketAddress } from './use-ticket-address.ts';

/**
 * Loads the tickets for the current view and gives the page its list, its states and its actions.
 * Tickets, view mode and load failures come from the shared store. The hook itself keeps only
 * whether the first load is over, the ticket picked for a pod, and the slugs whose status is being
 * changed.
 */
const NONE: ReadonlySet<string> = new Set();

export function useTicketsPage() {
  const t = useTranslations();
  const router = useRouter();
  const addressOf = useTicketAddress();
  const viewMode = useTicketStore((state) => state.viewMode);
  const failure = useTicketStore((state) => state.failures.list);
  const tickets = useFilteredTickets();
  // Counts the tickets before filtering, so a filter that matches nothing is neither loading nor a
  // failure.
  const isEmpty = useTickets().length === 0;
  const [loading, setLoading] = useState(true);
  const [podTicket, setPodTicket] = useState<CachedTicket>();
  const [movingSlugs, setMovingSlugs] = useState(NONE);

  // Changes with the view mode, which makes the effect below load again. `loading` never returns
  // to true, so a later load doesn't bring back the first loading state.
  const load = useCallback(async () => {
    const { fetchBoard, fetchTickets } = useTicketStore.getState();
    await (viewMode === 'board' ? fetchBoard : fetchTickets)();
    setLoading(false);
  }, [viewMode]);
  useEffect(() => void load(), [load]);

  const changeStatus = useCallback(
    async (slug: string, status: string) => {
      // Makes a new set each time, because React ignores an unchanged reference and `NONE` is
      // shared. Updating from the current value keeps other moves that are still running.
      setMovingSlugs((moving) => new Set(moving).add(slug));
      try {
        await useTicketStore.getState().updateTicketStatus(slug, status);
      } catch (failure) {
        console.error('Failed to update ticket status:', failure);
        toast.error(`${slug}: ${getLocalizedErrorMessage(failure, t, 'Failed to update status')}`);
      } finally {
        setMovingSlugs((moving) => new Set([...moving].filter((other) => other !== slug)));
      }
    },
    [t],
  );
  const openTicket = useCallback(
    (ticket: CachedTicket) => router.push(addressOf(ticket.slug)),
    [router, addressOf],
  );

  return {
    viewMode,
    tickets,
    /** There are no tickets yet, and some are being loaded. */
    loading: loading && isEmpty,
    /** Why no tickets could be loaded. */
    failure: !loading && isEmpty ? failure : undefined,
    load,
    podTicket,
    setPodTicket,
    movingSlugs,
    changeStatus,
    openTicket,
  };
}
