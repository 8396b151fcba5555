// What the dialog for a new pod needs to know about the ticket.
import type { CachedTicket } from '@corvantile/state/ticket/ticket-records.ts';
import { documentAsPlainText } from '@/components/block-editor/document-text.ts';
import type { TicketContext } from '@/components/pod-creation/ticket-context.ts';

/** Undefined for a ticket without an id. */
export function buildTicketContext(ticket: CachedTicket, slug: string): TicketContext | undefined {
  if (!ticket.id) return undefined;
  return {
    id: ticket.id,
    slug,
    title: ticket.title ?? '',
    // The agent gets plain text, not the editor's JSON.
    description: documentAsPlainText(ticket.content) || undefined,
    repositoryId: ticket.repository_id ?? undefined,
  };
}
