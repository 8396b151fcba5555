// The description of a ticket, which is saved while the user types. If it can't be read, the rest of the ticket stays on show.

import type { CachedTicket } from '@corvantile/state/ticket/ticket-records.ts';
import { useEffect, useMemo } from 'react';
import { documentAsPlainText } from '@/components/block-editor/document-text.ts';
import {
  hasArrived,
  isOverwritten,
  isSameText,
  mergeDocumentTexts,
  withPartIds,
} from '@/components/block-editor/document-versions.ts';
import { LazyBlockEditor } from '@/components/block-editor/LazyBlockEditor.tsx';
import { TextBoundary } from '@/components/ui/ErrorBoundary.tsx';
import { keepLeftoverText } from '@/lib/drafts/leftover-texts.ts';
import { useAutosave } from '@/lib/drafts/use-autosave.ts';
import { getLocalizedErrorMessage } from '@/lib/errors/api-error.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { getTicket } from '@/lib/tickets/ticket-client.ts';
import { useTicketStore } from '@/lib/tickets/ticket-store.ts';
import { descriptionKey } from './description-key.ts';
import { FailureNotice } from './FailureNotice.tsx';

/**
 * Feeds the ticket's content to the editor and its changes to `useAutosave`, which saves them
 * through the ticket store under a key made of org and slug. The content from the ticket and the
 * content fetched by `latest` both pass through `withPartIds`, so merging compares documents of
 * the same form. A failed save shows a notice with a retry; text left over from a deleted ticket
 * is kept as plain text.
 */
const SAVE_DELAY_MS = 800;

interface TicketDescriptionProps {
  ticket: CachedTicket;
  org: string;
  editable: boolean;
}

/**
 * A component can't catch what it throws itself while rendering, so the boundary sits out here,
 * around the hooks and the editor.
 */
export function TicketDescription(props: TicketDescriptionProps) {
  const { content } = props.ticket;
  return (
    <TextBoundary of={content} text={() => documentAsPlainText(content)}>
      <SavedDescription {...props} />
    </TextBoundary>
  );
}

function SavedDescription({ ticket: { slug, content = '' }, org, editable }: TicketDescriptionProps) {
  const t = useTranslations();
  // Recomputed only when the content changes, so typing doesn't prepare the stored document again.
  const stored = useMemo(() => withPartIds(content), [content]);
  const { text, write, failure, retry } = useAutosave(descriptionKey(org, slug), stored, {
    delayMs: SAVE_DELAY_MS,
    merge: mergeDocumentTexts,
    isOverwritten,
    hasArrived,
    isSame: isSameText,
    latest: async () => withPartIds((await getTicket(org, slug)).content ?? ''),
    async save(content) {
      try {
        await useTicketStore.getState().updateTicket(slug, { content }, org);
      } catch (error) {
        console.error('Failed to update content:', error);
        // Thrown again so that `useAutosave` learns of the failure. Swallowed here, the save would
        // look successful and the notice would stay away.
        throw error;
      }
    },
  });
  // The ticket was deleted before this could be saved.
  const isLeftOver = !editable && text !== stored;
  // Runs again whenever the text changes while it is left over. If it equals the stored one,
  // nothing was unsaved and nothing is kept.
  useEffect(() => {
    if (isLeftOver) keepLeftoverText(t('leftoverTexts.ticketDeleted', { slug }), documentAsPlainText(text));
  }, [isLeftOver, text, slug, t]);
  return (
    <>
      {editable && failure !== undefined && (
        <FailureNotice
          text={t('tickets.detail.notSaved', {
            reason: getLocalizedErrorMessage(failure, t, 'Failed to update ticket'),
          })}
          onRetry={retry}
        />
      )}
      <div className="focus-ring max-h-[65vh] min-h-50 overflow-y-auto rounded-md border py-2 has-[[contenteditable]:focus]:outline-solid">
        <LazyBlockEditor
          label={t('tickets.createDialog.content')}
          initialContent={text}
          onChange={write}
          editable={editable}
        />
      </div>
    </>
  );
}
