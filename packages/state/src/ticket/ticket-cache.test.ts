/*
 * Checks the ticket cache through its encoded messages: a test encodes a request or reply, hands
 * it to a cache and looks at the getters or at decoded bytes. Most tests start from `board()`,
 * which gives each its own cache, so a change in one can't reach another. The field test needs no
 * cache and sends a ticket through the two record converters instead.
 */
import { create, type MessageInitShape } from '@bufbuild/protobuf';
import { ReplaceCachedPodsRequestSchema } from '@corvantile/schema/pod_state';
import { BoardSchema, ListTicketsResponseSchema, TicketSchema } from '@corvantile/schema/ticket';
import {
  ApplyTicketDeletedEventRequestSchema,
  ApplyTicketStatusEventRequestSchema,
  FilterTicketsRequestSchema,
  FilterTicketsResponseSchema,
  SetCurrentTicketRequestSchema,
} from '@corvantile/schema/ticket_state';
import { expect, it } from 'vitest';
import { decodeMessage, encodeMessage } from '../messages/encoded.ts';
import { TicketCache } from './ticket-cache.ts';
import { cacheTicketToProto, ticketToCache } from './ticket-records.ts';

/**
 * API-2 has the word "login" in its content only and no repository, so it shows both what a search
 * leaves out and what repository 0 finds.
 */
const TICKETS: MessageInitShape<typeof TicketSchema>[] = [
  { slug: 'WEB-1', title: 'Login page', status: 'todo', priority: 'high', repositoryId: 3n },
  { slug: 'API-2', title: 'Tokens', status: 'todo', priority: 'low', content: 'for the login page' },
  { slug: 'WEB-3', title: 'Colours', status: 'done', priority: 'high', repositoryId: 4n },
];

function board(): TicketCache {
  const cache = new TicketCache();
  // A total of 40 with two tickets or one stands for a column of which only the first page was
  // read.
  const columns = ['todo', 'done'].map((status) => ({
    status,
    totalCount: 40n,
    tickets: TICKETS.filter((ticket) => ticket.status === status),
  }));
  // This also fills the flat list, column by column: WEB-1, API-2, WEB-3.
  cache.applyFetchedBoardColumns(encodeMessage(BoardSchema, { columns }));
  return cache;
}

it.each([
  [{ search: 'LOGIN' }, ['WEB-1']],
  [{ search: 'web-' }, ['WEB-1', 'WEB-3']],
  [{ repositoryIds: [0n] }, ['API-2']],
  [{ statuses: ['todo'], priorities: ['high'] }, ['WEB-1']],
  [{}, ['WEB-1', 'API-2', 'WEB-3']],
])('filters by %o', (filter, slugs) => {
  // 'LOGIN' finds WEB-1 by its title whatever the case, but not API-2, whose content isn't
  // searched.
  const reply = board().filterTickets(encodeMessage(FilterTicketsRequestSchema, filter));
  expect(decodeMessage(FilterTicketsResponseSchema, reply).tickets.map(({ slug }) => slug)).toEqual(slugs);
});

it('gives every field of a ticket back as a message', () => {
  const ticket = create(TicketSchema, {
    slug: 'WEB-1',
    title: 'Login page',
    repositoryId: 3n,
    id: 5n,
    number: 1,
    dueDate: '2030-01-01',
    estimate: 3,
    labels: [{ id: 1n, name: 'bug', color: '#ff0000' }],
    assignees: [{ userId: 7n, user: { name: 'Ada', username: 'ada', avatarUrl: 'https://a' } }],
    repository: { name: 'website' },
  });
  expect(cacheTicketToProto(ticketToCache(ticket))).toEqual(ticket);
  // A repository that is unset and one with id 0 must stay apart in the record, though the filter
  // treats them alike.
  expect(ticketToCache(create(TicketSchema, {})).repository_id).toBeUndefined();
  expect(ticketToCache(create(TicketSchema, { repositoryId: 0n })).repository_id).toBe(0);
});

it('moves a ticket in the list and in the open detail; the columns keep their counts', () => {
  const cache = board();
  cache.setCurrentTicket(encodeMessage(SetCurrentTicketRequestSchema, { ticket: TICKETS[0] }));
  const moved = { slug: 'WEB-1', status: 'done' };
  cache.applyTicketStatusEvent(encodeMessage(ApplyTicketStatusEventRequestSchema, moved));
  expect([cache.tickets[0]?.status, cache.currentTicket?.status]).toEqual(['done', 'done']);
  expect(cache.boardColumns[0]).toMatchObject({ total_count: 40, tickets: [{ status: 'todo' }, {}] });
});

it('forgets a deleted ticket everywhere', () => {
  const cache = board();
  cache.setCurrentTicket(encodeMessage(SetCurrentTicketRequestSchema, { ticket: TICKETS[0] }));
  cache.applyTicketDeletedEvent(encodeMessage(ApplyTicketDeletedEventRequestSchema, { slug: 'WEB-1' }));
  expect(cache.tickets).toHaveLength(2);
  expect(cache.boardColumns[0]?.tickets).toHaveLength(1);
  // With no ticket open the bytes are empty, not a message without a ticket.
  expect(cache.currentTicketBytes()).toHaveLength(0);
});

it('appends a page to its column and the list, and drops one whose column doesn’t exist', () => {
  const cache = board();
  const page = encodeMessage(ListTicketsResponseSchema, { items: [{ slug: 'NEW-1', status: 'todo' }] });
  cache.applyAppendedBoardColumnTickets('review', page);
  // There is no 'review' column, so even the flat list stays at three.
  expect(cache.tickets).toHaveLength(3);
  cache.applyAppendedBoardColumnTickets('todo', page);
  expect(cache.tickets).toHaveLength(4);
  expect(cache.boardColumns[0]?.tickets).toHaveLength(3);
});

it('gives the pods of a ticket', () => {
  const cache = board();
  cache.setTicketPods('WEB-1', '[{"pod_key":"p","runner_id":3}]');
  const pods = (slug: string) =>
    decodeMessage(ReplaceCachedPodsRequestSchema, cache.ticketPodsBytes(slug)).pods;
  // The JSON has no status, which the message gives as an empty text.
  expect(pods('WEB-1')).toMatchObject([{ podKey: 'p', status: '' }]);
  expect(pods('API-2')).toEqual([]);
});
