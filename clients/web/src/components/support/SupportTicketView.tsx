// A support ticket with its conversation. There are no events about replies, so the ticket is fetched again regularly.
import { ArrowLeft, MessageCircle } from 'lucide-react';
import { type ReactNode, useEffect, useRef, useState } from 'react';
import type { ConversationListHandle } from '@/components/ui/ConversationList.tsx';
import { ErrorState } from '@/components/ui/ErrorState.tsx';
import { IconButton } from '@/components/ui/IconButton.tsx';
import { MissingRecord } from '@/components/ui/MissingRecord.tsx';
import { PageHeader } from '@/components/ui/PageHeader.tsx';
import { Skeleton } from '@/components/ui/Skeleton.tsx';
import { UnsentText } from '@/components/ui/UnsentText.tsx';
import { useAsyncData } from '@/components/ui/use-async-data.ts';
import { useDraftKey } from '@/lib/drafts/draft-storage.ts';
import { isAlreadyGone } from '@/lib/errors/api-error.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useRouter } from '@/lib/navigation/navigation.ts';
import { getSupportTicketDetail, type SupportTicketDetail } from '@/lib/support/support-client.ts';
import { ReplyBox } from './ReplyBox.tsx';
import { SupportMessageList } from './SupportMessageList.tsx';
import { TicketBadges } from './TicketBadges.tsx';

/**
 * Loads one ticket with its messages and shows it as a conversation with a reply box, or with only
 * the unsent text once the ticket is closed. useSupportTicket repeats the load every 15 seconds
 * until a failure says that the ticket is gone. SupportTicketView chooses between conversation,
 * missing record, error and placeholder. It hands refetch to LoadedTicket as `onSent`, so a reply
 * doesn't have to wait for the next round.
 */
const POLL_MS = 15_000;

function useSupportTicket(id: number) {
  // Kept in a state of its own because the renewal interval is an input of the same hook call
  // whose failure decides it. Setting it renders again with `everyMs` undefined.
  const [isGone, setGone] = useState(false);
  return useAsyncData(() => getSupportTicketDetail(id), [id], {
    keepPreviousData: true,
    renewal: { everyMs: isGone ? undefined : POLL_MS },
    onSuccess: () => setGone(false),
    onError(failure) {
      console.error('Failed to load support ticket:', failure);
      // Other failures set this to false, so a passing fault doesn't end the polling.
      setGone(isAlreadyGone(failure));
    },
  });
}

export function SupportTicketView({ id }: { id: number }) {
  const t = useTranslations('support');
  const router = useRouter();
  const { data, error, refetch } = useSupportTicket(id);
  const toList = () => router.push('/support');
  const back = (
    <IconButton label={t('backToList')} onClick={toList}>
      <ArrowLeft />
    </IconButton>
  );
  // Data is checked before the error: while there is a conversation to show, a failed refresh
  // doesn't replace it or the reply being typed.
  if (data) return <LoadedTicket detail={data} back={back} onSent={refetch} />;
  // Has to precede the general error below, which would offer a retry for a ticket that is gone.
  if (isAlreadyGone(error)) {
    return (
      <MissingRecord icon={MessageCircle} title={t('notFound')} backText={t('backToList')} onBack={toList} />
    );
  }
  if (error) {
    return (
      <>
        {back}
        <ErrorState title={t('error.loadFailed')} retryLabel={t('retry')} onRetry={refetch} />
      </>
    );
  }
  return (
    <div className="flex flex-col gap-4">
      <Skeleton className="h-12 w-3/5" />
      <Skeleton className="h-60" />
      <Skeleton className="h-28" />
    </div>
  );
}

interface LoadedTicketProps {
  detail: SupportTicketDetail;
  back: ReactNode;
  onSent: () => void;
}

function LoadedTicket({ detail: { ticket, messages }, back, onSent }: LoadedTicketProps) {
  // `ticket` may be undefined here, which makes the number NaN. The hook still has to run, since
  // React needs the same hooks in each render; the check for a missing ticket therefore comes
  // after the last one.
  const draftKey = useDraftKey('support-replies', Number(ticket?.id));
  const conversation = useRef<HTMLDivElement>(null);
  const list = useRef<ConversationListHandle>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: scrolls to the end for each new message
  useEffect(() => list.current?.scrollToEnd(), [messages.length]);
  // The list entry or dialog that had the focus is gone.
  useEffect(() => {
    // The body is the active element when nothing else has the focus. A control that already has
    // it is left alone.
    if (document.activeElement !== document.body) return;
    // Without `preventScroll`, focusing could move the conversation away from the end to which the
    // effect above has scrolled.
    conversation.current?.querySelector('section')?.focus({ preventScroll: true });
  }, []);
  if (!ticket) return null;
  return (
    <div className="flex flex-col gap-4">
      <PageHeader
        before={back}
        title={ticket.title}
        description={
          <span className="mt-1 flex flex-wrap items-center gap-x-3 gap-y-1 text-xs">
            <TicketBadges ticket={ticket} />
            <span>
              #{String(ticket.id)} · {new Date(ticket.createdAt).toLocaleDateString()}
            </span>
          </span>
        }
      />
      <div ref={conversation} className="overflow-hidden rounded-md border">
        <SupportMessageList ref={list} messages={messages} label={ticket.title} />
        {ticket.status === 'closed' ? (
          <UnsentText draftKey={draftKey} />
        ) : (
          <ReplyBox ticketId={Number(ticket.id)} messages={messages} onSent={onSent} />
        )}
      </div>
    </div>
  );
}
