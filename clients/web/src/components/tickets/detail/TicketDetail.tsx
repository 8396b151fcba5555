// The page of a ticket: title, status, description, comments, and the rail beside them.
import type { CachedTicket } from '@corvantile/state/ticket/ticket-records.ts';
import { useEffect, useRef } from 'react';
import { toast } from 'sonner';
import { ConfirmDialog } from '@/components/ui/ConfirmDialog.tsx';
import { DetailLayout } from '@/components/ui/DetailLayout.tsx';
import { EmptyState } from '@/components/ui/EmptyState.tsx';
import { ErrorState } from '@/components/ui/ErrorState.tsx';
import { Notice } from '@/components/ui/Notice.tsx';
import { NotLoaded } from '@/components/ui/NotLoaded.tsx';
import { useConfirmDialog } from '@/components/ui/use-confirm-dialog.ts';
import { discardUnsaved } from '@/lib/drafts/use-autosave.ts';
import { getLocalizedErrorMessage } from '@/lib/errors/api-error.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useRouter } from '@/lib/navigation/navigation.ts';
import { useLatestOnly } from '@/lib/requests/latest-only.ts';
import { currentOrgSlug } from '@/lib/session/auth-store.ts';
import { useTicketStore } from '@/lib/tickets/ticket-store.ts';
import { CommentsList } from '../comments/CommentsList.tsx';
import { LabelsList } from '../LabelsList.tsx';
import { LeftoverComments } from '../leftover-ticket-texts.ts';
import { useTicketAddress } from '../use-ticket-address.ts';
import { descriptionKey } from './description-key.ts';
import { FailureNotice } from './FailureNotice.tsx';
import { InlineEditableText } from './InlineEditableText.tsx';
import { StatusSelect } from './StatusSelect.tsx';
import { TicketDescription } from './TicketDescription.tsx';
import { TicketDetailSidebar } from './TicketDetailSidebar.tsx';
import { TicketDetailSkeleton } from './TicketDetailSkeleton.tsx';
import { TicketFacts } from './TicketFacts.tsx';
import { TicketOverflowMenu } from './TicketOverflowMenu.tsx';
import { useOpenTicket } from './use-open-ticket.ts';
import { useTicketExtraData } from './use-ticket-extra-data.ts';

/** Needs a `key` for each ticket. */
export function TicketDetail({ slug }: { slug: string }) {
  // Turns the state of the opened ticket into a page: a skeleton, an empty state, an error with a
  // retry, or the ticket itself. `OpenTicketView` hands title, status and deletion to the ticket
  // store, while the description saves itself under a key of org and slug. Deletion ties these
  // together, since that unsaved text has to be discarded along with the ticket.
  const t = useTranslations();
  const open = useOpenTicket(slug);
  switch (open.state) {
    case 'loading':
      return <TicketDetailSkeleton />;
    case 'missing':
      return <EmptyState size="full" title={t('tickets.detail.notFound')} />;
    case 'failed':
      return (
        <ErrorState
          size="full"
          title={t('tickets.detail.loadFailed')}
          description={open.reason}
          retryLabel={t('tickets.detail.retry')}
          onRetry={open.retry}
        />
      );
    // Covers `deleted` as well as `open`. Both render the same component in the same place, so its
    // state, such as a dialog or a half-written text, survives when the ticket is deleted under
    // the user.
    default:
      return (
        <OpenTicketView
          ticket={open.ticket}
          isDeleted={open.state === 'deleted'}
          failure={open.state === 'open' ? open.failure : undefined}
          retry={open.retry}
        />
      );
  }
}

interface OpenTicketViewProps {
  ticket: CachedTicket;
  /** Another user has deleted the ticket. Its texts can still be read and copied. */
  isDeleted: boolean;
  /** Why the ticket could not be refreshed. */
  failure: string | undefined;
  retry: () => void;
}

function OpenTicketView({ ticket, isDeleted, failure, retry }: OpenTicketViewProps) {
  const t = useTranslations();
  const router = useRouter();
  const addressOf = useTicketAddress();
  const { slug } = ticket;
  const extra = useTicketExtraData(slug, !isDeleted);
  const { dialogProps, confirm } = useConfirmDialog();
  // Tells this user's own deletion from that of someone else. A ref takes effect at once and
  // without a render, so it already holds if the ticket turns up as deleted while the request is
  // running.
  const leaving = useRef(false);
  const removals = useLatestOnly();
  const messageOf = (error: unknown, fallback: string) => getLocalizedErrorMessage(error, t, fallback);

  // The callbacks below capture this value. If the current org changes during an `await`, `remove`
  // still discards the description under the key of the org it was rendered with.
  const org = currentOrgSlug();
  // Failures are passed on, because `InlineEditableText` needs the rejection to keep its field
  // open and show the reason. A title of spaces alone resolves without an update, which closes the
  // field.
  const saveTitle = async (title: string) => {
    // An empty title is not saved, and the old one is shown again.
    if (title.trim()) await useTicketStore.getState().updateTicket(slug, { title }, org);
  };
  // Catches every failure, since `StatusSelect` relies on a promise that never rejects. The toast
  // is what tells the user.
  const changeStatus = async (status: string) => {
    try {
      await useTicketStore.getState().updateTicketStatus(slug, status);
    } catch (error) {
      console.error('Failed to update status:', error);
      toast.error(messageOf(error, 'Failed to update status'));
    }
  };
  const remove = async () => {
    const confirmed = await confirm({
      title: t('tickets.detail.deleteTicket'),
      description: t('tickets.detail.deleteConfirmation', { slug }),
      variant: 'destructive',
      confirmText: t('common.delete'),
      cancelText: t('common.cancel'),
    });
    if (!confirmed) return;
    // Set before the request starts. Otherwise the page could switch to its deleted look, with the
    // warning and the leftover comments, just before the user is taken away from it.
    leaving.current = true;
    // Has to start before the `await`, so that `newest()` can tell afterwards whether this removal
    // still counts.
    const removal = removals.start();
    try {
      await useTicketStore.getState().deleteTicket(slug);
      // Waits for the deletion to succeed, because after a refusal the ticket lives on and its
      // unsaved description is still wanted. It also comes before the navigation that takes the
      // editor off the page.
      discardUnsaved(descriptionKey(org, slug));
      // The user may have left the page meanwhile.
      if (removal.newest()) router.push(addressOf());
    } catch (error) {
      // The ticket still exists, so a later deletion by another user must show as one again.
      leaving.current = false;
      console.error('Failed to delete ticket:', error);
      toast.error(messageOf(error, 'Failed to delete ticket'));
    }
  };

  // With `isDeleted` true and `leaving` false, the page shows the warning, locks status and
  // description and lists leftover comments. With both true it keeps its normal look until the
  // router moves on.
  const isGone = isDeleted && !leaving.current;
  // The work is in the cleanup, which runs when the page closes, not when the deletion is noticed:
  // until then the user can still copy the text. While `isGone` is false, no cleanup is
  // registered.
  useEffect(() => {
    // When the user leaves a deleted ticket, its unsaved text is discarded.
    if (isGone) return () => discardUnsaved(descriptionKey(org, slug));
  }, [isGone, org, slug]);
  return (
    <DetailLayout
      railLabel={slug}
      rail={
        <TicketDetailSidebar
          ticket={ticket}
          {...extra}
          actions={<TicketOverflowMenu onDelete={remove} />}
          isDeleted={isGone}
        />
      }
      after={
        <div className="p-4">
          {isGone ? (
            <LeftoverComments ticketSlug={slug} />
          ) : (
            <>
              <CommentsList
                ticketSlug={slug}
                comments={extra.comments}
                isPartial={extra.missing.comments !== undefined}
                actions={extra}
              />
              {extra.missing.comments === 'failed' && (
                <NotLoaded onRetry={extra.retry} className="mt-4 pl-11" />
              )}
            </>
          )}
        </div>
      }
    >
      <div className="flex flex-col gap-3 p-4">
        {isGone && <Notice tone="warning">{t('tickets.detail.gone')}</Notice>}
        {failure && <FailureNotice text={failure} onRetry={retry} />}
        <div className="flex items-center gap-2">
          <span className="font-mono text-muted-foreground text-xs">{slug}</span>
          <StatusSelect value={ticket.status} onChange={changeStatus} disabled={isGone} />
        </div>
        <InlineEditableText
          value={ticket.title}
          onSave={saveTitle}
          draftId={`tickets/${slug}/title`}
          label={t('tickets.createDialog.titleLabel')}
          placeholder={t('tickets.createDialog.titlePlaceholder')}
          className="font-semibold text-[22px]/8"
        />
        <TicketFacts ticket={ticket} />
        <LabelsList labels={ticket.labels} />
        <TicketDescription ticket={ticket} org={org} editable={!isGone} />
      </div>
      <ConfirmDialog {...dialogProps} />
    </DetailLayout>
  );
}
