// What belongs to an open ticket and is kept nowhere else: sub-tickets, relations, commits and comments.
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

/** Each settles when the service has taken the change, whatever becomes of the list behind it. */
export interface CommentActions {
  /** Gives the id of the new comment. */
  addComment: (
    content: string,
    parentId: number | undefined,
    mentions: CommentMentionRecord[],
  ) => Promise<number>;
  updateComment: (commentId: number, content: string, mentions: CommentMentionRecord[]) => Promise<void>;
  deleteComment: (commentId: number) => Promise<void>;
}

/** Why an empty list doesn't mean that there is nothing. */
export type Missing = 'loading' | 'failed' | undefined;

export interface TicketExtraData extends CommentActions {
  subTickets: readonly CachedTicket[];
  relations: readonly TicketRelationRecord[];
  commits: readonly TicketCommitRecord[];
  comments: readonly TicketCommentRecord[];
  missing: Readonly<Record<'subTickets' | 'commits' | 'comments', Missing>>;
  /** Fetches what is missing. */
  retry: () => void;
}

type Fetch<Item> = (orgSlug: string, ticketSlug: string) => Promise<readonly Item[]>;

const fetchRelations: Fetch<TicketRelationRecord> = async (...of) => (await listRelations(...of)).relations;
const fetchCommits: Fetch<TicketCommitRecord> = async (...of) => (await listCommits(...of)).commits;
const fetchComments: Fetch<TicketCommentRecord> = async (...of) => (await listComments(...of)).comments;

interface TicketList<Item> {
  /** Nothing until it was fetched. */
  items: readonly Item[] | undefined;
  missing: Missing;
  renew: () => Promise<void>;
}

interface TicketListOptions<Item> {
  /** One ticket for as long as the screen lives. */
  slug: string;
  enabled: boolean;
  fetch: Fetch<Item>;
  /** After which events it is fetched again. */
  onEvent: (event: RealtimeEvent) => boolean;
}

/** A list that could not be fetched leaves the others alone, and stays as it was. */
function useTicketList<Item>({ slug, enabled, fetch, onEvent }: TicketListOptions<Item>): TicketList<Item> {
  const { data, error, renew } = useAsyncData(() => fetch(currentOrgSlug(), slug), [slug], {
    enabled,
    keepPreviousData: true,
    renewal: { onEvent },
    onError: (failure) => console.warn('Failed to fetch extra data:', slug, failure),
  });
  return { items: data, missing: data ? undefined : error ? 'failed' : 'loading', renew };
}

/** `enabled`: the ticket itself is here. */
export function useTicketExtraData(slug: string, enabled: boolean): TicketExtraData {
  const isOfTicket = (event: RealtimeEvent) => isEventOf(event, 'ticket') && dataOf(event).slug === slug;
  const relations = useTicketList({ slug, enabled, fetch: fetchRelations, onEvent: isOfTicket });
  const commits = useTicketList({ slug, enabled, fetch: fetchCommits, onEvent: isOfTicket });
  const comments = useTicketList({ slug, enabled, fetch: fetchComments, onEvent: isOfTicket });
  const subTickets = useTicketList({
    slug,
    enabled,
    fetch: getSubTickets,
    // Sub-tickets have events of their own, which don't name their parent.
    onEvent: (event) => isEventOf(event, 'ticket'),
  });

  const { renew } = comments;
  const actions = useMemo<CommentActions>(() => {
    const org = currentOrgSlug();
    const writer = readCurrentUser()?.id;
    return {
      async addComment(content, parent_id, mentions) {
        const comment = await enqueueSend(`ticket ${org}/${slug}`, async () => {
          // The one before it may have taken long: nobody else may send it as theirs.
          if (readCurrentUser()?.id !== writer) throw new Error('Signed out before the comment was sent');
          return createComment(org, slug, { content, parent_id, mentions });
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

  const ahead = getCached(slug);
  return {
    subTickets: subTickets.items ?? ahead?.subTickets ?? [],
    relations: relations.items ?? ahead?.relations ?? [],
    commits: commits.items ?? ahead?.commits ?? [],
    comments: comments.items ?? [],
    missing: {
      subTickets: ahead?.subTickets ? undefined : subTickets.missing,
      commits: ahead?.commits ? undefined : commits.missing,
      comments: comments.missing,
    },
    retry() {
      for (const list of [subTickets, relations, commits, comments]) if (list.missing) void list.renew();
    },
    ...actions,
  };
}
