// The form for a new ticket: what it holds, when it may be sent, and what becomes of it.
import { useState } from 'react';
import { getLocalizedErrorMessage } from '@/lib/errors/api-error.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { currentOrgSlug } from '@/lib/session/auth-store.ts';
import { whileOrgStays } from '@/lib/session/latest-only.ts';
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

export interface NewTicketOptions {
  parentTicketSlug?: string;
  onCreated?: (id: number, slug: string) => void;
  onDone: () => void;
}

export function useNewTicket({ parentTicketSlug, onCreated, onDone }: NewTicketOptions) {
  const t = useTranslations();
  const [form, setForm] = useState(EMPTY);
  const [loading, setLoading] = useState(false);
  const [error, setError] = useState('');

  const change = (fields: Partial<NewTicketForm>) => {
    setForm((before) => ({ ...before, ...fields }));
    if (!fields.assigneeIds) setError('');
  };
  const clear = () => {
    setForm(EMPTY);
    setError('');
  };
  const submit = async () => {
    if (loading) return;
    const { title, repositoryId, assigneeIds, content } = form;
    if (!title.trim()) return setError(t('tickets.createDialog.titleRequired'));
    if (repositoryId === undefined) return setError(t('tickets.createDialog.repositoryRequired'));
    setLoading(true);
    setError('');
    const orgStays = whileOrgStays();
    try {
      const ticket = await createTicket(currentOrgSlug(), {
        title: title.trim(),
        repository_id: repositoryId,
        content: content || undefined,
        priority: PRIORITY,
        parent_ticket_slug: parentTicketSlug,
        assignee_ids: assigneeIds.length > 0 ? assigneeIds : undefined,
      });
      if (!orgStays()) return;
      onCreated?.(ticket.id, ticket.slug);
      onDone();
      clear();
    } catch (failure) {
      console.error('Failed to create ticket:', failure);
      setError(getLocalizedErrorMessage(failure, t, t('tickets.createDialog.createFailed')));
    } finally {
      setLoading(false);
    }
  };
  return { form, change, clear, submit, loading, error };
}
