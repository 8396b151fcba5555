// Comments that were begun and not sent, so that they are there when their ticket is opened again.
import { registerOrgScopedReset } from '@/lib/workspace/org-scoped-resets.ts';

const drafts = new Map<string, string>();
registerOrgScopedReset(() => drafts.clear());

export function commentDraft(ticketSlug: string): string {
  return drafts.get(ticketSlug) ?? '';
}

export function keepCommentDraft(ticketSlug: string, text: string): void {
  if (text.trim()) drafts.set(ticketSlug, text);
  else drafts.delete(ticketSlug);
}
