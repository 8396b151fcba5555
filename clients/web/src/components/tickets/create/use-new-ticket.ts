// The form for a new ticket: what it holds, when it may be sent, and what becomes of it.
import { getRepoState } from '@corvantile/desktop-adapter/service-registry.ts';
import { useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { toast } from 'sonner';
import { getLocalizedErrorMessage, isAlreadyGone } from '@/lib/errors/api-error.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { restoredState } from '@/lib/layout/restored-state.ts';
import { useRepositoryStore } from '@/lib/repositories/repository-store.ts';
import { nextRevision } from '@/lib/saved-text/draft-journal.ts';
import { inOneWindow } from '@/lib/saved-text/open-windows.ts';
import { keepUnsent, readUnsent, useUnsent, useUnsentPlace } from '@/lib/saved-text/unsent-texts.ts';
import { currentOrgSlug } from '@/lib/session/auth-store.ts';
import { useLatestOnly } from '@/lib/session/latest-only.ts';
import { type CreateTicketInput, createTicket, updateTicket } from '@/lib/tickets/ticket-client.ts';
import { aboutToSend, findSentTicket, type UnconfirmedTicket } from './unconfirmed-ticket.ts';

export interface NewTicketForm {
  title: string;
  repositoryId: number | undefined;
  assigneeIds: number[];
  /** The document as text; empty until something was written. */
  content: string;
}

/** The form as all windows of its person share it. */
interface NewTicketDraft extends NewTicketForm {
  /** Another one after each change of the form. Earlier versions stored none. */
  revision?: number;
  /** What was sent from here and has no answer, with the revision that was sent. */
  unconfirmed?: (UnconfirmedTicket & { revision: number | undefined }) | undefined;
}

const EMPTY: NewTicketForm = { title: '', repositoryId: undefined, assigneeIds: [], content: '' };
const PRIORITY = 'medium';

/** Reads them again: somebody else may have deleted it since the form was opened. */
async function isRepositoryGone(repositoryId: number): Promise<boolean> {
  await useRepositoryStore.getState().fetchRepositories({ silent: true });
  return !getRepoState().cache.repositories.some(({ id }) => id === repositoryId);
}

export interface NewTicketOptions {
  isOpen: boolean;
  parentTicketSlug?: string;
  onCreated?: (id: number, slug: string) => void;
  onDone: () => void;
}

export function useNewTicket(options: NewTicketOptions) {
  const { parentTicketSlug } = options;
  const latest = useRef(options);
  latest.current = options;
  const t = useTranslations();
  const place = useUnsentPlace('new-tickets', parentTicketSlug ?? '');
  const stored = useUnsent(place);
  const form = useMemo(() => restoredState<NewTicketDraft>(stored, EMPTY), [stored]);
  const [loading, setLoading] = useState(false);
  const [error, setError] = useState('');
  const requests = useLatestOnly();

  const draftNow = () => restoredState<NewTicketDraft>(readUnsent(place), EMPTY);
  const change = (fields: Partial<NewTicketForm>) => {
    const draft: NewTicketDraft = draftNow();
    keepUnsent(place, { ...draft, ...fields, revision: nextRevision() });
    if (!fields.assigneeIds) setError('');
  };
  /** The service has it. What was typed since belongs to the next ticket. */
  const forgetSent = useCallback(
    (revision: number | undefined) => {
      const draft = readUnsent<NewTicketDraft>(place);
      if (!draft || draft.revision === revision) keepUnsent(place, undefined);
      else keepUnsent(place, { ...draft, unconfirmed: undefined });
    },
    [place],
  );

  // The window may have closed before the answer.
  const { isOpen } = options;
  useEffect(() => {
    const { revision, unconfirmed } = readUnsent<NewTicketDraft>(place) ?? {};
    if (!isOpen || !unconfirmed || unconfirmed.revision !== revision) return;
    findSentTicket(currentOrgSlug(), unconfirmed).then(
      (ticket) => ticket && forgetSent(revision),
      (failure) => console.warn('Could not find out whether a ticket was created:', failure),
    );
  }, [isOpen, place, forgetSent]);

  const clear = () => {
    keepUnsent(place, undefined);
    setError('');
  };
  /** Goes on with the ticket that an earlier try has created, if only its answer was lost. */
  const createOnce = async (input: CreateTicketInput) => {
    const org = currentOrgSlug();
    const { unconfirmed, revision }: NewTicketDraft = draftNow();
    const known = unconfirmed && (await findSentTicket(org, unconfirmed));
    if (known) return unconfirmed.revision === revision ? known : updateTicket(org, known.slug, input);
    const { title, content = '', parent_ticket_slug } = input;
    const sent = aboutToSend({ title, content, parentTicketSlug: parent_ticket_slug });
    keepUnsent<NewTicketDraft>(place, { ...draftNow(), unconfirmed: { ...sent, revision } });
    return createTicket(org, input);
  };
  const submit = async () => {
    if (loading) return;
    const { title, repositoryId, assigneeIds, content, revision }: NewTicketDraft = form;
    if (!title.trim()) return setError(t('tickets.createDialog.titleRequired'));
    if (repositoryId === undefined) return setError(t('tickets.createDialog.repositoryRequired'));
    setLoading(true);
    setError('');
    const turn = requests.start();
    /** Whoever closed the dialog, or went elsewhere with it open, is not taken away from there. */
    const isStillThere = () => turn.wanted() && latest.current.isOpen;
    const tellRefusal = (reason: string) => {
      setError(reason);
      if (!isStillThere()) toast.error(t('tickets.createDialog.createFailed'), { description: reason });
    };
    try {
      const ticket = await inOneWindow(place, async () => {
        // Another window has just sent the same form.
        if (!readUnsent(place)) return undefined;
        const created = await createOnce({
          title: title.trim(),
          repository_id: repositoryId,
          content: content || undefined,
          priority: PRIORITY,
          parent_ticket_slug: parentTicketSlug,
          assignee_ids: assigneeIds.length > 0 ? assigneeIds : undefined,
        });
        forgetSent(revision);
        return created;
      });
      if (!isStillThere()) return;
      if (ticket) latest.current.onCreated?.(ticket.id, ticket.slug);
      latest.current.onDone();
    } catch (failure) {
      console.error('Failed to create ticket:', failure);
      if (isAlreadyGone(failure) && (await isRepositoryGone(repositoryId))) {
        change({ repositoryId: undefined });
        tellRefusal(t('tickets.createDialog.repositoryGone'));
        return;
      }
      tellRefusal(getLocalizedErrorMessage(failure, t, t('tickets.createDialog.createFailed')));
    } finally {
      setLoading(false);
    }
  };
  return { form, change, clear, submit, loading, error };
}
