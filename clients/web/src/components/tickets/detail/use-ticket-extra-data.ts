// What belongs to an open ticket and is kept nowhere else: sub-tickets, relations, commits and comments.
import { dataOf, isEventOf, type KnownEvent } from '@corvantile/state/events/realtime-event.ts';
import type { CachedTicket } from '@corvantile/state/ticket/ticket-records.ts';
import { useCallback, useEffect, useMemo, useState } from 'react';
import { sendInTurn } from '@/lib/drafts/sending-in-turn.ts';
import { useLiveRefetch } from '@/lib/realtime/use-live-refetch.ts';
import { currentOrgSlug, readCurrentUser } from '@/lib/session/auth-store.ts';
import { type Turn, useLatestOnly } from '@/lib/session/latest-only.ts';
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
  /** Of this ticket; nothing until it was fetched. */
  items: readonly Item[] | undefined;
  missing: Missing;
  reload: () => Promise<void>;
}

/** A list that could not be fetched leaves the others alone, and stays as it was. */
function useTicketList<Item>(slug: string, enabled: boolean, fetch: Fetch<Item>): TicketList<Item> {
  const [loaded, setLoaded] = useState<{ slug: string; items: readonly Item[] }>();
  const [failedSlug, setFailedSlug] = useState<string>();
  const requests = useLatestOnly();
  const load = useCallback(
    async (turn: Turn) => {
      try {
        const items = await fetch(currentOrgSlug(), slug);
        if (!turn.accept()) return;
        setLoaded({ slug, items });
        setFailedSlug(undefined);
      } catch (error) {
        console.warn('Failed to fetch extra data:', slug, error);
        if (turn.wanted()) setFailedSlug(slug);
      }
    },
    [slug, fetch],
  );
  useEffect(() => {
    if (enabled) void load(requests.start());
  }, [enabled, load, requests]);
  const reload = useCallback(() => load(requests.join()), [load, requests]);
  const items = loaded?.slug === slug ? loaded.items : undefined;
  return { items, missing: items ? undefined : failedSlug === slug ? 'failed' : 'loading', reload };
}

const isTicketEvent = (event: KnownEvent) => isEventOf(event, 'ticket');

/** `enabled`: the ticket itself is here. */
export function useTicketExtraData(slug: string, enabled: boolean): TicketExtraData {
  const subTickets = useTicketList(slug, enabled, getSubTickets);
  const relations = useTicketList(slug, enabled, fetchRelations);
  const commits = useTicketList(slug, enabled, fetchCommits);
  const comments = useTicketList(slug, enabled, fetchComments);
  const reloadAll = (lists: { reload: () => Promise<void> }[]) => {
    if (enabled) for (const list of lists) void list.reload();
  };
  useLiveRefetch(
    () => reloadAll([relations, commits, comments]),
    (event) => isEventOf(event, 'ticket') && dataOf(event).slug === slug,
  );
  // Sub-tickets have events of their own, which don't say whose sub-ticket they are about.
  useLiveRefetch(() => reloadAll([subTickets]), isTicketEvent);

  const { reload } = comments;
  const actions = useMemo<CommentActions>(() => {
    const org = currentOrgSlug();
    const writer = readCurrentUser()?.id;
    return {
      async addComment(content, parent_id, mentions) {
        const comment = await sendInTurn(`ticket ${org}/${slug}`, async () => {
          // The one before it may have taken long: nobody else may send it as theirs.
          if (readCurrentUser()?.id !== writer) throw new Error('Signed out before the comment was sent');
          return createComment(org, slug, { content, parent_id, mentions });
        });
        void reload();
        return comment.id;
      },
      async updateComment(commentId, content, mentions) {
        await updateComment(org, slug, commentId, { content, mentions });
        await reload();
      },
      async deleteComment(commentId) {
        await deleteComment(org, slug, commentId);
        await reload();
      },
    };
  }, [slug, reload]);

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
    retry: () => reloadAll([subTickets, relations, commits, comments].filter(({ missing }) => missing)),
    ...actions,
  };
}
