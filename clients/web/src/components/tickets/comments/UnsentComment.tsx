// The draft of a comment whose ticket was deleted, so that the user can copy it. It is discarded when they leave the ticket.
import { useEffect } from 'react';
import { discardDraft, useDraft } from '@/lib/drafts/message-drafts.ts';
import { useCommentDraftKey } from './comment-draft.ts';

export function UnsentComment({ ticketSlug }: { ticketSlug: string }) {
  const draftKey = useCommentDraftKey(ticketSlug);
  const { text } = useDraft(draftKey);
  useEffect(() => () => discardDraft(draftKey), [draftKey]);
  if (!text.trim()) return null;
  return <p className="select-text whitespace-pre-wrap break-words rounded-md border px-3 py-2">{text}</p>;
}
