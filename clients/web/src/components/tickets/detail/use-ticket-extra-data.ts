// The sub-tickets, relations, commits and comments of an open ticket.
import { dataOf, isEventOf, type RealtimeEvent } from '@corvantile/state/events/realtime-event.ts';
import type { CachedTicket } from '@corvantile/state/ticket/ticket-records.ts';
import { useMemo } from 'react';
import { useAsyncData } from '@/components/ui/use-async-data.ts';
import { enqueueSend } from '@/lib/drafts/send-queue.ts';
import { currentOrgSlug, readCurrentUser } from '@/lib/session/auth-store.ts';
import { getCached } from '@/lib/tickets/prefetched-tickets.ts';
import { getSubTickets } from '@/lib/tickets/ticket-client.ts';
import {
  type CommentMentionRecord,
  createComment,
  deleteComment,
  listComments,
  listCommits,
  listRelations,
  type TicketCommentRecord,
  type TicketCommitRecord,
  type TicketRelationRecord,
  updateComment,
} from '@/lib/tickets/ticket-relations-client.ts';

/** Each resolves when the service has saved the change, even if the list can't be refreshed. */
export interface CommentActions {
  /** Resolves with the id of the new comment. */
  addComment: (
    content: string,
    parentId: number | undefined,
    mentions: CommentMentionRecord[],
    draftId: string,
  ) => Promise<number>;
  updateComment: (commentId: number, content: string, mentions: CommentMentionRecord[]) => Promise<void>;
  deleteComment: (commentId: number) => Promise<void>;
}

/** Why a list is empty although there may be entries. Undefined: the list is loaded. */
export type Missing = 'loading' | 'failed' | undefined;

export interface TicketExtraData extends CommentActions {
  subTickets: readonly CachedTicket[];
  relations: readonly TicketRelationRecord[];
  commits: readonly TicketCommitRecord[];
  comments: readonly TicketCommentRecord[];
  missing: Readonly<Record<'subTickets' | 'commits' | 'comments', Missing>>;
  /** Fetches the missing lists again. */
  retry: () => void;
}

type Fetch<Item> = (orgSlug: string, ticketSlug: string) => Promise<readonly Item[]>;

const fetchRelations: Fetch<TicketRelationRecord> = async (...of) => (await listRelations(...of)).relations;
const fetchCommits: Fetch<TicketCommitRecord> = async (...of) => (await listCommits(...of)).commits;
const fetchComments: Fetch<TicketCommentRecord> = async (...of) => (await listComments(...of)).comments;

interface TicketList<Item> {
  /** Undefined until the list is loaded. */
  items: readonly Item[] | undefined;
  missing: Missing;
  renew: () => Promise<unknown>;
  refetch: () => Promise<unknown>;
}

interface TicketListOptions<Item> {
  /** Always the same for one component. */
  slug: string;
  enabled: boolean;
  fetch: Fetch<Item>;
  /** After which events it is fetched again. */
  onEvent: (event: RealtimeEvent) => boolean;
}

/** If a list can't be refreshed, it stays as it is. The lists don't affect each other. */
function useTicketList<Item>({ slug, enabled, fetch, onEvent }: TicketListOptions<Item>): TicketList<Item> {
  const { data, error, renew, refetch } = useAsyncData(() => fetch(currentOrgSlug(), slug), [slug], {
    enabled,
    keepPreviousData: true,
    renewal: { onEvent },
    onError: (failure) => console.warn('Failed to fetch extra data:', slug, failure),
  });
  return { items: data, missing: data ? undefined : error ? 'failed' : 'loading', renew, refetch };
}

/** `enabled`: the ticket itself is loaded. */
export function useTicketExtraData(slug: string, enabled: boolean): TicketExtraData {
  const isOfTicket = (event: RealtimeEvent) => isEventOf(event, 'ticket') && dataOf(event).slug === slug;
  const relations = useTicketList({ slug, enabled, fetch: fetchRelations, onEvent: isOfTicket });
  const commits = useTicketList({ slug, enabled, fetch: fetchCommits, onEvent: isOfTicket });
  const comments = useTicketList({ slug, enabled, fetch: fetchComments, onEvent: isOfTicket });
  const subTickets: TicketList<CachedTicket> = useTicketList({
    slug,
    enabled,
    fetch: getSubTickets,
    // The event of a new ticket doesn't name its parent; another ticket never becomes a sub-ticket.
    onEvent: (event) =>
      isEventOf(event, 'ticket') &&
      (event.type === 'ticket:created' ||
        subTickets.items?.some((ticket) => ticket.slug === dataOf(event).slug) === true),
  });

  const { renew } = comments;
  const actions = useMemo<CommentActions>(() => {
    const org = currentOrgSlug();
    const authorId = readCurrentUser()?.id;
    return {
      async addComment(content, parent_id, mentions, draftId) {
        const comment = await enqueueSend(`ticket ${org}/${slug}`, async () => {
          // While it was queued, another user may have signed in: it must not be sent in their name.
          if (readCurrentUser()?.id !== authorId) throw new Error('Signed out before the comment was sent');
          return createComment(org, slug, { content, parent_id, mentions }, draftId);
        });
        void renew();
        return comment.id;
      },
      async updateComment(commentId, content, mentions) {
        await updateComment(org, slug, commentId, { content, mentions });
        await renew();
      },
      async deleteComment(commentId) {
        await deleteComment(org, slug, commentId);
        await renew();
      },
    };
  }, [slug, renew]);

  const prefetched = getCached(slug);
  return {
    subTickets: subTickets.items ?? prefetched?.subTickets ?? [],
    relations: relations.items ?? prefetched?.relations ?? [],
    commits: commits.items ?? prefetched?.commits ?? [],
    comments: comments.items ?? [],
    missing: {
      subTickets: prefetched?.subTickets ? undefined : subTickets.missing,
      commits: prefetched?.commits ? undefined : commits.missing,
      comments: comments.missing,
    },
    retry() {
      for (const list of [subTickets, relations, commits, comments]) if (list.missing) void list.refetch();
    },
    ...actions,
  };
}
