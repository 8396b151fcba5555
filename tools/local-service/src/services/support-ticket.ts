// Conversations between a user and the service's operators. A page of this service lets you answer as one of them.
import type { MessageInitShape } from '@bufbuild/protobuf';
import { type SupportTicketMessageSchema, SupportTicketService } from '@corvantile/schema/support_ticket';
import type { Backend, Service } from '../backend.ts';
import { page } from '../frame/paging.ts';
import { invalid, notFound, problem } from '../frame/problem.ts';
import type { Store, StoredRecord } from '../frame/store.ts';
import { escapeHtml, htmlPage, type WebRoute } from '../frame/web-route.ts';
import { users } from '../records/accounts.ts';
import { expectUpload, fileAddress } from '../records/uploads.ts';

interface SupportTicketRecord extends StoredRecord {
  userId: bigint;
  title: string;
  category: string;
  priority: string;
  /**
   * Starts as "open". An operator's answer makes it "in_progress" or "resolved", and a new message
   * of the user takes a resolved ticket back to "open". A closed ticket takes no more messages
   * from its user.
   */
  status: string;
  createdAt: string;
}

interface SupportMessageRecord extends StoredRecord {
  ticketId: bigint;
  content: string;
  /** Absent for a message of the operators. */
  userId?: bigint;
  createdAt: string;
}

interface AttachmentRecord extends StoredRecord {
  /**
   * Decides who may fetch the file: getAttachmentUrl goes from here to the ticket and its owner.
   */
  ticketId: bigint;
  /**
   * Decides where the file is shown: messageFor collects the attachments of a message by this id.
   */
  messageId: bigint;
  originalName: string;
  size: bigint;
  /**
   * The key under which the uploaded bytes lie in store.files, apart from the name that the user
   * gave the file.
   */
  storageKey: string;
}

const supportTickets = (store: Store) => store.collection<SupportTicketRecord>('support_tickets');
const messages = (store: Store) => store.collection<SupportMessageRecord>('support_messages');
const attachments = (store: Store) => store.collection<AttachmentRecord>('support_attachments');

const CATEGORIES = ['bug', 'feature_request', 'usage_question', 'account', 'other'];
const PRIORITIES = ['low', 'medium', 'high'];
/**
 * In bytes: 10 * 1024 * 1024 = 10,485,760.
 */
const LARGEST_FILE = 10 * 1024 * 1024;

/**
 * Users reach their conversations through the router and operators through the web routes, but
 * both sides work on the same three collections. Who wrote a message is told by its userId alone,
 * so each place that adds one has to set it or leave it out with care.
 */
export const supportTicketService: Service = {
  routes(router, backend) {
    const { store, access } = backend;
    // A ticket of somebody else is answered just like one that does not exist, so ids cannot be
    // probed. For an unknown id, ticket?.userId is undefined, which never equals a user's id, so
    // one comparison covers both cases.
    const ownTicket = (userId: bigint, id: bigint) => {
      const ticket = supportTickets(store).get(id);
      if (ticket?.userId !== userId) throw notFound('Support ticket');
      return ticket;
    };

    router.service(SupportTicketService, {
      listSupportTickets(request, context) {
        const user = access.user(context);
        const found = supportTickets(store).filter(
          ({ userId, status }) => userId === user.id && (!request.status || status === request.status),
        );
        // Reversing the store's order puts the newest ticket first, as long as the store keeps
        // records in the order of adding.
        return page(found.reverse(), request);
      },

      getSupportTicket({ id }, context) {
        const ticket = ownTicket(access.user(context).id, id);
        const found = messages(store).filter(({ ticketId }) => ticketId === id);
        return { ticket, messages: found.map((message) => messageFor(store, message)) };
      },

      createSupportTicket({ title, category, content, priority }, context) {
        const user = access.user(context);
        if (!title.trim() || !content.trim())
          throw invalid('A support ticket needs a title and a description');
        // Counts the title as it was sent, with the spaces at its ends that are trimmed off before
        // storing.
        if (title.length > 255) throw invalid('A title has at most 255 characters');
        if (!CATEGORIES.includes(category)) throw invalid(`"${category}" is no category`);
        if (!PRIORITIES.includes(priority)) throw invalid(`"${priority}" is no priority`);
        // One moment for both records, so the ticket and the message that opens it carry the same
        // time.
        const createdAt = new Date().toISOString();
        const ticket = supportTickets(store).add({
          userId: user.id,
          title: title.trim(),
          category,
          priority,
          status: 'open',
          createdAt,
        });
        // The description is kept as the first message, not on the ticket. The ticket has to be
        // added before it, because the message needs its id, and associateAttachments counts on
        // every ticket having this message.
        messages(store).add({ ticketId: ticket.id, userId: user.id, content, createdAt });
        return ticket;
      },

      addSupportTicketMessage({ ticketId, content }, context) {
        const user = access.user(context);
        const ticket = ownTicket(user.id, ticketId);
        if (ticket.status === 'closed') throw problem('FAILED_PRECONDITION', 'This support ticket is closed');
        if (!content.trim()) throw invalid('A message needs a text');
        // Writing again reopens a resolved ticket; one in progress keeps its status. This stands
        // after the check of the text, so an empty message reopens nothing.
        if (ticket.status === 'resolved') supportTickets(store).change(ticketId, { status: 'open' });
        const createdAt = new Date().toISOString();
        return messageFor(store, messages(store).add({ ticketId, userId: user.id, content, createdAt }));
      },

      presignAttachmentUpload({ ticketId, filename, size }, context) {
        // Called for its error only: nobody may announce an upload for a ticket that is not
        // theirs.
        ownTicket(access.user(context).id, ticketId);
        return expectUpload(backend, { filename, size }, LARGEST_FILE);
      },

      associateAttachments({ ticketId, attachments: entries }, context) {
        ownTicket(access.user(context).id, ticketId);
        const all = messages(store).filter((message) => message.ticketId === ticketId);
        // All entries are checked before the first one is stored. If the third of three was never
        // uploaded, the call fails and none of them is attached.
        for (const { storageKey, filename, messageId } of entries) {
          if (store.files.sizeOf(storageKey) === undefined) throw invalid(`"${filename}" was not uploaded`);
          // The message must belong to this very ticket; otherwise a file could be hung on another
          // user's conversation.
          if (messageId !== undefined && !all.some(({ id }) => id === messageId)) throw notFound('Message');
        }
        const items = entries.map(({ storageKey, filename, size, messageId }) =>
          attachments(store).add({
            ticketId,
            // Files of the ticket itself are shown with the message that opened it.
            messageId: messageId ?? all[0]!.id,
            originalName: filename,
            size,
            storageKey,
          }),
        );
        return { items };
      },

      getAttachmentUrl({ attachmentId }, context) {
        const user = access.user(context);
        const attachment = attachments(store).get(attachmentId);
        if (!attachment) throw notFound('Attachment');
        // The attachment's own ticket decides, since the request names no ticket.
        ownTicket(user.id, attachment.ticketId);
        return { url: fileAddress(backend.address, attachment.storageKey, attachment.originalName) };
      },
    });
  },

  web: operatorPages,

  seed({ store }, { owner, minutesAgo }) {
    // Ages are in minutes before now: 90_000 is 62.5 days. The talk must have at least one entry
    // and start with the oldest, because the ticket takes its creation time from the first.
    const add = (
      [title, category, priority, status]: [string, string, string, string],
      talk: [isAdminReply: boolean, content: string, age: number][],
    ) => {
      const createdAt = minutesAgo(talk[0]![2]);
      const ticket = supportTickets(store).add({
        userId: owner.id,
        title,
        category,
        priority,
        status,
        createdAt,
      });
      // For an operator's reply userId is left out altogether, as messageFor and the operators'
      // page recognise such a reply by its absence.
      for (const [isAdminReply, content, age] of talk) {
        messages(store).add({
          ticketId: ticket.id,
          content,
          createdAt: minutesAgo(age),
          ...(isAdminReply ? {} : { userId: owner.id }),
        });
      }
    };
    // The conversations are added from the oldest to the youngest, so the reversed lists show the
    // latest on top.
    add(
      ['Invoice shows the old address', 'account', 'low', 'closed'],
      [
        [false, 'Our office moved in spring. The invoice of May still has the old address.', 90_000],
        [true, 'Changed, and the invoice of May was sent again.', 88_500],
        [false, 'Thank you!', 88_000],
      ],
    );
    add(
      ['Can a loop wait for another one?', 'usage_question', 'medium', 'resolved'],
      [
        [
          false,
          'The nightly tests should start when the nightly build has ended, not at a fixed hour.',
          21_000,
        ],
        [
          true,
          'Give the build a callback URL that triggers the tests: see "API trigger" in the loop’s settings.',
          20_200,
        ],
      ],
    );
    add(
      ['Terminal loses colours after a resize', 'bug', 'high', 'in_progress'],
      [
        [
          false,
          'Split a pane while a full-screen program runs: the status line turns white until the next redraw.',
          3_100,
        ],
        [true, 'We can see it here too. Which program was it?', 2_600],
        [false, 'An editor and a process monitor, both.', 2_540],
      ],
    );
  },
};

/**
 * Turns a stored message into the one that clients get: its side follows from userId, the name is
 * looked up on each call, and the attachments are gathered by message id.
 */
function messageFor(
  store: Store,
  { id, content, userId, createdAt }: SupportMessageRecord,
): MessageInitShape<typeof SupportTicketMessageSchema> {
  const author = userId === undefined ? undefined : users(store).get(userId);
  return {
    id,
    content,
    isAdminReply: userId === undefined,
    user: author ? { name: author.name, email: author.email } : { name: 'Corvantile support' },
    createdAt,
    attachments: attachments(store).filter(({ messageId }) => messageId === id),
  };
}

/** The operators' side: every conversation, a box to answer and the state it is in. */
function operatorPages({ store }: Backend): WebRoute[] {
  // Title, status and texts pass through escapeHtml because they are put straight into markup.
  // Only the second button has a name, so the form carries status=resolved just when that one is
  // pressed.
  const article = (ticket: SupportTicketRecord) => {
    const talk = messages(store)
      .filter(({ ticketId }) => ticketId === ticket.id)
      .map(
        ({ userId, content }) =>
          `<p><b>${userId === undefined ? 'Support' : 'Customer'}</b> ${escapeHtml(content)}</p>`,
      );
    return `<article><h2>#${ticket.id} ${escapeHtml(ticket.title)}</h2><small>${escapeHtml(ticket.status)}</small>${talk.join('')}
<form method="post" action="/support/${ticket.id}"><input name="content" placeholder="Answer"> <button class="button">Send</button>
<button class="button" name="status" value="resolved">Send and resolve</button></form></article>`;
  };
  return [
    {
      method: 'GET',
      path: '/support',
      answer: () => htmlPage('Support tickets', supportTickets(store).all().reverse().map(article).join('')),
    },
    {
      method: 'POST',
      path: '/support/:id',
      async answer({ params, headers, body }) {
        // A request without this header goes on. An origin that does not parse, such as "null",
        // makes URL.parse return null, whose missing host equals no Host header, so it is refused.
        const origin = headers.get('origin');
        // A page elsewhere may not answer in the operators' name.
        if (origin && URL.parse(origin)?.host !== headers.get('host'))
          return new Response(null, { status: 403 });
        // The digits are tested first because BigInt throws on text such as "abc". A failed test
        // leaves false here, which ends in the same 404 as an unknown number.
        const ticket = /^\d+$/.test(params.id ?? '') && supportTickets(store).get(BigInt(params.id ?? 0));
        if (!ticket) return htmlPage('No such ticket', '<p><a href="/support">All tickets</a></p>', 404);
        const form = new URLSearchParams((await body()).toString());
        const content = form.get('content')?.trim();
        // With an empty box no message is added, yet the status still changes: "Send and resolve"
        // can settle a ticket without a word.
        if (content) {
          messages(store).add({ ticketId: ticket.id, content, createdAt: new Date().toISOString() });
        }
        supportTickets(store).change(ticket.id, {
          status: form.get('status') === 'resolved' ? 'resolved' : 'in_progress',
        });
        // 303 makes the browser fetch the list with GET, so reloading the page does not send the
        // answer twice.
        return new Response(null, { status: 303, headers: { location: '/support' } });
      },
    },
  ];
}
