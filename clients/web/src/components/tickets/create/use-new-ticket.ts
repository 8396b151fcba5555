// The form for a new ticket: what it holds, when it may be sent, and what becomes of it.
import { getRepoState } from '@corvantile/desktop-adapter/service-registry.ts';
import { useRef, useState } from 'react';
import { toast } from 'sonner';
import { getLocalizedErrorMessage, isAlreadyGone } from '@/lib/errors/api-error.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useRepositoryStore } from '@/lib/repositories/repository-store.ts';
import { keepUnsent, readUnsent, useUnsent, useUnsentPlace } from '@/lib/saved-text/unsent-texts.ts';
import { currentOrgSlug } from '@/lib/session/auth-store.ts';
import { useLatestOnly } from '@/lib/session/latest-only.ts';
import { createTicket } from '@/lib/tickets/ticket-client.ts';

export interface NewTicketForm {
  title: string;
  repositoryId: number | undefined;
  assigneeIds: number[];
  /** The document as text; empty until something was written. */
  content: string;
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
  const form = useUnsent<NewTicketForm>(place) ?? EMPTY;
  const [loading, setLoading] = useState(false);
  const [error, setError] = useState('');
  const requests = useLatestOnly();

  const change = (fields: Partial<NewTicketForm>) => {
    keepUnsent(place, { ...(readUnsent<NewTicketForm>(place) ?? EMPTY), ...fields });
    if (!fields.assigneeIds) setError('');
  };
  const clear = () => {
    keepUnsent(place, undefined);
    setError('');
  };
  const submit = async () => {
    if (loading) return;
    const { title, repositoryId, assigneeIds, content } = form;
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
      const ticket = await createTicket(currentOrgSlug(), {
        title: title.trim(),
        repository_id: repositoryId,
        content: content || undefined,
        priority: PRIORITY,
        parent_ticket_slug: parentTicketSlug,
        assignee_ids: assigneeIds.length > 0 ? assigneeIds : undefined,
      });
      // What was typed since belongs to the next ticket.
      if (readUnsent(place) === form) keepUnsent(place, undefined);
      if (!isStillThere()) return;
      latest.current.onCreated?.(ticket.id, ticket.slug);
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
