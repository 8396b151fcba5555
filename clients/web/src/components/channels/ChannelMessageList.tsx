// The messages of a channel. The list opens at the first unread message, or at the newest one, and shows how many new
// messages are below the viewport.
import { ArrowDown, AtSign, MessagesSquare } from 'lucide-react';
import {
  type Ref,
  useCallback,
  useEffect,
  useImperativeHandle,
  useMemo,
  useRef,
  useSyncExternalStore,
} from 'react';
import { followArrowKeys } from '@/components/ui/arrow-keys.ts';
import { Button } from '@/components/ui/Button.tsx';
import { ConfirmDialog } from '@/components/ui/ConfirmDialog.tsx';
import { ConversationList, type ConversationListHandle } from '@/components/ui/ConversationList.tsx';
import { EmptyState } from '@/components/ui/EmptyState.tsx';
import { ErrorState } from '@/components/ui/ErrorState.tsx';
import { IconButton } from '@/components/ui/IconButton.tsx';
import { SkeletonRows } from '@/components/ui/Skeleton.tsx';
import { Spinner } from '@/components/ui/Spinner.tsx';
import { INITIAL_MESSAGE_LIMIT } from '@/lib/channels/channel-message-store.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { subscribeToAges } from '@/lib/time/age-clock.ts';
import { useLocalClock } from '@/lib/time/local-clock.ts';
import { type ChannelMessageView, continuesGroup, newDayLabel } from './channel-message-view.ts';
import { MessageRow } from './MessageRow.tsx';
import { ReadReceiptsDialog } from './ReadReceiptsDialog.tsx';
import { UnconfirmedMessages } from './UnconfirmedMessages.tsx';
import { useAnnouncedMessages } from './use-announced-messages.ts';
import type { ChannelChat } from './use-channel-chat.ts';
import { useConversation } from './use-conversation.ts';
import { useMessageHandlers } from './use-message-handlers.ts';
import { useNewBelow } from './use-new-below.ts';

/**
 * Renders a channel's conversation and keeps its scroll position in step with what happens in it.
 * `useConversation` supplies the messages and the first unread id, `useUnreadStart` marks that
 * message, and `row` draws each one with its day label and divider. The parent can scroll to a
 * message through the handle, the user's own new message scrolls by an effect, and the floating
 * buttons lead to what `useNewBelow` reports. Until there is enough to show, `NoMessages` takes
 * the place of the list.
 */
const ROW_HEIGHT = 44;
const FOUND_MS = 1500;

export interface ChannelMessageListHandle {
  /** Scrolls to a message and highlights it for a moment. Returns false if it is not loaded. */
  showMessage: (messageId: number) => boolean;
}

/** The list needs a `key` for each channel. */
export interface ChannelMessageListProps {
  chat: ChannelChat;
  /** Called after an action on a message: the focus belongs to the input field again. */
  onDone: () => void;
  ref?: Ref<ChannelMessageListHandle>;
}

/**
 * The same ids serve as row keys, as scroll targets and as the starting position, so they have to
 * stay in agreement.
 */
const keyOf = (message: ChannelMessageView) => message.id;

export function ChannelMessageList({ chat, onDone, ref }: ChannelMessageListProps) {
  const t = useTranslations();
  const list = useRef<ConversationListHandle>(null);
  const box = useRef<HTMLDivElement>(null);
  const { currentUserId, roleByUserId } = chat;
  const { messages, hasMore, firstUnreadId, loadOlder } = useConversation(chat.channelId, currentUserId);
  const { handlers, confirmDialogProps, readersOf, closeReaders } = useMessageHandlers(chat, onDone, t);
  // The snapshot is a date string, which stays equal all day: the clock's ticks cause a render
  // only when the date changes.
  const today = useSyncExternalStore(subscribeToAges, () => new Date().toDateString());
  const clock = useLocalClock();
  const below = useNewBelow(messages, currentUserId);
  useAnnouncedMessages(messages, chat.messagesLoading, currentUserId);

  useImperativeHandle(ref, () => ({
    showMessage(messageId) {
      // Nothing is highlighted if the message is not loaded. The row is looked up after scrolling,
      // and if it is not in the document even then, the call still returns true, just without a
      // highlight.
      if (!list.current?.scrollToRow(messageId)) return false;
      const row = box.current?.querySelector<HTMLElement>(`[data-row="${messageId}"] [data-message]`);
      row?.setAttribute('data-found', '');
      // Each call's timer keeps the element it found, so showing another message in the meantime
      // doesn't leave the first one highlighted.
      setTimeout(() => row?.removeAttribute('data-found'), FOUND_MS);
      return true;
    },
  }));

  // The user's own new message is scrolled into view.
  const newest = messages.at(-1);
  const newestId = newest?.id;
  // Without the check for undefined, a message with no user would count as the user's own while no
  // user is known.
  const isOwnNewest = newest?.user !== undefined && newest.user.id === currentUserId;
  // Starts with the id from the first render, so messages that are there from the beginning don't
  // cause a scroll.
  const knownNewestId = useRef(newestId);
  useEffect(() => {
    // An empty list has no newest id, and infinity then stands in for it: the first page never
    // scrolls to the end, which would override the start at the first unread message. If the
    // newest id goes from undefined to 40, 40 is not above infinity; if the user then sends 41, it
    // is above 40 and scrolls. Removing 41 leads back to 40 and doesn't scroll.
    const { current: before = Number.POSITIVE_INFINITY } = knownNewestId;
    knownNewestId.current = newestId;
    if (isOwnNewest && newestId !== undefined && newestId > before) list.current?.scrollToEnd();
  }, [newestId, isOwnNewest]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the label "Today" changes at midnight
  const row = useCallback(
    (message: ChannelMessageView, before: ChannelMessageView | undefined) => {
      const day = newDayLabel(message, before, t);
      return (
        <>
          {day && <p className="pt-4 pb-1 text-center text-muted-foreground text-xs">— {day} —</p>}
          {message.isUnreadStart && <UnreadDivider text={t('channels.messages.newMessagesDivider')} />}
          <MessageRow
            message={message}
            isFirstInGroup={message.isUnreadStart || !continuesGroup(message, before)}
            isOwn={currentUserId !== undefined && message.user?.id === currentUserId}
            role={message.user && roleByUserId.get(message.user.id)}
            clock={clock}
            handlers={handlers}
            t={t}
          />
        </>
      );
    },
    [t, currentUserId, roleByUserId, clock, handlers, today],
  );

  // Has to stay above the early return, as React needs the same hooks in each render.
  const items = useUnreadStart(messages, firstUnreadId);
  // Messages that came in by events are not shown before the first page is loaded: the list would jump then.
  const isPart = chat.messagesLoading && hasMore && messages.length < INITIAL_MESSAGE_LIMIT;
  // With 3 messages from events, a load under way and older ones on the server, the placeholder
  // stays. It gives way when the load ends, nothing older remains or the initial limit is reached.
  if (messages.length === 0 || isPart) return <NoMessages chat={chat} onDone={onDone} />;
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it handles the arrow keys of the messages in it
    <div
      ref={box}
      className="relative flex min-h-0 flex-1 flex-col"
      onKeyDown={(event) => followArrowKeys(event, '[data-message]', -1)}
    >
      <ConversationList
        ref={list}
        label={chat.channelName}
        className="min-h-0 flex-1 pb-2"
        items={items}
        keyOf={keyOf}
        row={row}
        rowHeight={ROW_HEIGHT}
        startAt={firstUnreadId ?? undefined}
        hasOlder={hasMore}
        loadingOlder={chat.loadingMore}
        onLoadOlder={loadOlder}
        onAtEndChange={below.handleAtEndChange}
        footer={<UnconfirmedMessages channelId={chat.channelId} messages={messages} />}
        header={chat.loadingMore && <Spinner size="sm" className="absolute top-2 left-1/2" />}
      />
      <div className="absolute right-4 bottom-4 flex flex-col items-end gap-2">
        {below.mention && (
          <Button
            size="sm"
            variant="destructive"
            onClick={() => {
              // The button exists only while there is a mention, which is what the assertion
              // relies on.
              list.current?.scrollToRow(keyOf(below.mention!));
              below.handleMentionSeen();
            }}
            className="rounded-full shadow-popover"
          >
            <AtSign />
            {t('channels.messages.mentionBelow')}
          </Button>
        )}
        {below.isAbove && (
          <IconButton
            size="lg"
            variant="outline"
            side="left"
            label={t('channels.messages.toNewest')}
            onClick={() => list.current?.scrollToEnd()}
            className="relative rounded-full bg-popover shadow-popover"
          >
            <ArrowDown />
            {below.count > 0 && (
              <span className="-top-2 -right-2 absolute min-w-4 rounded-full bg-destructive px-1 text-center font-semibold text-[10px] text-destructive-foreground tabular-nums leading-4">
                {below.count}
              </span>
            )}
          </IconButton>
        )}
      </div>
      <ConfirmDialog {...confirmDialogProps} />
      {readersOf !== undefined && (
        <ReadReceiptsDialog channelId={chat.channelId} messageId={readersOf} onClose={closeReaders} />
      )}
    </div>
  );
}

/** Marks the first unread message in the message itself, so that only its row is rendered again when that changes. */
function useUnreadStart(messages: readonly ChannelMessageView[], firstUnreadId: number | null) {
  // Without an unread message, or if it is not loaded, the index is -1. `messages[-1]` is
  // undefined, so nothing is marked and the array is returned as it came.
  const index = firstUnreadId === null ? -1 : messages.findIndex(({ id }) => id === firstUnreadId);
  const first = messages[index];
  // Depends on the message object and not on the array: when other messages come in, the marked
  // copy keeps its identity.
  const marked = useMemo(() => first && { ...first, isUnreadStart: true }, [first]);
  // `with` returns a new array and leaves the shared one as it is. Of 10 messages with the first
  // unread at index 3, the other nine remain the same objects.
  return useMemo(() => (marked ? messages.with(index, marked) : messages), [messages, index, marked]);
}

/**
 * Loading is checked before the error, so a retry shows the skeleton and not the old failure. It
 * also covers the case where a few messages exist but the first page is still on its way.
 */
function NoMessages({ chat, onDone }: Pick<ChannelMessageListProps, 'chat' | 'onDone'>) {
  const t = useTranslations();
  if (chat.messagesLoading) {
    return <SkeletonRows withIcon rowClassName="h-11" className="min-h-0 flex-1 overflow-hidden px-2 pt-2" />;
  }
  return (
    <div className="grid min-h-0 flex-1 place-items-center overflow-y-auto">
      {chat.messagesError ? (
        <ErrorState
          size="compact"
          title={t('channels.messages.loadFailed')}
          description={chat.messagesError}
          onRetry={() => {
            chat.handleRefresh();
            // The retry button goes away once loading begins, so the focus is handed to the input
            // field.
            onDone();
          }}
        />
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

/**
 * Assistive technology treats the children of a separator as presentational, so the text is
 * repeated as its label.
 */
function UnreadDivider({ text }: { text: string }) {
  return (
    // biome-ignore lint/a11y/useSemanticElements: an `hr` can't have a text
    <div role="separator" aria-label={text} className="flex items-center gap-2 px-4 pt-2">
      <span className="h-px flex-1 bg-destructive/50" />
      <span className="text-destructive text-xs">{text}</span>
      <span className="h-px flex-1 bg-destructive/50" />
    </div>
  );
}
