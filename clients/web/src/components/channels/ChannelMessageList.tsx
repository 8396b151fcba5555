// A channel's conversation, oldest first. It opens where reading goes on, else at the newest message, and stays there.
import { MessagesSquare } from 'lucide-react';
import { Fragment, type Ref, type RefObject, useEffect, useRef } from 'react';
import { ConfirmDialog } from '@/components/ui/ConfirmDialog.tsx';
import { EmptyState } from '@/components/ui/EmptyState.tsx';
import { ErrorState } from '@/components/ui/ErrorState.tsx';
import { CenteredSpinner, Spinner } from '@/components/ui/Spinner.tsx';
import { useConfirmDialog } from '@/components/ui/use-confirm-dialog.ts';
import type { ChannelMessagePayload } from '@/lib/channels/channel-client.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { usePods } from '@/lib/pods/pod-store.ts';
import { type ChannelMessageView, continuesGroup, dayLabel, getSenderName } from './channel-message-view.ts';
import { MessageRow } from './MessageRow.tsx';

/** Give the list a new `key` for every channel. */
export interface ChannelMessageListProps {
  messages: readonly ChannelMessageView[];
  loading: boolean;
  loadingMore: boolean;
  /** The service has older messages. */
  hasMore: boolean;
  error: string | null;
  onLoadMore: () => void;
  onRetry: () => void;
  currentUserId: number | undefined;
  firstUnreadId: number | null;
  /** Where reading goes on is known. */
  entryAnchorResolved: boolean;
  onEditMessage: (messageId: number, payload: ChannelMessagePayload) => Promise<void>;
  onDeleteMessage: (messageId: number) => Promise<void>;
}

export function ChannelMessageList({
  messages,
  loading,
  loadingMore,
  hasMore,
  error,
  onLoadMore,
  onRetry,
  currentUserId,
  firstUnreadId,
  entryAnchorResolved,
  onEditMessage,
  onDeleteMessage,
}: ChannelMessageListProps) {
  const t = useTranslations();
  const pods = usePods();
  const { confirm, dialogProps } = useConfirmDialog();
  const viewport = useRef<HTMLDivElement>(null);
  const topRef = useOnceInView(viewport, onLoadMore, hasMore && !loadingMore);

  const hasEntered = useRef(false);
  // Whoever writes wants to see it, wherever they were reading.
  const newest = messages.at(-1);
  const ownNewestId = newest?.user && newest.user.id === currentUserId ? newest.id : undefined;
  useEffect(() => {
    if (hasEntered.current && ownNewestId !== undefined) viewport.current?.scrollTo({ top: 0 });
  }, [ownNewestId]);

  // Only once: whoever reads further up later must not be taken away from there.
  const dividerRef = useRef<HTMLDivElement>(null);
  const canEnter = messages.length > 0 && !loading && entryAnchorResolved;
  useEffect(() => {
    if (!canEnter || hasEntered.current) return;
    hasEntered.current = true;
    dividerRef.current?.scrollIntoView({ block: 'start' });
  }, [canEnter]);

  const deleteMessage = async (messageId: number) => {
    const confirmed = await confirm({
      variant: 'destructive',
      title: t('channels.messages.deleteConfirmTitle'),
      description: t('channels.messages.deleteConfirmDescription'),
      confirmText: t('channels.messages.delete'),
      cancelText: t('channels.messages.cancel'),
    });
    // A failure is logged by the store, and the message stays.
    if (confirmed) await onDeleteMessage(messageId).catch(() => {});
  };

  if (messages.length === 0) {
    if (loading) return <CenteredSpinner className="min-h-0 flex-1" />;
    return (
      <div className="min-h-0 flex-1 overflow-y-auto">
        {error ? (
          <ErrorState size="compact" title={error} onRetry={onRetry} retryLabel={t('common.refresh')} />
        ) : (
          <EmptyState
            size="compact"
            icon={<MessagesSquare strokeWidth={1.5} />}
            title={t('channels.messages.noMessages')}
            description={t('channels.messages.startConversation')}
          />
        )}
      </div>
    );
  }
  return (
    // Laid out from its foot: it opens at the newest message and stays there while messages come.
    <div
      ref={viewport}
      role="log"
      // biome-ignore lint/a11y/noNoninteractiveTabindex: it scrolls by keyboard
      tabIndex={0}
      className="focus-ring-inset flex min-h-0 flex-1 flex-col-reverse overflow-y-auto"
    >
      <div className="pb-2">
        {hasMore && <div ref={topRef} className="h-px" />}
        {loadingMore && <Spinner size="sm" className="mx-auto my-2" />}
        {messages.map((message, index) => {
          const previous = messages[index - 1];
          const day = dayLabel(message.createdAt, t);
          return (
            <Fragment key={message.id}>
              {(!previous || dayLabel(previous.createdAt, t) !== day) && (
                <p className="pt-3 text-center text-muted-foreground text-xs">— {day} —</p>
              )}
              {message.id === firstUnreadId && (
                <UnreadDivider ref={dividerRef} text={t('channels.messages.newMessagesDivider')} />
              )}
              <MessageRow
                message={message}
                senderName={getSenderName(message, pods)}
                isFirstInGroup={!continuesGroup(message, previous)}
                isOwn={currentUserId !== undefined && message.user?.id === currentUserId}
                onEdit={(payload) => onEditMessage(message.id, payload)}
                onDelete={() => deleteMessage(message.id)}
                t={t}
              />
            </Fragment>
          );
        })}
      </div>
      <ConfirmDialog {...dialogProps} />
    </div>
  );
}

function UnreadDivider({ text, ref }: { text: string; ref: Ref<HTMLDivElement> }) {
  return (
    // biome-ignore lint/a11y/useSemanticElements: a rule can't hold its text
    <div
      ref={ref}
      role="separator"
      aria-label={text}
      className="flex scroll-mt-4 items-center gap-2 px-3 pt-2"
    >
      <span className="h-px flex-1 bg-destructive/50" />
      <span className="text-destructive text-xs">{text}</span>
      <span className="h-px flex-1 bg-destructive/50" />
    </div>
  );
}

/** Calls back when the element is about to come into view, as long as it is enabled. */
function useOnceInView(
  viewport: RefObject<HTMLElement | null>,
  onInView: () => void,
  enabled: boolean,
): RefObject<HTMLDivElement | null> {
  const ref = useRef<HTMLDivElement>(null);
  const latest = useRef(onInView);
  latest.current = onInView;
  useEffect(() => {
    if (!enabled || !ref.current) return;
    const observer = new IntersectionObserver(
      (entries) => entries.some((entry) => entry.isIntersecting) && latest.current(),
      { root: viewport.current, rootMargin: '200px 0px 0px' },
    );
    observer.observe(ref.current);
    return () => observer.disconnect();
  }, [enabled, viewport]);
  return ref;
}
