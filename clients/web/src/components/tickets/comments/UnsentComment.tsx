// What somebody was writing about a ticket when it was deleted, to be copied. Whoever leaves the ticket leaves it.
import { useEffect } from 'react';
import { discardDraft, useDraft } from '@/lib/drafts/message-drafts.ts';
import { useCommentDraftPlace } from './comment-draft.ts';

export function UnsentComment({ ticketSlug }: { ticketSlug: string }) {
  const place = useCommentDraftPlace(ticketSlug);
  const { text } = useDraft(place);
  useEffect(() => () => discardDraft(place), [place]);
  if (!text.trim()) return null;
  return <p className="select-text whitespace-pre-wrap break-words rounded-md border px-3 py-2">{text}</p>;
}
