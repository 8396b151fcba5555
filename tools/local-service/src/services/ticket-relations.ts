// What belongs to a ticket: relations to other tickets, commits, merge requests and comments.
import { create, type MessageInitShape } from '@bufbuild/protobuf';
import {
  type CommentMention,
  CommentMentionSchema,
  CommentSchema,
  TicketCommitSchema,
  TicketRelationsService,
} from '@corvantile/schema/ticket_relations';
import type { Service } from '../backend.ts';
import { page } from '../frame/paging.ts';
import { invalid, notFound, problem } from '../frame/problem.ts';
import type { Store } from '../frame/store.ts';
import { memberships, users } from '../records/accounts.ts';
import { notify } from '../records/notifications.ts';
import { mergeRequests } from '../records/repositories.ts';
import {
  type CommentRecord,
  comments,
  commits,
  type RelationRecord,
  relations,
} from '../records/ticket-relations.ts';
import { type TicketRecord, ticketNamed, tickets } from '../records/tickets.ts';
import { seedTicketRelations } from '../seed/ticket-relations.ts';

/** Each kind with the one that the other ticket sees. */
const SEEN_FROM_THERE: ReadonlyMap<string, string> = new Map([
  ['blocks', 'blocked_by'],
  ['blocked_by', 'blocks'],
  ['relates_to', 'relates_to'],
  ['duplicates', 'duplicates'],
]);

/**
 * Every method first finds the organization through access.member and then the ticket by its slug
 * within it. Relations, commits and comments named by a bare id are compared with that ticket
 * before use, so an id from elsewhere is of no help. Each change ends with touched, which lets
 * open windows load the ticket again.
 */
export const ticketRelationsService: Service = {
  routes(router, backend) {
    const { store, access, events } = backend;
    /** Windows that show the ticket load what was added to it. */
    const touched = (ticket: TicketRecord) =>
      events.publish(ticket.orgId, 'ticket:updated', { slug: ticket.slug, status: ticket.status });

    router.service(TicketRelationsService, {
      listRelations(request, context) {
        const { org } = access.member(context, request.orgSlug);
        const ticket = ticketNamed(store, org.id, request.ticketSlug);
        return {
          items: relations(store)
            .filter(concerns(ticket))
            .map((relation) => seenFrom(store, ticket, relation)),
        };
      },

      createRelation(request, context) {
        const { org } = access.member(context, request.orgSlug);
        const source = ticketNamed(store, org.id, request.ticketSlug);
        const target = ticketNamed(store, org.id, request.targetTicketSlug);
        // Has to come before the search for an existing relation: with the same ticket on both
        // ends, any relation of it would look like a duplicate.
        if (source.id === target.id) throw invalid('A ticket cannot relate to itself');
        // Keeps unknown kinds out of the store, so that seenFrom finds a counterpart for each
        // relation created here.
        if (!SEEN_FROM_THERE.has(request.relationType)) {
          throw invalid(
            `"${request.relationType}" is no relation: use ${[...SEEN_FROM_THERE.keys()].join(', ')}`,
          );
        }
        // Two tickets have at most one relation, whatever its kind or direction. If A blocks B,
        // then "B relates_to A" is refused as well, because concerns looks at both ends.
        if (relations(store).filter(concerns(source)).some(concerns(target))) {
          throw problem('ALREADY_EXISTS', `${source.slug} and ${target.slug} are related already`);
        }
        // Stored once, as seen from the source. The view of the other ticket is worked out on
        // reading, so there is no second record to keep in step.
        const relation = relations(store).add({
          sourceTicketId: source.id,
          targetTicketId: target.id,
          relationType: request.relationType,
          createdAt: new Date().toISOString(),
        });
        // The relation shows on both tickets, so the windows of both are told.
        touched(source);
        touched(target);
        return seenFrom(store, source, relation);
      },

      deleteRelation(request, context) {
        const { org } = access.member(context, request.orgSlug);
        const ticket = ticketNamed(store, org.id, request.ticketSlug);
        const relation = relations(store).get(request.relationId);
        // Either end may remove the relation. One between two other tickets is answered as if it
        // did not exist.
        if (!relation || !concerns(ticket)(relation)) throw notFound('Relation');
        relations(store).remove(relation.id);
        touched(ticket);
        return {};
      },

      listCommits(request, context) {
        const { org } = access.member(context, request.orgSlug);
        const ticket = ticketNamed(store, org.id, request.ticketSlug);
        // Reversed, so that the commit linked last stands first if the store keeps the order of
        // adding.
        return {
          items: commits(store)
            .filter(({ ticketId }) => ticketId === ticket.id)
            .reverse(),
        };
      },

      linkCommit(request, context) {
        const { org } = access.member(context, request.orgSlug);
        const ticket = ticketNamed(store, org.id, request.ticketSlug);
        // Takes 7 to 64 lower-case hexadecimal digits, so a shortened hash passes as well as a
        // full one, while capitals are refused.
        if (!/^[0-9a-f]{7,64}$/.test(request.commitSha)) throw invalid('This is not a commit');
        // The check is per ticket: the same commit may be linked to several tickets, but only once
        // to each.
        const known = commits(store).find(
          ({ ticketId, commitSha }) => ticketId === ticket.id && commitSha === request.commitSha,
        );
        if (known) throw problem('ALREADY_EXISTS', 'This commit is linked already');
        const { commitSha, commitMessage, commitUrl, authorName, authorEmail, committedAt } = request;
        const commit = commits(store).add(
          create(TicketCommitSchema, {
            ticketId: ticket.id,
            commitSha,
            commitMessage,
            commitUrl,
            authorName,
            authorEmail,
            committedAt,
            createdAt: new Date().toISOString(),
          }),
        );
        touched(ticket);
        return commit;
      },

      unlinkCommit(request, context) {
        const { org } = access.member(context, request.orgSlug);
        const ticket = ticketNamed(store, org.id, request.ticketSlug);
        // An unknown id gives undefined here, which differs from every ticket's id, so missing
        // commits and those of other tickets share one answer.
        if (commits(store).get(request.commitId)?.ticketId !== ticket.id) throw notFound('Commit');
        commits(store).remove(request.commitId);
        touched(ticket);
        return {};
      },

      listMergeRequests(request, context) {
        const { org } = access.member(context, request.orgSlug);
        const ticket = ticketNamed(store, org.id, request.ticketSlug);
        return {
          items: mergeRequests(store)
            .filter(({ ticketId }) => ticketId === ticket.id)
            .reverse(),
        };
      },

      listComments(request, context) {
        const { org } = access.member(context, request.orgSlug);
        const ticket = ticketNamed(store, org.id, request.ticketSlug);
        const all = comments(store).filter(({ ticketId }) => ticketId === ticket.id);
        // Only comments that answer nothing are paged, and their replies come along uncounted.
        // Three comments with ten replies between them take three places on a page.
        const { items, ...rest } = page(
          all.filter(({ parentId }) => parentId === undefined),
          request,
        );
        // Replies are looked up in all comments of the ticket, not in the page, which holds none
        // of them.
        return { ...rest, items: items.map((comment) => withReplies(store, comment, all)) };
      },

      createComment(request, context) {
        const { org, user } = access.member(context, request.orgSlug);
        const ticket = ticketNamed(store, org.id, request.ticketSlug);
        if (!request.content.trim()) throw invalid('A comment needs a text');
        // A reply has to stay on the ticket of the comment it answers; otherwise listComments,
        // which reads one ticket at a time, would never show it.
        if (request.parentId !== undefined && comments(store).get(request.parentId)?.ticketId !== ticket.id) {
          throw notFound('The comment that this one answers was');
        }
        const now = new Date().toISOString();
        // Resolved once, so the stored comment and the notifications below name the same people.
        const mentions = knownMentions(store, org.id, request.mentions);
        const comment = comments(store).add(
          create(CommentSchema, {
            ticketId: ticket.id,
            userId: user.id,
            content: request.content,
            parentId: request.parentId,
            mentions,
            createdAt: now,
            updatedAt: now,
          }),
        );
        touched(ticket);
        // Whoever writes the comment is left out, so mentioning yourself sends nothing. The body
        // is cut to the first 200 characters of the text.
        notify(
          backend,
          org.id,
          mentions.map(({ userId }) => userId).filter((id) => id !== user.id),
          {
            source: 'channel:mention',
            title: `${user.name} mentioned you in ${ticket.slug}`,
            body: request.content.slice(0, 200),
            link: `/tickets/${ticket.slug}`,
          },
        );
        // Nothing can answer a comment that was just added, so an empty list will do and the
        // ticket's comments need not be read.
        return withReplies(store, comment, []);
      },

      updateComment(request, context) {
        const { org, user } = access.member(context, request.orgSlug);
        const ticket = ticketNamed(store, org.id, request.ticketSlug);
        const comment = ownComment(store, ticket, request.commentId, user.id);
        if (!request.content.trim()) throw invalid('A comment needs a text');
        // The mentions are replaced as a whole by those sent with the edit. Unlike createComment,
        // an edit does not call notify.
        const changed = comments(store).change(comment.id, {
          content: request.content,
          mentions: knownMentions(store, org.id, request.mentions),
          updatedAt: new Date().toISOString(),
        });
        touched(ticket);
        // Unlike a new comment, an edited one may have replies, so the ticket's comments are
        // passed in to keep them in the answer.
        return withReplies(
          store,
          changed,
          comments(store).filter(({ ticketId }) => ticketId === ticket.id),
        );
      },

      deleteComment(request, context) {
        const { org, user } = access.member(context, request.orgSlug);
        const ticket = ticketNamed(store, org.id, request.ticketSlug);
        const comment = ownComment(store, ticket, request.commentId, user.id);
        comments(store).removeWhere(({ id, parentId }) => id === comment.id || parentId === comment.id);
        touched(ticket);
        return {};
      },
    });
  },

  seed: seedTicketRelations,
};

/**
 * Gives a test to hand to filter or some. Applying it for one ticket and then for another finds
 * the relation between the two.
 */
function concerns({ id }: TicketRecord) {
  return (relation: RelationRecord) => relation.sourceTicketId === id || relation.targetTicketId === id;
}

/** The ticket asked about always stands as the source: screens show the target. */
function seenFrom(store: Store, ticket: TicketRecord, relation: RelationRecord) {
  // If ticket 5 blocks ticket 7, ticket 7 gets source 7, target 5 and "blocked_by", while ticket 5
  // gets the relation as it was stored.
  const isSource = relation.sourceTicketId === ticket.id;
  const otherId = isSource ? relation.targetTicketId : relation.sourceTicketId;
  // Undefined for a ticket that is no longer in the store, so the relation can still be listed by
  // its ids.
  const summary = (id: bigint) => {
    const found = tickets(store).get(id);
    return found && { id, slug: found.slug, title: found.title };
  };
  return {
    id: relation.id,
    sourceTicketId: ticket.id,
    targetTicketId: otherId,
    relationType: isSource ? relation.relationType : (SEEN_FROM_THERE.get(relation.relationType) ?? ''),
    createdAt: relation.createdAt,
    sourceTicket: summary(ticket.id),
    targetTicket: summary(otherId),
  };
}

/**
 * Builds the tree of answers by calling itself for each reply, with the same list passed down.
 * That list should hold all comments of the ticket, since replies missing from it are missing from
 * the result. It comes to an end because a parent must exist before its reply and no edit here
 * changes parentId.
 */
function withReplies(
  store: Store,
  comment: CommentRecord,
  all: readonly CommentRecord[],
): MessageInitShape<typeof CommentSchema> {
  const author = users(store).get(comment.userId);
  const replies = all.filter(({ parentId }) => parentId === comment.id);
  // The name of the type is cleared because create hands back a value that already is a message of
  // this schema; without it, the spread is read as plain initial values and the nested ones are
  // built too.
  return create(CommentSchema, {
    ...comment,
    $typeName: undefined,
    user: author && {
      id: author.id,
      username: author.username,
      name: author.name,
      avatarUrl: author.avatarUrl,
    },
    replies: replies.map((reply) => withReplies(store, reply, all)),
  });
}

/**
 * First the ticket, then the author: a comment from another ticket is "not found", and only one
 * that is really here leads to the answer about permissions.
 */
function ownComment(store: Store, ticket: TicketRecord, id: bigint, userId: bigint): CommentRecord {
  const comment = comments(store).get(id);
  if (comment?.ticketId !== ticket.id) throw notFound('Comment');
  if (comment.userId !== userId) {
    throw problem('INSUFFICIENT_PERMISSIONS', 'Only its author may change a comment');
  }
  return comment;
}

/** Clients name members by username alone; unknown names are left out. */
function knownMentions(store: Store, orgId: bigint, mentions: readonly CommentMention[]): CommentMention[] {
  // Collected before the loop, so the memberships are read once and not for each mention.
  const members = memberships(store).filter((member) => member.orgId === orgId);
  // A match on id or username is enough, but the user must belong to the organization. The result
  // takes both from the account, so a stored mention has the right id even if the client sent only
  // the name.
  return mentions.flatMap(({ userId, username }) => {
    const user = users(store).find((candidate) => candidate.id === userId || candidate.username === username);
    const isMember = user && members.some((member) => member.userId === user.id);
    return isMember ? [create(CommentMentionSchema, { userId: user.id, username: user.username })] : [];
  });
}
