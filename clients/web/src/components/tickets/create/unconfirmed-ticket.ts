// A new ticket whose request had no answer. The service may have created it all the same: then it is not created again.
import { getTicketState } from '@corvantile/desktop-adapter/service-registry.ts';
import type { CachedTicket } from '@corvantile/state/ticket/ticket-records.ts';
import { isSameText } from '@/components/block-editor/document-versions.ts';
import { getSubTickets, listTickets } from '@/lib/tickets/ticket-client.ts';

export interface UnconfirmedTicket {
  title: string;
  content: string;
  parentTicketSlug?: string | undefined;
  /** The newest ticket that was known before it; 0 when none was loaded. */
  after: number;
  /** By this machine's clock. */
  sentAt: number;
}

/** The clocks of the service and of this machine may differ by so much. */
const CLOCK_DIFFERENCE_MS = 10 * 60_000;

export function aboutToSend(ticket: Omit<UnconfirmedTicket, 'after' | 'sentAt'>): UnconfirmedTicket {
  const known = getTicketState().cache.tickets.map(({ id }) => id);
  return { ...ticket, after: Math.max(0, ...known), sentAt: Date.now() };
}

function isSent(
  sent: UnconfirmedTicket,
  { id, title, content = '', created_at = '' }: CachedTicket,
): boolean {
  if (title !== sent.title || id <= sent.after || !isSameText(content, sent.content)) return false;
  return sent.after > 0 || !(Date.parse(created_at) < sent.sentAt - CLOCK_DIFFERENCE_MS);
}

/** The ticket that has become of it, if there is one. Rejects when the service can't tell. */
export async function findSentTicket(
  orgSlug: string,
  sent: UnconfirmedTicket,
): Promise<CachedTicket | undefined> {
  const tickets = sent.parentTicketSlug
    ? await getSubTickets(orgSlug, sent.parentTicketSlug)
    : (await listTickets(orgSlug, { query: sent.title, limit: 50 })).items;
  return tickets.find((ticket) => isSent(sent, ticket));
}
