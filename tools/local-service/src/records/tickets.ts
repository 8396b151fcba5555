// Tickets as they are kept: the message that clients get, and what belongs to it without being in it.
import { create } from '@bufbuild/protobuf';
import { type PodTicketInfo, PodTicketInfoSchema } from '@corvantile/schema/pod';
import type { Ticket } from '@corvantile/schema/ticket';
import type { Store } from '../frame/store.ts';

export interface TicketRecord extends Ticket {
  orgId: bigint;
  createdById: bigint;
  assigneeIds: bigint[];
  labelIds: bigint[];
  parentId?: bigint;
}

export const tickets = (store: Store) => store.collection<TicketRecord>('tickets');

export function ticketBySlug(store: Store, orgId: bigint, slug: string): TicketRecord | undefined {
  return tickets(store).find((ticket) => ticket.slug === slug && ticket.orgId === orgId);
}

/** The ticket as a pod's record names it. */
export function podTicketInfo({ id, slug, title }: TicketRecord): PodTicketInfo {
  return create(PodTicketInfoSchema, { id, slug, title });
}
