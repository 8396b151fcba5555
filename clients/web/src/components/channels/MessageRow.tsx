// A message in a conversation.
import { type FocusEvent, useState } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { cn } from '@/components/ui/class-names.ts';
import { TextBoundary } from '@/components/ui/ErrorBoundary.tsx';
import { growDownwards } from '@/components/ui/grow-downwards.ts';
import { wrappedText } from '@/components/ui/wrapped-text.tsx';
import type { ChannelMessagePayload } from '@/lib/channels/channel-client.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { AttachmentCard } from './AttachmentCard.tsx';
import { type ChannelMessageView, isToolCall } from './channel-message-view.ts';
import { hasEditDraft } from './edit-draft.ts';
import { MessageActions } from './MessageActions.tsx';
import { MessageEditor } from './MessageEditor.tsx';
import { SenderAvatar, SenderLine } from './MessageSender.tsx';
import { beginningOf } from './message-content.ts';
import { StructuredContent } from './StructuredContent.tsx';
import { ToolCallCard } from './ToolCallCard.tsx';

/** The actions on messages. The functions never change, so that rows are not rendered again. */
export interface MessageHandlers {
  /** Rejects if the edit could not be saved. */
  edit: (messageId: number, payload: ChannelMessagePayload) => Promise<void>;
  /** Asks for confirmation first. */
  remove: (messageId: number) => void;
  showReaders: (messageId: number) => void;
  /** To be called after an action on a message: the focus belongs to the input field again. */
  done: () => void;
}

export interface MessageRowProps {
  message: ChannelMessageView;
  /** Shows the sender and the time. */
  isFirstInGroup: boolean;
  /**
   * Decides whether a stored edit draft reopens the editor, and is handed to MessageActions.
   */
  isOwn: boolean;
  /** The sender's role in this channel. */
  role: string | undefined;
  /** Formats the time. The rows share it, since creating one takes longer than rendering a message. */
  clock: Intl.DateTimeFormat;
  handlers: MessageHandlers;
  t: Translator;
}

/**
 * A system message becomes a plain centred line without avatar or actions; any other message
 * becomes an article with a sender column and a body. Both roots carry data-message and a tabIndex
 * of -1, so that code can focus them although the Tab key skips them. MessageText relies on that
 * attribute to find its row.
 */
export function MessageRow({ message, isFirstInGroup, isOwn, role, clock, handlers, t }: MessageRowProps) {
  // Pointer, focus and open menu are tracked apart, because each can end while another still
  // holds. The actions stay as long as one of the three is true.
  const [isPointedAt, setPointedAt] = useState(false);
  const [hasFocus, setFocus] = useState(false);
  const [menuOpen, setMenuOpen] = useState(false);
  // Runs only when the row is mounted. An edit that was begun earlier and left a draft is then
  // open again, but a draft that appears later doesn't open the editor by itself.
  const [editing, setEditing] = useState(() => isOwn && hasEditDraft(message));
  // This return has to stay below the hooks, since React needs the same hooks in the same order in
  // every render of a row.
  if (message.messageType === 'system') {
    return (
      <p
        data-message
        tabIndex={-1}
        className="px-4 py-1 text-center text-muted-foreground text-xs outline-none"
      >
        {message.body}
      </p>
    );
  }
  // Date.parse returns NaN for a date it can't read, and formatting NaN would throw a RangeError.
  // Such a message gets an empty time instead of breaking the list.
  const sent = Date.parse(message.createdAt);
  const time = Number.isNaN(sent) ? '' : clock.format(sent);
  // Example: the pointer moves from the row onto an open menu elsewhere on the page, so
  // isPointedAt may turn false, but menuOpen keeps MessageActions mounted. Without it, the menu
  // would vanish together with the component that owns it. Editing and tool calls switch the
  // actions off in every case.
  const isActive = (isPointedAt || hasFocus || menuOpen) && !editing && !isToolCall(message);
  return (
    <article
      data-message
      tabIndex={-1}
      onPointerEnter={() => setPointedAt(true)}
      onPointerLeave={() => setPointedAt(false)}
      onFocus={() => setFocus(true)}
      onBlur={({ currentTarget, relatedTarget }: FocusEvent) =>
        setFocus(currentTarget.contains(relatedTarget))
      }
      className={cn(
        'focus-ring-inset relative flex gap-3 px-4 ring-primary ring-inset hover:bg-accent/50 data-found:ring-2',
        isFirstInGroup ? 'pt-2 pb-0.5' : 'py-0.5',
      )}
    >
      <div className="w-7 shrink-0">
        {isFirstInGroup ? (
          <SenderAvatar message={message} />
        ) : (
          isPointedAt && (
            <time
              dateTime={message.createdAt}
              className="-ml-3 block w-12 whitespace-nowrap text-right text-[10px]/5 text-muted-foreground tabular-nums"
            >
              {time}
            </time>
          )
        )}
      </div>
      <div className="min-w-0 flex-1">
        {isFirstInGroup && <SenderLine message={message} role={role} time={time} t={t} />}
        {editing ? (
          <MessageEditor
            message={message}
            onSave={(payload) => handlers.edit(message.id, payload)}
            onClose={() => {
              // The editor is replaced by the message text, and done then tells the owner that the
              // focus is free to go back to the input field.
              setEditing(false);
              handlers.done();
            }}
            t={t}
          />
        ) : (
          <TextBoundary text={message.body} of={message}>
            <MessageBody message={message} t={t} />
          </TextBoundary>
        )}
      </div>
      {isActive && (
        <MessageActions
          text={message.body}
          isOwn={isOwn}
          onEdit={() => setEditing(true)}
          onDelete={() => handlers.remove(message.id)}
          onShowReaders={() => handlers.showReaders(message.id)}
          onMenuOpenChange={setMenuOpen}
          t={t}
        />
      )}
    </article>
  );
}

/**
 * In characters. Of a longer message, such as a pasted log, only the beginning is rendered until the user expands it: otherwise
 * the channel would open slowly.
 */
const MAX_COLLAPSED_LENGTH = 5000;

/**
 * The length of the plain body decides about collapsing, even if structured content is what gets
 * drawn. A body of 5000 characters is shown whole; with 5001, both forms are cut to a limit of
 * 5000.
 */
function MessageText({ message: { content, body }, t }: { message: ChannelMessageView; t: Translator }) {
  // Only ever changes to true. A row that is unmounted and mounted again starts collapsed.
  const [expanded, setExpanded] = useState(false);
  const isCollapsed = body.length > MAX_COLLAPSED_LENGTH && !expanded;
  const text = content ? (
    <StructuredContent content={isCollapsed ? beginningOf(content, MAX_COLLAPSED_LENGTH) : content} />
  ) : (
    <p className="whitespace-pre-wrap">
      {wrappedText(isCollapsed ? body.slice(0, MAX_COLLAPSED_LENGTH) : body)}
    </p>
  );
  // Short and expanded texts go without the wrapper below, which limits the height and would hide
  // the rest of the text.
  if (!isCollapsed) return text;
  return (
    <>
      <div className="max-h-80 overflow-hidden">{text}</div>
      <Button
        size="sm"
        variant="outline"
        onClick={({ currentTarget }) => {
          // The button is removed, so the row gets the focus.
          const row = currentTarget.closest<HTMLElement>('[data-message]')!;
          // Has to happen while the button still exists, since removing a focused element drops
          // the focus. preventScroll keeps the conversation where it is.
          row.focus({ preventScroll: true });
          growDownwards(row, () => setExpanded(true));
        }}
        className="my-1"
      >
        {t('channels.messages.showAll')}
      </Button>
    </>
  );
}

/**
 * A tool call with content is drawn as a card alone, without the mark for edited messages and
 * without an attachment card. A tool call that has no content falls through to its body text,
 * because ToolCallCard can't do without content.
 */
function MessageBody({ message, t }: { message: ChannelMessageView; t: Translator }) {
  const { content, editedAt } = message;
  if (content && isToolCall(message)) return <ToolCallCard content={content} />;
  return (
    <>
      <MessageText message={message} t={t} />
      {editedAt && <span className="text-muted-foreground text-xs">({t('channels.messages.edited')})</span>}
      {content?.attachment_key && <AttachmentCard url={String(content.attachment_key)} t={t} />}
    </>
  );
}
