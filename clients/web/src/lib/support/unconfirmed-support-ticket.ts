// A new support ticket whose request got no reply. The service may have created it, and then it must not be created again.
import { wasCreatedBefore } from '@/lib/requests/created-before.ts';
import { getSupportTicketDetail, listSupportTickets, type NewSupportTicket } from './support-client.ts';

export interface UnconfirmedSupportTicket extends NewSupportTicket {
  /** By this machine's clock. */
  sentAt: number;
}

const isSame = (one: NewSupportTicket, other: NewSupportTicket) =>
  (['title', 'category', 'priority', 'content'] as const).every((field) => one[field] === other[field]);

/** Finds the ticket that the request has created, unless the user has changed the form since. Rejects if the service can't be asked. */
export async function findSentTicket(
  sent: UnconfirmedSupportTicket,
  now: NewSupportTicket,
): Promise<number | undefined> {
  if (!isSame(sent, now)) return undefined;
  const { items } = await listSupportTickets();
  for (const { id, title, category, priority, createdAt } of items) {
    if (wasCreatedBefore(createdAt, sent.sentAt)) continue;
    if (!isSame({ title, category, priority, content: sent.content }, sent)) continue;
    const { messages } = await getSupportTicketDetail(Number(id));
    if (messages[0]?.content.trim() === sent.content) return Number(id);
  }
  return undefined;
}
