// Support tickets: requests of a user to the operators of the service. They belong to the user, not to an organisation.

import {
  type SupportTicket,
  type SupportTicketAttachment,
  type SupportTicketDetail,
  type SupportTicketMessage,
  SupportTicketService,
} from '@corvantile/schema/support_ticket';
import { call } from '@/lib/requests/service-call.ts';

export type { SupportTicket, SupportTicketAttachment, SupportTicketDetail, SupportTicketMessage };

export interface SupportTicketPage {
  items: SupportTicket[];
  /**
   * Counts the tickets on all pages, not just those in `items`; `totalPages` is worked out from
   * it.
   */
  total: number;
  /** From 1. */
  page: number;
  pageSize: number;
  /**
   * 0 when there are no tickets, although `page` is still 1 then.
   */
  totalPages: number;
}

export interface NewSupportTicket {
  title: string;
  category: string;
  content: string;
  priority: string;
}

/** The ticket, or the message of a ticket, that files are attached to. */
export interface AttachmentTarget {
  ticketId: number;
  messageId?: number;
}

/** An uploaded file to attach to a ticket. */
export interface AttachmentEntry {
  storageKey: string;
  filename: string;
  contentType: string;
  /**
   * A bigint, as the request takes it: entries are sent on without conversion, unlike the plain
   * number ids of `AttachmentTarget`.
   */
  size: bigint;
  messageId?: bigint;
}

const { method } = SupportTicketService;

export async function listSupportTickets({
  status = '',
  page = 1,
  pageSize = 20,
}: {
  status?: string;
  page?: number;
  pageSize?: number;
} = {}): Promise<SupportTicketPage> {
  // The service counts in rows, not pages: page 3 of 20 skips 40 rows. Page 0 would give an offset
  // of -20, so pages must start from 1.
  const { items, total } = await call(method.listSupportTickets, {
    status,
    offset: (page - 1) * pageSize,
    limit: pageSize,
  });
  // A part-filled last page counts as a whole one: 41 tickets at 20 a page make 3 pages. A page
  // size of 0 gives 1 instead of a division by zero.
  const totalPages = pageSize > 0 ? Math.ceil(Number(total) / pageSize) : 1;
  return { items, total: Number(total), page, pageSize, totalPages };
}

export async function getSupportTicketDetail(id: number): Promise<SupportTicketDetail> {
  // `BigInt` throws a RangeError for a number with a fraction or for NaN, so such an id rejects
  // before any request is made.
  const detail = await call(method.getSupportTicket, { id: BigInt(id) });
  // A message field can be unset in a reply, so callers get a rejection here rather than a detail
  // without its ticket.
  if (!detail.ticket) throw new Error('support ticket detail response missing ticket');
  return detail;
}

export async function getSupportTicketAttachmentUrl(attachmentId: number): Promise<{ url: string }> {
  const { url } = await call(method.getAttachmentUrl, { attachmentId: BigInt(attachmentId) });
  return { url };
}

export function createSupportTicketConnect(
  ticket: NewSupportTicket,
  draftId?: string,
): Promise<SupportTicket> {
  const { title, category, content, priority } = ticket;
  // Fields are picked by name, so further properties of the caller's object stay out of the
  // request. The draft id travels beside the message, not in it.
  return call(method.createSupportTicket, { title, category, content, priority }, draftId);
}

export function addSupportTicketMessageConnect(
  ticketId: number,
  content: string,
  draftId?: string,
): Promise<SupportTicketMessage> {
  return call(method.addSupportTicketMessage, { ticketId: BigInt(ticketId), content }, draftId);
}

/** Returns a URL to upload the file to, and the key under which it is stored then. */
export async function presignAttachmentUploadConnect({
  ticketId,
  messageId,
  filename,
  contentType,
  size,
}: AttachmentTarget & { filename: string; contentType: string; size: number }): Promise<{
  putUrl: string;
  storageKey: string;
}> {
  // An absent `messageId` stays unset, which means the file belongs to the ticket itself. The
  // check is needed because `BigInt(undefined)` throws.
  const { putUrl, storageKey } = await call(method.presignAttachmentUpload, {
    ticketId: BigInt(ticketId),
    messageId: messageId === undefined ? undefined : BigInt(messageId),
    filename,
    contentType,
    size: BigInt(size),
  });
  return { putUrl, storageKey };
}

export async function associateAttachmentsConnect(
  ticketId: number,
  attachments: AttachmentEntry[],
): Promise<SupportTicketAttachment[]> {
  // All entries go in a single request, so callers finish their uploads first.
  const { items } = await call(method.associateAttachments, { ticketId: BigInt(ticketId), attachments });
  return items;
}
