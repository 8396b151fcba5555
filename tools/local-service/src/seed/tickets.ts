// The demonstration tickets: a board with something in every column, one of them longer than its first page.
import { create } from '@bufbuild/protobuf';
import { TicketSchema } from '@corvantile/schema/ticket';
import type { Backend } from '../backend.ts';
import type { OrganizationRecord } from '../records/accounts.ts';
import { mergeRequests, repositories } from '../records/repositories.ts';
import { labels, nextTicketNumber, type TicketRecord, ticketBySlug, tickets } from '../records/tickets.ts';
import type { DemoWorld } from './demo-world.ts';

/**
 * Rows refer to these names. A row with a name that is not listed here gets no label, and no error
 * is raised.
 */
const LABELS: [name: string, color: string][] = [
  ['bug', '#dc2626'],
  ['feature', '#2563eb'],
  ['performance', '#d97706'],
  ['accessibility', '#7c3aed'],
  ['security', '#be123c'],
  ['docs', '#0d9488'],
  ['tech debt', '#64748b'],
];

/**
 * The first two values count as not begun when a ticket is seeded; the other three bring an
 * estimate and a start date.
 */
type Status = 'backlog' | 'todo' | 'in_progress' | 'in_review' | 'done';
type Priority = 'none' | 'low' | 'medium' | 'high' | 'urgent';
/**
 * An empty prefix means a ticket without a repository. The last value is a position in the people
 * of the demonstration world, not a user id.
 */
type Row = [prefix: string, title: string, status: Status, priority: Priority, label: string, person: number];

/** Oldest first, so that the numbers come out as the merge requests name them. */
const ROWS: Row[] = [
  ['WEB', 'Let passengers change the language on every page', 'done', 'medium', 'feature', 2],
  ['API', 'Accept bookings for several ships in one order', 'done', 'high', 'feature', 1],
  ['WEB', 'Show the crossing’s duration beside its departure', 'done', 'low', 'feature', 4],
  ['OPS', 'Rotate the keys of the payment provider', 'done', 'urgent', 'security', 1],
  ['WEB', 'Fares are off by a cent when a child is added', 'done', 'high', 'bug', 3],
  ['API', 'Keep one currency from the search to the receipt', 'done', 'high', 'bug', 2],
  ['APP', 'Sign crew members in with their staff card', 'done', 'medium', 'feature', 5],
  ['WEB', 'The calendar starts the week on Sunday everywhere', 'done', 'low', 'bug', 4],
  ['API', 'Answer a search in under 200 ms at the 95th percentile', 'done', 'high', 'performance', 1],
  ['WEB', 'Replace the hand-made date picker', 'done', 'medium', 'tech debt', 3],
  ['OPS', 'Back up the booking database every hour', 'done', 'high', 'security', 6],
  ['WEB', 'Buttons have no visible focus in the dark theme', 'done', 'medium', 'accessibility', 4],
  ['API', 'Refund to the card that paid, not to the account', 'in_review', 'urgent', 'bug', 2],
  ['WEB', 'Draw the deck plan from the ship’s own data', 'in_progress', 'high', 'feature', 3],
  ['APP', 'Scan tickets without a network', 'in_review', 'high', 'feature', 5],
  ['API', 'Write down how partners test against the sandbox', 'done', 'low', 'docs', 6],
  ['WEB', 'Send the receipt again from the booking page', 'done', 'low', 'feature', 2],
  ['WEB', 'Screen readers read the price twice', 'todo', 'medium', 'accessibility', 4],
  ['API', 'Cancel a booking when its payment times out', 'in_progress', 'high', 'bug', 1],
  ['OPS', 'Tell the on-call person when a queue stops moving', 'in_progress', 'medium', 'feature', 6],
  ['WEB', 'Take the old checkout out of the bundle', 'done', 'low', 'tech debt', 3],
  ['API', 'Deliver webhooks again after a partner was down', 'todo', 'high', 'feature', 2],
  ['WEB', 'Keep timetables for offline use', 'in_review', 'medium', 'performance', 3],
  ['API', 'Make repeated booking requests harmless', 'in_progress', 'urgent', 'bug', 1],
  ['APP', 'Count passengers by deck, live', 'todo', 'medium', 'feature', 5],
  ['WEB', 'The seat map jumps when prices arrive', 'todo', 'medium', 'bug', 3],
  ['OPS', 'Upgrade the database before its support ends', 'todo', 'high', 'tech debt', 6],
  ['WEB', 'Offer the next crossing when one is full', 'todo', 'high', 'feature', 2],
  ['API', 'Limit searches per partner, with a clear answer', 'todo', 'medium', 'security', 1],
  ['WEB', 'Long ship names break the header on phones', 'todo', 'low', 'bug', 4],
  ['APP', 'Warn when a gate closes in five minutes', 'todo', 'medium', 'feature', 5],
  ['WEB', 'Show a vehicle’s price before its length is known', 'todo', 'medium', 'feature', 3],
  ['API', 'Explain every refusal with a code', 'todo', 'low', 'docs', 6],
  ['WEB', 'Group bookings lose the last passenger on reload', 'todo', 'urgent', 'bug', 2],
  ['OPS', 'Measure what a crossing costs us to sell', 'todo', 'low', 'feature', 6],
  ['WEB', 'Remember the home port', 'todo', 'low', 'feature', 4],
  ['API', 'Split the fares module: it knows about ships', 'todo', 'medium', 'tech debt', 1],
  ['WEB', 'Test the checkout with the keyboard alone', 'todo', 'medium', 'accessibility', 4],
  ['APP', 'The scanner’s torch stays on in the background', 'todo', 'high', 'bug', 5],
  ['WEB', 'Print boarding passes on a single page', 'todo', 'low', 'feature', 2],
  ['API', 'Search by port names in the traveller’s language', 'todo', 'medium', 'feature', 3],
  ['WEB', 'Images of cabins load before anybody sees them', 'todo', 'medium', 'performance', 3],
  ['OPS', 'Try the disaster plan on a quiet Sunday', 'todo', 'medium', 'security', 6],
  ['API', 'Return the weather with a crossing', 'backlog', 'none', 'feature', 2],
  ['WEB', 'A map of all routes', 'backlog', 'low', 'feature', 4],
  ['WEB', 'Gift vouchers', 'backlog', 'none', 'feature', 3],
  ['APP', 'Dark theme for the bridge at night', 'backlog', 'low', 'feature', 5],
  ['API', 'Season tickets', 'backlog', 'medium', 'feature', 1],
  ['WEB', 'Ask for feedback the day after a crossing', 'backlog', 'none', 'feature', 2],
  ['OPS', 'Move the reports to their own machine', 'backlog', 'low', 'performance', 6],
  ['WEB', 'Compare two crossings side by side', 'backlog', 'none', 'feature', 4],
  ['', 'Plan the summer release', 'in_progress', 'medium', 'docs', 0],
  ['', 'Choose the port for the pilot', 'backlog', 'none', 'feature', 0],
];

/**
 * Keys must equal the titles in ROWS letter by letter, the curved apostrophe included. A title
 * that finds nothing here gives a ticket with empty content, so a typing error goes unnoticed.
 */
const CONTENT: Record<string, string> = {
  'Draw the deck plan from the ship’s own data':
    'The deck plan is a picture today, so a seat that moves needs a designer.\n\n## What we want\n\n- Read decks and seats from `GET /ships/:id/decks`\n- Keep the picture for ships without data\n- Seats are buttons: keyboard and screen reader work\n\n```ts\ninterface Seat { row: number; letter: string; kind: "window" | "aisle" }\n```\n\n@priya has the data of the three new ships.',
  'Refund to the card that paid, not to the account':
    'Refunds go to the customer’s **account credit** when the booking was changed once. They must go to the card.\n\n1. Book, pay by card\n2. Change the date\n3. Cancel: the money is credited to the account\n\nSupport has 14 cases since Monday.',
  'Make repeated booking requests harmless':
    'A phone that loses its network repeats the request, and two cabins are booked.\n\nTake an `Idempotency-Key` header, keep the first answer for a day and return it again.',
  'Scan tickets without a network':
    'Gates on the islands have no network for minutes. The app keeps the list of the next two crossings and reports what it scanned later.',
  'Plan the summer release':
    '- [x] Scope\n- [x] Dates with the ports\n- [ ] Freeze the API\n- [ ] Rehearse the rollout',
};

/**
 * Works in steps that build on each other: labels, then tickets, then the parent of some tickets,
 * then the links from merge requests. Repositories must be there already, or the tickets find none
 * and no merge request is linked.
 */
export function seedTickets({ store }: Backend, world: DemoWorld): void {
  const { org, otherOrg, people, colleague, minutesAgo } = world;
  // Tickets store label ids while the rows carry names, so the labels are created first and their
  // new ids kept by name.
  const labelIds = new Map(
    LABELS.map(([name, color]) => [name, labels(store).add({ orgId: org.id, name, color }).id]),
  );
  // Age is in minutes, and the later dates are fractions of it, which keeps them in order. "Choose
  // the paper" with age 9000 was started 5400 minutes ago, completed 2700 and last updated 1800.
  const add = (
    owner: OrganizationRecord,
    [prefix, title, status, priority, label, person]: Row,
    age: number,
  ) => {
    // The check for an empty prefix matters: mira-notes has an empty one too, and without the
    // check the two rows that have no prefix would be filed under that repository. The
    // organisation is compared as well, so a prefix counts only within its owner.
    const repository = repositories(store).find(
      (candidate) => candidate.organizationId === owner.id && candidate.ticketPrefix === prefix && !!prefix,
    );
    // Numbers follow the order of the calls. The deck plan is the seventh WEB row and has to
    // become WEB-7, the key that a merge request and the seeded comments use.
    const { number, slug } = nextTicketNumber(store, owner, repository);
    // Rows of the other organisation ignore their person and go to the colleague. A position
    // beyond the list of people gives undefined, which leaves the ticket unassigned further down.
    const assignee = owner === org ? people[person] : colleague;
    // The labels above were created for the first organisation only, so tickets of the other one
    // carry none.
    const labelId = owner === org ? labelIds.get(label) : undefined;
    // A finished ticket counts as under way too, so it keeps its estimate and start date next to
    // its completion date.
    const isUnderWay = status !== 'backlog' && status !== 'todo';
    // Estimates run from 1 to 5 by ticket number: number 7 gives 1 + 7 % 5 = 3. A negative
    // argument to minutesAgo lies ahead, so urgent tickets are due in three days, finished ones
    // included.
    const message = create(TicketSchema, {
      number,
      slug,
      title,
      content: CONTENT[title] ?? '',
      status,
      priority,
      repositoryId: repository?.id,
      estimate: isUnderWay ? 1 + (number % 5) : undefined,
      dueDate: priority === 'urgent' ? minutesAgo(-3 * 1440) : undefined,
      startedAt: isUnderWay ? minutesAgo(age * 0.6) : undefined,
      completedAt: status === 'done' ? minutesAgo(age * 0.3) : undefined,
      createdAt: minutesAgo(age),
      updatedAt: minutesAgo(isUnderWay ? age * 0.2 : age),
    });
    // Adds what refers to other records. The creator goes round the people by ticket number, and a
    // ticket in the backlog has no assignee even though its row names a person.
    return tickets(store).add({
      ...message,
      orgId: owner.id,
      createdById: (people[number % people.length] ?? colleague).id,
      assigneeIds: assignee && status !== 'backlog' ? [assignee.id] : [],
      labelIds: labelId === undefined ? [] : [labelId],
    });
  };
  // The first of the 53 rows is 53 * 1300 + 90 = 68990 minutes old, about 48 days, and the last
  // 1390. Adding a row at the end makes all earlier tickets 1300 minutes older.
  for (const [index, row] of ROWS.entries()) add(org, row, (ROWS.length - index) * 1300 + 90);
  // These two have an age of their own and stand outside ROWS, so they leave the dates of the main
  // board alone.
  add(otherOrg, ['SITE', 'Fold the first boat', 'in_progress', 'medium', '', 0], 4000);
  add(otherOrg, ['SITE', 'Choose the paper', 'done', 'low', '', 0], 9000);

  // Possible only after all rows are stored, because parent and children are found by title.
  nest(ticketTitled('Plan the summer release'), [
    'Draw the deck plan from the ship’s own data',
    'Keep timetables for offline use',
    'Replace the hand-made date picker',
  ]);
  // Fills in the ticketId that the repository seed left out. A merge request whose title has no
  // key, or a key without a ticket, is left as it is.
  for (const request of mergeRequests(store).all()) {
    // Only a key at the very start counts, in capitals: "WEB-11: Keep timetables for offline use"
    // gives WEB-11, and "Try the new bundler" gives undefined, which skips the lookup.
    const slug = /^[A-Z]+-\d+/.exec(request.title)?.[0];
    const ticket = slug && ticketBySlug(store, org.id, slug);
    if (ticket) mergeRequests(store).change(request.id, { ticketId: ticket.id });
  }

  // Throws when a title has changed in ROWS but not in the calls above, so that a child cannot
  // silently go missing. Takes the first match over all organisations.
  function ticketTitled(title: string): TicketRecord {
    const ticket = tickets(store).find((candidate) => candidate.title === title);
    if (!ticket) throw new Error(`No demonstration ticket "${title}"`);
    return ticket;
  }
  // The relation is kept on the child alone; the parent record is not changed.
  function nest(parent: TicketRecord, titles: string[]): void {
    for (const title of titles) tickets(store).change(ticketTitled(title).id, { parentId: parent.id });
  }
}
