// What the user was writing on a ticket that was deleted, in any window or while none was open: it is offered to be copied.
import { useEffect } from 'react';
import { takeAbandonedTexts } from '@/lib/drafts/autosave-storage.ts';
import { draftKeyOf, draftsRestored, storedDraftKeys } from '@/lib/drafts/draft-storage.ts';
import { keepLeftoverText } from '@/lib/drafts/leftover-texts.ts';
import { discardDraft, readDraft, useDraft } from '@/lib/drafts/message-drafts.ts';
import { isAlreadyGone } from '@/lib/errors/api-error.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useRenewal } from '@/lib/realtime/use-renewal.ts';
import { currentOrgSlug } from '@/lib/session/auth-store.ts';
import { getTicket } from '@/lib/tickets/ticket-client.ts';
import { documentAsPlainText } from '../block-editor/document-text.ts';
import { useCommentDraftKey } from './comments/comment-draft.ts';

/** The keys of the stored drafts on tickets, by the ticket's slug. */
function storedTicketDrafts(): ReadonlyMap<string, readonly string[]> {
  const places = [
    draftKeyOf('ticket-comments', ''),
    // Descriptions that could not be saved.
    draftKeyOf('refused-texts', `${currentOrgSlug()}/tickets/`),
  ];
  const slugOf = (key: string) => {
    const place = places.find((start) => key.startsWith(start));
    return place && key.slice(place.length).split('/')[0];
  };
  const keys = [...storedDraftKeys('ticket-comments'), ...storedDraftKeys('refused-texts')];
  const drafts = Map.groupBy(keys, slugOf);
  // Earlier versions stored edits of comments without their ticket.
  for (const other of [undefined, 'edit']) drafts.delete(other);
  return drafts as ReadonlyMap<string, readonly string[]>;
}

/** `owner` is the key of the author's leftover texts. */
function keepDrafts(keys: readonly string[], reason: string, owner?: string): void {
  for (const key of keys) {
    for (const { text } of takeAbandonedTexts(key))
      keepLeftoverText(reason, documentAsPlainText(text), owner);
    const { text, sending } = readDraft(key);
    // A comment that is being sent returns to the draft if that fails.
    if (text === '' || sending.length > 0) continue;
    keepLeftoverText(reason, text, owner);
    discardDraft(key);
  }
}

/** For every window: tickets may be deleted while the user is elsewhere, or has no window open. */
export function useLeftoverTicketTexts(): void {
  const t = useTranslations('leftoverTexts');
  const keep = async () => {
    await draftsRestored;
    const org = currentOrgSlug();
    const owner = draftKeyOf('leftover-texts', '');
    const keepIfGone = async ([slug, keys]: [string, readonly string[]]) => {
      const failure = await getTicket(org, slug).then(
        () => undefined,
        (error: unknown) => error,
      );
      if (isAlreadyGone(failure)) keepDrafts(keys, t('ticketDeleted', { slug }), owner);
    };
    await Promise.all([...storedTicketDrafts()].map(keepIfGone));
  };
  useRenewal(keep, { onEvent: (event) => event.type === 'ticket:deleted' });
}

/** Takes the place of the comments when their ticket is deleted. Renders nothing. */
export function LeftoverComments({ ticketSlug: slug }: { ticketSlug: string }) {
  const t = useTranslations('leftoverTexts');
  const draft = useDraft(useCommentDraftKey(slug));
  // biome-ignore lint/correctness/useExhaustiveDependencies: a comment that was being sent may have come back to the draft
  useEffect(() => {
    keepDrafts(storedTicketDrafts().get(slug) ?? [], t('ticketDeleted', { slug }));
  }, [draft, slug, t]);
  return null;
}
