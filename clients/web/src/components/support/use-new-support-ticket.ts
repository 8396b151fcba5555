// The form for a new support ticket. Its draft survives a restart.
import { isJsonObject } from '@corvantile/state/messages/json-text.ts';
import { useState } from 'react';
import { useSave } from '@/components/ui/use-save.ts';
import {
  draftKeyOf,
  readStoredDraft,
  storeDraft,
  useDraftKey,
  useStoredDraft,
} from '@/lib/drafts/draft-storage.ts';
import { deletePendingFiles, type PendingFile, parsePendingFiles } from '@/lib/drafts/pending-files.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import type { NewSupportTicket } from '@/lib/support/support-client.ts';
import { createSupportTicket } from '@/lib/support/support-posts.ts';
import { withLock } from '@/lib/window/open-windows.ts';
import {
  addPendingAttachments,
  attachPending,
  removePendingAttachments,
  usePendingAttachments,
} from './pending-attachments.ts';

interface Draft extends NewSupportTicket {
  files?: readonly PendingFile[];
  /** Identifies the ticket until the service has confirmed it. */
  id?: string | undefined;
}

const EMPTY: Draft = { title: '', category: 'other', priority: 'medium', content: '' };

/** The stored draft may be damaged. */
function readForm(stored: unknown): Draft {
  if (!isJsonObject(stored)) return EMPTY;
  const text = (field: 'title' | 'category' | 'priority' | 'content') => {
    const value = stored[field];
    return typeof value === 'string' ? value : EMPTY[field];
  };
  return {
    title: text('title'),
    category: text('category'),
    priority: text('priority'),
    content: text('content'),
    files: parsePendingFiles(stored.files) ?? [],
    id: (stored as Partial<Draft>).id,
  };
}

export interface NewSupportTicketOptions {
  /** Called after each attempt, since even a failed one may have created the ticket. */
  onCreated: () => void;
  /**
   * Called when the ticket has all its files, if the dialog is still open. `ticketId` is undefined if another window has
   * created the ticket.
   */
  onDone: (ticketId: number | undefined) => void;
}

export function useNewSupportTicket({ onCreated, onDone }: NewSupportTicketOptions) {
  const t = useTranslations('support');
  const draftKey = useDraftKey('support-tickets', 'new');
  const draft = readForm(useStoredDraft(draftKey));
  /** Set once the ticket is created: its text can't be changed any more, only files may still be missing. */
  const [created, setCreated] = useState<{ id: number; draft: Draft }>();
  const attachmentsKey = useDraftKey('support-files', created?.id ?? 0);
  const unattached = usePendingAttachments(attachmentsKey);
  const { saving, failure, setFailure, save } = useSave();

  const change = (fields: Partial<Draft>) => {
    const form = readForm(readStoredDraft(draftKey));
    storeDraft<Draft>(draftKey, { ...form, ...fields, id: form.id ?? crypto.randomUUID() });
  };
  const addFiles = (files: readonly PendingFile[]) => {
    if (created) addPendingAttachments(attachmentsKey, files, undefined);
    else change({ files: [...(readForm(readStoredDraft(draftKey)).files ?? []), ...files] });
  };
  const removeFile = (file: PendingFile) => {
    if (created) return removePendingAttachments(attachmentsKey, ({ id }) => id === file.id);
    change({ files: draft.files?.filter(({ id }) => id !== file.id) ?? [] });
    deletePendingFiles([file]);
  };
  /** To be called when the user closes the dialog. */
  const discard = () => {
    if (created) removePendingAttachments(attachmentsKey, () => true);
    else deletePendingFiles(draft.files ?? []);
    storeDraft(draftKey, undefined);
  };

  const create = async (): Promise<number | undefined> => {
    // Another window has just sent this draft.
    if (!readStoredDraft(draftKey)) return undefined;
    const last = readForm(readStoredDraft(draftKey));
    const { title, category, priority, content, files = [] } = last;
    const fields = { title: title.trim(), category, content: content.trim(), priority };
    const id = Number((await createSupportTicket(fields, last.id)).id);
    addPendingAttachments(draftKeyOf('support-files', id), files, undefined);
    storeDraft(draftKey, undefined);
    setCreated({ id, draft: last });
    return id;
  };
  const submit = () => {
    let ticketId = created?.id;
    return save(
      async (turn) => {
        ticketId ??= await withLock(draftKey, create);
        if (ticketId !== undefined) await attachPending(draftKeyOf('support-files', ticketId), ticketId);
        onCreated();
        // If the user has left the dialog meanwhile, they stay where they are.
        if (turn.newest()) onDone(ticketId);
      },
      (error) => {
        console.error('Failed to create support ticket:', error);
        onCreated();
        return t(ticketId === undefined ? 'error.createFailed' : 'error.ticketFilesFailed');
      },
    );
  };
  return {
    form: created?.draft ?? draft,
    files: created ? unattached : (draft.files ?? []),
    isCreated: created !== undefined,
    ...{ change, addFiles, removeFile, discard, submit, saving, failure, setFailure },
  };
}
