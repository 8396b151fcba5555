// The form for a new ticket. Its draft is stored, and shared by all windows of the user.
import { getRepoState } from '@corvantile/desktop-adapter/service-registry.ts';
import { useMemo, useRef } from 'react';
import { toast } from 'sonner';
import { useSave } from '@/components/ui/use-save.ts';
import { nextRevision } from '@/lib/drafts/draft-journal.ts';
import { readStoredDraft, storeDraft, useDraftKey, useStoredDraft } from '@/lib/drafts/draft-storage.ts';
import { getLocalizedErrorMessage, isAlreadyGone } from '@/lib/errors/api-error.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { restoredState } from '@/lib/layout/restored-state.ts';
import { useRepositoryStore } from '@/lib/repositories/repository-store.ts';
import type { Turn } from '@/lib/requests/latest-only.ts';
import { currentOrgSlug } from '@/lib/session/auth-store.ts';
import { createTicket } from '@/lib/tickets/ticket-client.ts';
import { withLock } from '@/lib/window/open-windows.ts';

export interface NewTicketForm {
  title: string;
  repositoryId: number | undefined;
  assigneeIds: number[];
  /** The description as the editor's JSON; empty until the user writes something. */
  content: string;
}

/** The form as it is stored. */
interface NewTicketDraft extends NewTicketForm {
  /** Identifies the ticket until the service has confirmed it. Earlier versions stored none. */
  id?: string;
  /** Greater after each change of the form. Earlier versions stored none. */
  revision?: number;
}

const EMPTY: NewTicketForm = { title: '', repositoryId: undefined, assigneeIds: [], content: '' };
const PRIORITY = 'medium';

function missingField({ title, repositoryId }: NewTicketForm): 'title' | 'repository' | undefined {
  if (!title.trim()) return 'title';
  return repositoryId === undefined ? 'repository' : undefined;
}

/** Another user may have deleted the repository since the form was opened. */
async function isRepositoryGone(repositoryId: number | undefined): Promise<boolean> {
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
  /** Whether the user has closed the dialog since the ticket was sent. */
  const wasClosed = useRef(false);
  if (!options.isOpen) wasClosed.current = true;
  const t = useTranslations();
  const draftKey = useDraftKey('new-tickets', parentTicketSlug ?? '');
  const stored = useStoredDraft(draftKey);
  const form = useMemo(() => restoredState<NewTicketDraft>(stored, EMPTY), [stored]);
  const { saving, failure, setFailure, save } = useSave();

  const draftNow = () => restoredState<NewTicketDraft>(readStoredDraft(draftKey), EMPTY);
  const change = (fields: Partial<NewTicketForm>) => {
    const draft: NewTicketDraft = draftNow();
    const { id = crypto.randomUUID() } = draft;
    storeDraft(draftKey, { ...draft, ...fields, id, revision: nextRevision() });
    if (!fields.assigneeIds) setFailure(undefined);
  };
  /** To be called when the service has the ticket. What the user has changed since belongs to the next one. */
  const forgetSent = (revision: number | undefined) => {
    const draft = readStoredDraft<NewTicketDraft>(draftKey);
    const isNext = draft && draft.revision !== revision;
    storeDraft(draftKey, isNext ? { ...draft, id: crypto.randomUUID() } : undefined);
  };

  const clear = () => {
    storeDraft(draftKey, undefined);
    setFailure(undefined);
  };
  const missing = missingField(form);
  const submit = async () => {
    if (saving) return;
    if (missing) return setFailure(t(`tickets.createDialog.${missing}Required`));
    const { id, title, repositoryId, assigneeIds, content, revision }: NewTicketDraft = form;
    /** If the user has closed or left the dialog meanwhile, the new ticket must not take them away from where they are. */
    const isDialogOpen = (turn: Turn) => turn.wanted() && latest.current.isOpen;
    wasClosed.current = false;
    const create = async () => {
      // Another window has just sent this draft.
      if (!readStoredDraft(draftKey)) return undefined;
      const input = {
        title: title.trim(),
        repository_id: repositoryId,
        content: content || undefined,
        priority: PRIORITY,
        parent_ticket_slug: parentTicketSlug,
        assignee_ids: assigneeIds.length > 0 ? assigneeIds : undefined,
      };
      const created = await createTicket(currentOrgSlug(), input, id);
      forgetSent(revision);
      return created;
    };
    const explain = async (error: unknown) => {
      if (isAlreadyGone(error) && (await isRepositoryGone(repositoryId))) {
        change({ repositoryId: undefined });
        return t('tickets.createDialog.repositoryGone');
      }
      return getLocalizedErrorMessage(error, t, t('tickets.createDialog.createFailed'));
    };
    await save(
      async (turn) => {
        const ticket = await withLock(draftKey, create);
        // The user has opened the dialog again and is writing the next ticket.
        const isNext = wasClosed.current && readStoredDraft(draftKey) !== undefined;
        if (isNext || !isDialogOpen(turn)) return;
        if (ticket) latest.current.onCreated?.(ticket.id, ticket.slug);
        latest.current.onDone();
      },
      async (error, turn) => {
        console.error('Failed to create ticket:', error);
        const reason = await explain(error);
        if (!isDialogOpen(turn)) toast.error(t('tickets.createDialog.createFailed'), { description: reason });
        return reason;
      },
    );
  };
  return { form, missing, change, clear, submit, saving, failure };
}
