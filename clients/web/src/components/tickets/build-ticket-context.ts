// What the creation of a pod is told about the ticket that the pod is made for.
import type { CachedTicket } from '@corvantile/state/ticket/ticket-records.ts';
import { documentAsPlainText } from '@/components/block-editor/document-text.ts';
import type { TicketContext } from '@/components/pod-creation/ticket-context.ts';

/** Nothing for a ticket that the service has not numbered. */
export function buildTicketContext(ticket: CachedTicket, slug: string): TicketContext | undefined {
  if (!ticket.id) return undefined;
  return {
    id: ticket.id,
    slug,
    title: ticket.title ?? '',
    // The agent reads it, so it gets words, not the editor's data.
    description: documentAsPlainText(ticket.content) || undefined,
    repositoryId: ticket.repository_id ?? undefined,
  };
}
