// Tickets as they are kept: the message that clients get, and what belongs to it without being in it.
import { create } from '@bufbuild/protobuf';
import { type PodTicketInfo, PodTicketInfoSchema } from '@corvantile/schema/pod';
import {
  LabelSchema,
  type Ticket,
  TicketAssigneeSchema,
  TicketRepositorySchema,
} from '@corvantile/schema/ticket';
import { notFound } from '../frame/problem.ts';
import type { Store, StoredRecord } from '../frame/store.ts';
import { type OrganizationRecord, users } from './accounts.ts';
import { type RepositoryRecord, repositories } from './repositories.ts';

export interface TicketRecord extends Ticket {
  orgId: bigint;
  createdById: bigint;
  assigneeIds: bigint[];
  labelIds: bigint[];
  parentId?: bigint;
}

export interface LabelRecord extends StoredRecord {
  orgId: bigint;
  name: string;
  color: string;
  repositoryId?: bigint;
}

interface LastNumberRecord extends StoredRecord {
  orgId: bigint;
  prefix: string;
  last: number;
}

export const tickets = (store: Store) => store.collection<TicketRecord>('tickets');
export const labels = (store: Store) => store.collection<LabelRecord>('labels');

export function ticketBySlug(store: Store, orgId: bigint, slug: string): TicketRecord | undefined {
  return tickets(store).find((ticket) => ticket.slug === slug && ticket.orgId === orgId);
}

/** The ticket of that slug, or the refusal. */
export function ticketNamed(store: Store, orgId: bigint, slug: string): TicketRecord {
  const ticket = ticketBySlug(store, orgId, slug);
  if (!ticket) throw notFound(`Ticket "${slug}"`);
  return ticket;
}

/** The next number under the repository's prefix, or under the organisation's own; none is given twice. */
export function nextTicketNumber(
  store: Store,
  org: OrganizationRecord,
  repository?: RepositoryRecord,
): { number: number; slug: string } {
  const prefix = repository?.ticketPrefix || 'TASK';
  const numbers = store.collection<LastNumberRecord>('ticket_numbers');
  const record =
    numbers.find((candidate) => candidate.orgId === org.id && candidate.prefix === prefix) ??
    numbers.add({ orgId: org.id, prefix, last: 0 });
  const number = numbers.change(record.id, { last: record.last + 1 }).last;
  return { number, slug: `${prefix}-${number}` };
}

/** The ticket as its cards and its detail show it: with the labels, people and repository that it names. */
export function ticketMessage(store: Store, ticket: TicketRecord): Ticket {
  const repository = ticket.repositoryId && repositories(store).get(ticket.repositoryId);
  return {
    ...ticket,
    labels: ticket.labelIds.flatMap((id) => {
      const label = labels(store).get(id);
      return label ? [create(LabelSchema, { id, name: label.name, color: label.color })] : [];
    }),
    assignees: ticket.assigneeIds.flatMap((userId) => {
      const user = users(store).get(userId);
      if (!user) return [];
      const { name, username, avatarUrl } = user;
      return [create(TicketAssigneeSchema, { userId, user: { name, username, avatarUrl } })];
    }),
    repository: repository ? create(TicketRepositorySchema, { name: repository.name }) : undefined,
  };
}

/** The ticket as a pod's record names it. */
export function podTicketInfo({ id, slug, title }: TicketRecord): PodTicketInfo {
  return create(PodTicketInfoSchema, { id, slug, title });
}
