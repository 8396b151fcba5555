// Files of a ticket or reply that is created, but to which they are not attached yet. They are attached when the ticket is next
// opened, or when the user next presses "Send".

import { readStoredDraft, storeDraft, useStoredDraft } from '@/lib/drafts/draft-storage.ts';
import {
  deletePendingFiles,
  type PendingFile,
  parsePendingFiles,
  readPendingFile,
} from '@/lib/drafts/pending-files.ts';
import type { SupportTicketMessage } from '@/lib/support/support-client.ts';
import { uploadAttachments } from '@/lib/support/support-posts.ts';
import { withLock } from '@/lib/window/open-windows.ts';

export interface PendingAttachment extends PendingFile {
  /** Undefined for files of the ticket itself. */
  messageId?: number | undefined;
}

const NONE: readonly PendingAttachment[] = [];

const read = (draftKey: string) => parsePendingFiles<PendingAttachment>(readStoredDraft(draftKey)) ?? NONE;

export const hasPendingAttachments = (draftKey: string): boolean => read(draftKey).length > 0;

export const usePendingAttachments = (draftKey: string) =>
  parsePendingFiles<PendingAttachment>(useStoredDraft(draftKey)) ?? NONE;

export function addPendingAttachments(
  draftKey: string,
  files: readonly PendingFile[],
  messageId: number | undefined,
): void {
  if (files.length > 0)
    storeDraft(draftKey, [...read(draftKey), ...files.map((file) => ({ ...file, messageId }))]);
}

export function removePendingAttachments(
  draftKey: string,
  isGone: (file: PendingAttachment) => boolean,
): void {
  const files = read(draftKey);
  const gone = files.filter(isGone);
  if (gone.length === 0) return;
  const left = files.filter((file) => !gone.includes(file));
  storeDraft(draftKey, left.length > 0 ? left : undefined);
  deletePendingFiles(gone);
}

/** Removes files that the messages have. The service attaches the files of a message all at once, so one name is enough. */
export function removeAttached(draftKey: string, messages: readonly SupportTicketMessage[]): void {
  removePendingAttachments(draftKey, ({ messageId, name }) =>
    messages.some(
      ({ id, attachments }) =>
        (messageId === undefined || Number(id) === messageId) &&
        attachments.some(({ originalName }) => originalName === name),
    ),
  );
}

export async function attachPending(draftKey: string, ticketId: number): Promise<void> {
  const attachAll = async () => {
    for (const messageId of new Set(read(draftKey).map((file) => file.messageId))) {
      const files = read(draftKey).filter((file) => file.messageId === messageId);
      const target = messageId === undefined ? { ticketId } : { ticketId, messageId };
      await uploadAttachments(target, await Promise.all(files.map(readPendingFile)));
      removePendingAttachments(draftKey, ({ id }) => files.some((file) => file.id === id));
    }
  };
  await withLock(draftKey, attachAll);
}
