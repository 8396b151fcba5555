// The form for a new support ticket: what it holds, over a restart as well, and what becomes of it.
import { isJsonObject } from '@corvantile/state/messages/json-text.ts';
import { useState } from 'react';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { forgetFiles, type KeptFile, readKeptFiles } from '@/lib/saved-text/kept-files.ts';
import { inOneWindow } from '@/lib/saved-text/open-windows.ts';
import {
  keepUnsent,
  readUnsent,
  unsentPlace,
  useUnsent,
  useUnsentPlace,
} from '@/lib/saved-text/unsent-texts.ts';
import { useLatestOnly } from '@/lib/session/latest-only.ts';
import type { NewSupportTicket } from '@/lib/support/support-client.ts';
import { createSupportTicket } from '@/lib/support/support-posts.ts';
import { findSentTicket, type UnconfirmedSupportTicket } from '@/lib/support/unconfirmed-support-ticket.ts';
import { attachMissing, forgetMissing, noteMissing, useMissingFiles } from './missing-files.ts';

interface Draft extends NewSupportTicket {
  files?: readonly KeptFile[];
  /** What was sent from here and has no answer. */
  unconfirmed?: UnconfirmedSupportTicket | undefined;
}

const EMPTY: Draft = { title: '', category: 'other', priority: 'medium', content: '' };

/** What is stored may be damaged. */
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
    files: readKeptFiles(stored.files) ?? [],
    // Without its fields it is like no ticket.
    unconfirmed: (stored as Partial<Draft>).unconfirmed,
  };
}

export interface NewSupportTicketOptions {
  /** There is a new ticket, perhaps still without its files; or its answer was lost. */
  onCreated: () => void;
  /** It has all its files, and the dialog is still open. Without an id another window has created it. */
  onDone: (ticketId: number | undefined) => void;
}

export function useNewSupportTicket({ onCreated, onDone }: NewSupportTicketOptions) {
  const t = useTranslations('support');
  const latest = useLatestOnly();
  const place = useUnsentPlace('support-tickets', 'new');
  const draft = readForm(useUnsent(place));
  /** The ticket is there and its text can't be changed any more; only files are still missing. */
  const [created, setCreated] = useState<{ id: number; draft: Draft }>();
  const filesPlace = useUnsentPlace('support-files', created?.id ?? 0);
  const missing = useMissingFiles(filesPlace);
  const [submitting, setSubmitting] = useState(false);
  const [error, setError] = useState<string>();

  const change = (fields: Partial<Draft>) =>
    keepUnsent<Draft>(place, { ...readForm(readUnsent(place)), ...fields });
  const addFiles = (files: readonly KeptFile[]) => {
    if (created) noteMissing(filesPlace, files, undefined);
    else change({ files: [...(readForm(readUnsent(place)).files ?? []), ...files] });
  };
  const removeFile = (file: KeptFile) => {
    if (created) return forgetMissing(filesPlace, ({ id }) => id === file.id);
    change({ files: draft.files?.filter(({ id }) => id !== file.id) ?? [] });
    forgetFiles([file]);
  };
  /** The user has closed the dialog. */
  const discard = () => {
    if (created) forgetMissing(filesPlace, () => true);
    else forgetFiles(draft.files ?? []);
    keepUnsent(place, undefined);
  };

  /** Goes on with the ticket that an earlier try has created, if only its answer was lost. */
  const createOnce = async (): Promise<number | undefined> => {
    // Another window has just sent the same form.
    if (!readUnsent(place)) return undefined;
    const last = readForm(readUnsent(place));
    const { title, category, priority, content, files = [], unconfirmed } = last;
    const fields = { title: title.trim(), category, content: content.trim(), priority };
    let id = unconfirmed && (await findSentTicket(unconfirmed, fields));
    if (id === undefined) {
      change({ unconfirmed: { ...fields, sentAt: Date.now() } });
      id = Number((await createSupportTicket(fields)).id);
    }
    noteMissing(unsentPlace('support-files', id), files, undefined);
    keepUnsent(place, undefined);
    setCreated({ id, draft: last });
    return id;
  };
  const submit = async () => {
    const turn = latest.start();
    setError(undefined);
    setSubmitting(true);
    let ticketId = created?.id;
    try {
      ticketId ??= await inOneWindow(place, createOnce);
      if (ticketId !== undefined) await attachMissing(unsentPlace('support-files', ticketId), ticketId);
      onCreated();
      // A user who has left the dialog meanwhile stays where they went.
      if (turn.newest()) onDone(ticketId);
    } catch (failure) {
      console.error('Failed to create support ticket:', failure);
      setError(t(ticketId === undefined ? 'error.createFailed' : 'error.ticketFilesFailed'));
      setSubmitting(false);
      onCreated();
    }
  };
  return {
    form: created?.draft ?? draft,
    files: created ? missing : (draft.files ?? []),
    isCreated: created !== undefined,
    ...{ change, addFiles, removeFile, discard, submit, submitting, error, setError },
  };
}
