// Files whose ticket or reply is there while they are not attached to it yet. They follow by themselves when the ticket is opened again,
// or with the next press on "Send".
import { forgetFiles, type KeptFile, readFile, readKeptFiles } from '@/lib/saved-text/kept-files.ts';
import { inOneWindow } from '@/lib/saved-text/open-windows.ts';
import { keepUnsent, readUnsent, useUnsent } from '@/lib/saved-text/unsent-texts.ts';
import type { SupportTicketMessage } from '@/lib/support/support-client.ts';
import { uploadAttachments } from '@/lib/support/support-posts.ts';

export interface MissingFile extends KeptFile {
  /** Nothing for files of the ticket itself. */
  messageId?: number | undefined;
}

const NONE: readonly MissingFile[] = [];

const read = (place: string) => readKeptFiles<MissingFile>(readUnsent(place)) ?? NONE;

export const hasMissing = (place: string): boolean => read(place).length > 0;

export const useMissingFiles = (place: string) => readKeptFiles<MissingFile>(useUnsent(place)) ?? NONE;

export function noteMissing(place: string, files: readonly KeptFile[], messageId: number | undefined): void {
  if (files.length > 0) keepUnsent(place, [...read(place), ...files.map((file) => ({ ...file, messageId }))]);
}

export function forgetMissing(place: string, isGone: (file: MissingFile) => boolean): void {
  const files = read(place);
  const gone = files.filter(isGone);
  if (gone.length === 0) return;
  const left = files.filter((file) => !gone.includes(file));
  keepUnsent(place, left.length > 0 ? left : undefined);
  forgetFiles(gone);
}

/** Files that were sent together appear together: one of them says that the others are there. */
export function forgetAttached(place: string, messages: readonly SupportTicketMessage[]): void {
  forgetMissing(place, ({ messageId, name }) =>
    messages.some(
      ({ id, attachments }) =>
        (messageId === undefined || Number(id) === messageId) &&
        attachments.some(({ originalName }) => originalName === name),
    ),
  );
}

export async function attachMissing(place: string, ticketId: number): Promise<void> {
  const attachAll = async () => {
    for (const messageId of new Set(read(place).map((file) => file.messageId))) {
      const files = read(place).filter((file) => file.messageId === messageId);
      const target = messageId === undefined ? { ticketId } : { ticketId, messageId };
      await uploadAttachments(target, await Promise.all(files.map(readFile)));
      forgetMissing(place, ({ id }) => files.some((file) => file.id === id));
    }
  };
  await inOneWindow(place, attachAll);
}
