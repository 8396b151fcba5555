// Demonstration data: channels with a history, some of it unread.
import type { Backend } from '../backend.ts';
import { addMessage, type Sender } from '../channels/messages.ts';
import type { OrganizationRecord, UserRecord } from '../records/accounts.ts';
import { type ChannelRecord, channelMembers, channels, messagesOf } from '../records/channels.ts';
import { isLive, pods } from '../records/pods.ts';
import { ticketBySlug } from '../records/tickets.ts';
import type { DemoWorld } from './demo-world.ts';

/**
 * One channel with its members and its history, as addChannel reads it. Authors and members are
 * given by position or alias, and become records only when the channel is made.
 */
interface Example {
  name: string;
  description: string;
  /**
   * Left out, it is stored as an empty text.
   */
  document?: string;
  visibility?: 'private';
  isArchived?: boolean;
  /**
   * Pins the channel for the owner alone; the other members get it unpinned.
   */
  isPinned?: boolean;
  /**
   * The slug of a ticket in the channel's own organisation.
   */
  ticket?: string;
  /** Positions in the list of the demonstration's users, the creator first. */
  people: number[];
  /** Aliases of pods that joined. */
  pods?: string[];
  /** How many of the last messages the owner has not read. */
  unread?: number;
  /** The author (a user's position or a pod's alias) and the text, oldest first. */
  messages: [from: number | string, text: string][];
}

/**
 * The order sets the age: with seven entries the first is seven days old and the last one day. A
 * pod alias used as an author must also stand in pods, or its message is credited to the creator.
 */
const EXAMPLES: Example[] = [
  {
    name: 'general',
    description: 'Everything that concerns all of us',
    people: [0, 1, 2, 3, 4, 5, 6],
    isPinned: true,
    unread: 2,
    messages: [
      [0, 'Welcome to Harbor Labs! Introduce yourself here.'],
      [4, 'Hi, I am Aiko. I look after everything that people **see** and touch.'],
      [1, 'The office is closed on Monday. On call: @tomas'],
      [3, 'Noted :)'],
      [
        2,
        'The summer timetable is final:\n\n| Route | From | Crossings a day |\n|---|---|---:|\n| Northhaven – Skerry | 1 May | 6 |\n| Northhaven – Lanholm | 15 May | 4 |',
      ],
      [6, 'Great news: the port of Lanholm takes part in the pilot.'],
      [5, '@channel cake in the kitchen'],
    ],
  },
  {
    name: 'booking-web',
    description: 'The booking pages',
    document:
      '# booking-web\n\n- Staging follows `main`\n- Release on Tuesdays\n- Ask @aiko before changing colours\n\n## Links\n\n[Style guide](https://harbor.example/style)',
    people: [3, 0, 2, 4],
    pods: ['Seat map'],
    unread: 3,
    messages: [
      [3, 'I moved the deck plan to a pod of its own, it has the repository and the ticket.'],
      [
        'Seat map',
        'The decks endpoint returns rows without letters for two ships:\n\n```json\n{ "row": 14, "letter": null, "kind": "aisle" }\n```',
      ],
      [2, 'Those are the standing places on the *Kittiwake*. Leave them out.'],
      ['Seat map', 'Done. Seats without a letter are skipped, with a test.'],
      [
        4,
        'Can the seats be reached by keyboard? We said:\n1. Arrows move\n2. Space selects\n3. Escape goes back to the list',
      ],
      [3, 'Arrows work, the rest today.'],
      [4, '@mira could you look at the contrast of taken seats?'],
    ],
  },
  {
    name: 'fares-api',
    description: 'Prices, bookings, refunds',
    people: [1, 0, 2, 6],
    pods: ['Refund bug', 'Repeated bookings'],
    messages: [
      [1, 'Support has 14 refunds that went to the account instead of the card.'],
      [2, 'That is API-4. It only happens after a change of date.'],
      [0, 'I gave it to a pod, it joins here.'],
      [
        'Refund bug',
        'The payment reference is dropped when a booking changes its date. The refund then finds no card and uses the account.',
      ],
      [1, 'That explains all 14. Thank you!'],
    ],
  },
  {
    name: 'refunds-api-4',
    description: 'Around the ticket',
    ticket: 'API-4',
    people: [2, 0, 1],
    messages: [
      [2, 'Test card: ends in 4242, change the date once, then cancel.'],
      [0, 'Reproduced.'],
    ],
  },
  {
    name: 'on-call',
    description: 'Who watches, and what happened',
    visibility: 'private',
    people: [1, 0, 3],
    messages: [
      [3, 'Queue `receipts` stood still for 11 minutes, restarted.'],
      [1, 'Ticket for an alarm: OPS-3'],
    ],
  },
  {
    name: 'crew-app',
    description: 'Tickets, gates and scanners',
    people: [5, 2, 6],
    messages: [[5, 'The scanner works without a network now, please try it on the pier.']],
  },
  {
    name: 'winter-2025',
    description: 'Last season',
    isArchived: true,
    people: [0, 1, 2],
    messages: [[0, 'The season is over. Thanks, everybody!']],
  },
];

/**
 * Pods and tickets are looked up here, so they have to be seeded before. A pod that is not found
 * is left out without an error.
 */
export function seedChannels(backend: Backend, world: DemoWorld): void {
  const { org, people, otherOrg, colleague, owner } = world;
  for (const [index, example] of EXAMPLES.entries()) {
    // Keeps the order of example.people, on which addChannel relies to match positions with users.
    const members = example.people.map((position) => people[position]!);
    // The age in minutes: index 0 gives 7 * 1440 = 10080, index 6 gives 1440.
    addChannel(backend, world, org, members, example, (EXAMPLES.length - index) * 1440);
  }
  addLongHistory(backend, world);
  // The positions count within the member list of this call, so 0 is the colleague, who creates
  // the channel. One message with one unread leaves the owner with nothing read.
  addChannel(
    backend,
    world,
    otherOrg,
    [colleague, owner],
    {
      name: 'general',
      description: 'Paper, scissors and water',
      people: [0, 1],
      unread: 1,
      messages: [[0, 'The first boat floats.']],
    },
    900,
  );
}

/**
 * Adds the channel, then its messages, then the memberships, which come last because they point at
 * the last message read. members must not be empty and must run parallel to example.people. The
 * first member is the creator.
 */
function addChannel(
  backend: Backend,
  { minutesAgo, owner }: DemoWorld,
  org: OrganizationRecord,
  members: UserRecord[],
  example: Example,
  age: number,
): ChannelRecord {
  const { store } = backend;
  // Matches by organisation and alias among live pods. An alias without a match yields an empty
  // list, which flatMap drops.
  const joined = (example.pods ?? []).flatMap(
    (alias) => pods(store).find((pod) => pod.orgId === org.id && pod.alias === alias && isLive(pod)) ?? [],
  );
  const ticket = example.ticket ? ticketBySlug(store, org.id, example.ticket) : undefined;
  // The times keep a believable order: created at age + 60 minutes ago, joined at age + 50, and
  // the first message later than age. For crew-app, 2880 minutes old, that is 2940, 2930 and 1440.
  const channel = channels(store).add({
    orgId: org.id,
    name: example.name,
    description: example.description,
    document: example.document ?? '',
    ticketId: ticket?.id,
    ticketSlug: ticket?.slug ?? '',
    createdByPod: '',
    createdByUserId: members[0]!.id,
    visibility: example.visibility ?? 'public',
    isArchived: example.isArchived ?? false,
    podKeys: joined.map((pod) => pod.podKey),
    createdAt: minutesAgo(age + 60),
    updatedAt: minutesAgo(age),
  });

  // Holds the members by username. A mention of anyone else, or of the whole channel, finds no
  // entry here.
  const mentions = Object.fromEntries(
    members.map((user) => [user.username, { entityType: 'user', entityKey: String(user.id) }]),
  );
  // Keyed by the position in the example, not by the place in members. In booking-web, author 3 is
  // the first member.
  const everybody = new Map(members.map((user, position) => [example.people[position], user]));
  for (const [index, [from, source]] of example.messages.entries()) {
    // A number equals no alias, so messages from users find no pod here and go on to the lookup in
    // everybody.
    const pod = joined.find((candidate) => candidate.alias === from);
    const sender: Sender = pod ? { pod } : { user: everybody.get(from as number) ?? members[0]! };
    // Spreads the messages evenly and leaves a gap at both ends. With seven messages the shares
    // run from 7/8 down to 1/8, so in a channel of 10080 minutes the first is 8820 minutes old and
    // the last 1260.
    const share = (example.messages.length - index) / (example.messages.length + 1);
    addMessage(backend, channel, sender, {
      source,
      mentions,
      createdAt: minutesAgo(Math.round(age * share)),
    });
  }

  // Read only after the loop above, so that the new messages are in the list. The lookup below
  // counts from its end and takes the last as the newest.
  const ids = messagesOf(store, channel.id).map((message) => message.id);
  // The owner's mark stands before the unread messages: with 2 unread of 7, at(-3) picks the
  // fifth. For the others at(-1) picks the last, so they have read everything. Where the count
  // reaches past the beginning, the mark is 0n.
  for (const user of members) {
    channelMembers(store).add({
      channelId: channel.id,
      userId: user.id,
      role: user === members[0] ? 'creator' : 'member',
      isMuted: false,
      isPinned: user === owner && example.isPinned === true,
      lastReadId: ids.at(-1 - (user === owner ? (example.unread ?? 0) : 0)) ?? 0n,
      isMarkedUnread: false,
      joinedAt: minutesAgo(age + 50),
    });
  }
  return channel;
}

/** A channel with more messages than fit on its first pages. */
function addLongHistory(backend: Backend, world: DemoWorld): void {
  const topics = ['Deployed', 'Rolled back', 'Checked', 'Measured', 'Cleaned up'];
  const parts = [
    'the search',
    'the receipts',
    'the timetable',
    'the payment page',
    'the reports',
    'the login',
  ];
  // Worked out from the index, so each seeding gives the same texts. Index 8 is written by user 3
  // and reads "Measured the timetable, build 2308". Authors and verbs both repeat after five, so
  // each author keeps to one verb.
  const messages = Array.from({ length: 140 }, (_, index): [number, string] => [
    index % 5,
    `${topics[index % topics.length]} ${parts[(index * 7) % parts.length]}, build ${2300 + index}`,
  ]);
  // Must cover the positions 0 to 4, which are both the people listed below and the authors above.
  const members = world.people.slice(0, 5);
  // Thirty days shared among 140 messages puts them about five hours apart. Without unread, the
  // owner has read them all.
  addChannel(
    backend,
    world,
    world.org,
    members,
    { name: 'releases', description: 'What went out, and when', people: [0, 1, 2, 3, 4], messages },
    30 * 1440,
  );
}
