// What somebody was writing about a ticket when it was deleted, to be copied. Whoever leaves the ticket leaves it.
import { useEffect } from 'react';
import { useWrittenText } from '@/lib/saved-text/returned-texts.ts';
import { keepUnsent } from '@/lib/saved-text/unsent-texts.ts';
import { useCommentDraftPlaces } from './comment-draft.ts';

export function UnsentComment({ ticketSlug }: { ticketSlug: string }) {
  const { place, replyPlace } = useCommentDraftPlaces(ticketSlug);
  const text = useWrittenText(place);
  useEffect(
    () => () => {
      keepUnsent(place, undefined);
      keepUnsent(replyPlace, undefined);
    },
    [place, replyPlace],
  );
  if (!text.trim()) return null;
  return <p className="select-text whitespace-pre-wrap break-words rounded-md border px-3 py-2">{text}</p>;
}
