// One message of a conversation: who wrote it, unless that stands above already, its text and its file.
import { type FocusEvent, useState } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { growDownwards } from '@/components/ui/ConversationList.tsx';
import { cn } from '@/components/ui/class-names.ts';
import { TextBoundary } from '@/components/ui/ErrorBoundary.tsx';
import { withTabs } from '@/components/ui/kept-tabs.tsx';
import type { ChannelMessagePayload } from '@/lib/channels/channel-client.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { AttachmentCard } from './AttachmentCard.tsx';
import { type ChannelMessageView, isToolCall } from './channel-message-view.ts';
import { MessageActions } from './MessageActions.tsx';
import { hasBegunEdit, MessageEditor } from './MessageEditor.tsx';
import { SenderAvatar, SenderLine } from './MessageSender.tsx';
import { beginningOf } from './message-content.ts';
import { StructuredContent } from './StructuredContent.tsx';
import { ToolCallCard } from './ToolCallCard.tsx';

/** What the conversation does with a message. Each is the same function for its whole life. */
export interface MessageHandlers {
  /** Rejects when the service refused: the text stays in its field. */
  edit: (messageId: number, payload: ChannelMessagePayload) => Promise<void>;
  /** Asks first. */
  remove: (messageId: number) => void;
  showReaders: (messageId: number) => void;
  /** Something was done with a message: whoever types on writes the next one. */
  done: () => void;
}

export interface MessageRowProps {
  message: ChannelMessageView;
  /** Shows the sender and the time. */
  isFirstInGroup: boolean;
  isOwn: boolean;
  /** Of the sender in this channel. */
  role: string | undefined;
  handlers: MessageHandlers;
  t: Translator;
}

/** Made once: making one takes longer than drawing a message. */
const clock = new Intl.DateTimeFormat([], { hour: '2-digit', minute: '2-digit' });

function timeOf(createdAt: string): string {
  const time = Date.parse(createdAt);
  return Number.isNaN(time) ? '' : clock.format(time);
}

export function MessageRow({ message, isFirstInGroup, isOwn, role, handlers, t }: MessageRowProps) {
  const [isPointedAt, setPointedAt] = useState(false);
  const [hasFocus, setFocus] = useState(false);
  const [menuOpen, setMenuOpen] = useState(false);
  const [editing, setEditing] = useState(() => isOwn && hasBegunEdit(message));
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
  const time = timeOf(message.createdAt);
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
 * In characters. Longer ones show their beginning until somebody wants to read them, and no more than that is drawn: a log
 * that somebody has pasted would keep everybody waiting who opens the channel.
 */
const LONG_MESSAGE = 5000;

function MessageText({ message: { content, body }, t }: { message: ChannelMessageView; t: Translator }) {
  const [unfolded, setUnfolded] = useState(false);
  const isFolded = body.length > LONG_MESSAGE && !unfolded;
  const text = content ? (
    <StructuredContent content={isFolded ? beginningOf(content, LONG_MESSAGE) : content} />
  ) : (
    <p className="whitespace-pre-line">{withTabs(isFolded ? body.slice(0, LONG_MESSAGE) : body)}</p>
  );
  if (!isFolded) return text;
  return (
    <>
      <div className="max-h-80 overflow-hidden">{text}</div>
      <Button
        size="sm"
        variant="outline"
        onClick={({ currentTarget }) => {
          // The button goes, and the keys with it.
          const row = currentTarget.closest<HTMLElement>('[data-message]')!;
          row.focus({ preventScroll: true });
          growDownwards(row, () => setUnfolded(true));
        }}
        className="my-1"
      >
        {t('channels.messages.showAll')}
      </Button>
    </>
  );
}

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
