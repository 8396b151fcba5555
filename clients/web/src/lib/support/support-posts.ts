// Creates tickets and messages with their files. The text is created first, then the window uploads the files to storage.
import {
  type AttachmentEntry,
  type AttachmentTarget,
  addSupportTicketMessageConnect,
  associateAttachmentsConnect,
  createSupportTicketConnect,
  type NewSupportTicket,
  presignAttachmentUploadConnect,
  type SupportTicket,
  type SupportTicketMessage,
} from './support-client.ts';

async function upload(target: AttachmentTarget, file: File): Promise<AttachmentEntry> {
  const contentType = file.type || 'application/octet-stream';
  const { putUrl, storageKey } = await presignAttachmentUploadConnect({
    ...target,
    filename: file.name,
    contentType,
    size: file.size,
  });
  const headers = { 'Content-Type': contentType };
  const answer = await fetch(putUrl, { method: 'PUT', headers, body: file });
  if (!answer.ok) throw new Error(`attachment upload failed for ${file.name}: ${answer.status}`);
  const entry = { storageKey, filename: file.name, contentType, size: BigInt(file.size) };
  return target.messageId === undefined ? entry : { ...entry, messageId: BigInt(target.messageId) };
}

/** Uploads one file after the other, then attaches all of them at once. If one fails, none is attached. */
export async function uploadAttachments(target: AttachmentTarget, files: readonly File[]): Promise<void> {
  if (files.length === 0) return;
  const entries: AttachmentEntry[] = [];
  for (const file of files) entries.push(await upload(target, file));
  await associateAttachmentsConnect(target.ticketId, entries);
}

/** With the same `draftId` a retry repeats only the files. */
export async function createSupportTicket(
  { files = [], ...fields }: NewSupportTicket & { files?: readonly File[] },
  draftId?: string,
): Promise<SupportTicket> {
  const created = await createSupportTicketConnect(fields, draftId);
  await uploadAttachments({ ticketId: Number(created.id) }, files);
  return created;
}

/** The same for a reply. */
export async function addSupportTicketMessage(
  ticketId: number,
  content: string,
  files: readonly File[] = [],
  draftId?: string,
): Promise<SupportTicketMessage> {
  const created = await addSupportTicketMessageConnect(ticketId, content, draftId);
  await uploadAttachments({ ticketId, messageId: Number(created.id) }, files);
  return created;
}
