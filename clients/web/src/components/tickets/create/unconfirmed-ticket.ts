// A new ticket whose request got no reply. The service may have created it, and then it must not be created again.
import { getTicketState } from '@corvantile/desktop-adapter/service-registry.ts';
import type { CachedTicket } from '@corvantile/state/ticket/ticket-records.ts';
import { isSameText } from '@/components/block-editor/document-versions.ts';
import { wasCreatedBefore } from '@/lib/requests/created-before.ts';
import { getSubTickets, listTickets } from '@/lib/tickets/ticket-client.ts';

export interface UnconfirmedTicket {
  title: string;
  content: string;
  parentTicketSlug?: string | undefined;
  /** The id of the newest ticket that was loaded when the request was sent; 0 if none was. */
  after: number;
  /** By this machine's clock. */
  sentAt: number;
}

/** To be called and stored right before the request. */
export function unconfirmedTicket(ticket: Omit<UnconfirmedTicket, 'after' | 'sentAt'>): UnconfirmedTicket {
  const known = getTicketState().cache.tickets.map(({ id }) => id);
  return { ...ticket, after: Math.max(0, ...known), sentAt: Date.now() };
}

function isSent(
  sent: UnconfirmedTicket,
  { id, title, content = '', created_at = '' }: CachedTicket,
): boolean {
  if (title !== sent.title || id <= sent.after || !isSameText(content, sent.content)) return false;
  return sent.after > 0 || !wasCreatedBefore(created_at, sent.sentAt);
}

/** Finds the ticket that the request has created. Rejects if the service can't be asked. */
export async function findSentTicket(
  orgSlug: string,
  sent: UnconfirmedTicket,
): Promise<CachedTicket | undefined> {
  const tickets = sent.parentTicketSlug
    ? await getSubTickets(orgSlug, sent.parentTicketSlug)
    : (await listTickets(orgSlug, { query: sent.title, limit: 50 })).items;
  return tickets.find((ticket) => isSent(sent, ticket));
}
