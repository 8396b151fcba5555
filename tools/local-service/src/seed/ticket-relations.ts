// Comments, commits and links of the demonstration tickets.
import { createHash } from 'node:crypto';
import { create } from '@bufbuild/protobuf';
import { CommentSchema, TicketCommitSchema } from '@corvantile/schema/ticket_relations';
import type { Backend } from '../backend.ts';
import type { UserRecord } from '../records/accounts.ts';
import { comments, commits, relations } from '../records/ticket-relations.ts';
import { ticketNamed } from '../records/tickets.ts';
import type { DemoWorld } from './demo-world.ts';

/**
 * Replies are remarks themselves, so a thread may nest to any depth. The number is the age in
 * minutes, not a time of day.
 */
type Remark = [username: string, text: string, minutesAgo: number, replies?: Remark[]];

/**
 * Keys are ticket slugs and must exist in the organisation when this is seeded. Ages fall from a
 * remark to its replies, 2900, 2820, 2790 in the first thread, so that no answer is older than its
 * question.
 */
const REMARKS: Record<string, Remark[]> = {
  'WEB-7': [
    [
      'tomas',
      'The decks of *Aurora* come without window seats. Is that the data or us?',
      2900,
      [
        ['priya', 'The data: the yard sends a correction on Friday.', 2820],
        ['tomas', 'Good, then I leave the picture for that ship.', 2790],
      ],
    ],
    [
      'mira',
      'Please show the draft to @aiko before it goes out, the contrast of taken seats worries me.',
      900,
    ],
    ['aiko', 'Seen it. 4.7 : 1 now, fine with me. ✅', 310],
  ],
  'API-4': [
    ['lena', 'Two more passengers wrote today. I told them Thursday.', 1500],
    ['priya', 'The fix is in review, the test of the provider’s sandbox still fails.', 260],
  ],
  'API-8': [['jonas', 'A day is enough: partners retry for at most an hour.', 3100]],
};

/**
 * Oldest first for each ticket, because the position alone decides the date of a commit.
 */
const COMMITS: Record<string, [username: string, message: string][]> = {
  'WEB-7': [
    ['tomas', 'Read decks and seats from the ship'],
    ['tomas', 'Make every seat a button'],
    ['priya', 'Keep the picture for ships without data'],
  ],
  'API-4': [['priya', 'Refund to the payment, not to the account']],
  'APP-2': [
    ['lena', 'Keep the next two crossings on the device'],
    ['lena', 'Report scans when the network is back'],
  ],
};

/**
 * Each link is stored once, in the direction written here, and no opposite entry is added. WEB-16
 * stays the source of its 'blocked_by' link to API-8.
 */
const LINKS: [source: string, type: string, target: string][] = [
  ['WEB-7', 'blocks', 'WEB-12'],
  ['API-8', 'relates_to', 'API-6'],
  ['API-4', 'relates_to', 'API-2'],
  ['WEB-16', 'blocked_by', 'API-8'],
];

/**
 * Needs the tickets in the store, since comments, commits and links all find theirs by slug. The
 * slugs follow from the order of the ticket rows, so a row inserted among them can hang these
 * remarks on another ticket.
 */
export function seedTicketRelations({ store }: Backend, { org, people, minutesAgo }: DemoWorld): void {
  // A misspelt username stops the seeding with an error instead of leaving a comment or commit
  // without an author.
  const named = (username: string): UserRecord => {
    const person = people.find((candidate) => candidate.username === username);
    if (!person) throw new Error(`Nobody is called "${username}"`);
    return person;
  };
  // Stores one remark and then calls itself for the replies. A remark at the top has no parentId.
  const remark = (
    ticketId: bigint,
    [username, content, age, replies = []]: Remark,
    parentId?: bigint,
  ): void => {
    const mentions = people
      .filter((person) => content.includes(`@${person.username}`))
      .map(({ id, username: name }) => ({ userId: id, username: name }));
    const createdAt = minutesAgo(age);
    const { id } = comments(store).add(
      create(CommentSchema, {
        ticketId,
        userId: named(username).id,
        content,
        parentId,
        mentions,
        createdAt,
        updatedAt: createdAt,
      }),
    );
    // Comes after the parent is stored, because each reply needs its id. Replies stay on the
    // ticket of the parent.
    for (const reply of replies) remark(ticketId, reply, id);
  };

  for (const [slug, remarks] of Object.entries(REMARKS)) {
    for (const each of remarks) remark(ticketNamed(store, org.id, slug).id, each);
  }
  for (const [slug, messages] of Object.entries(COMMITS)) {
    for (const [index, [username, commitMessage]] of messages.entries()) {
      const { name, email } = named(username);
      // The last commit is always 640 minutes old and each earlier one 640 more. The three of
      // WEB-7 come out at 1920, 1280 and 640 minutes.
      const committedAt = minutesAgo((messages.length - index) * 640);
      // The hash is taken from the message alone, which gives 40 hex digits that stay the same at
      // every start. Two commits with the same message would share it, so messages should differ.
      commits(store).add(
        create(TicketCommitSchema, {
          ticketId: ticketNamed(store, org.id, slug).id,
          commitSha: createHash('sha1').update(commitMessage).digest('hex'),
          commitMessage,
          authorName: name,
          authorEmail: email,
          committedAt,
          createdAt: committedAt,
        }),
      );
    }
  }
  for (const [source, relationType, target] of LINKS) {
    // Both ends are resolved to ids before the link is stored. The type is copied as written,
    // without a check here.
    relations(store).add({
      sourceTicketId: ticketNamed(store, org.id, source).id,
      targetTicketId: ticketNamed(store, org.id, target).id,
      relationType,
      createdAt: minutesAgo(4000),
    });
  }
}
