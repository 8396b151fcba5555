// The name over a message of a support ticket.
import type { SupportTicketMessage } from '@/lib/support/support-client.ts';

export function authorOf({
  user,
  isAdminReply,
}: Pick<SupportTicketMessage, 'user' | 'isAdminReply'>): string {
  return user?.name || user?.email || (isAdminReply ? 'Admin' : '');
}
