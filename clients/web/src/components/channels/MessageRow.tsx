// One message. Who wrote it can edit and delete it.
import { Paperclip, Pencil, Trash2 } from 'lucide-react';
import { type KeyboardEvent, useState } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { cn } from '@/components/ui/class-names.ts';
import { IconButton } from '@/components/ui/IconButton.tsx';
import { Markdown } from '@/components/ui/Markdown.tsx';
import { Textarea } from '@/components/ui/Textarea.tsx';
import type { ChannelMessagePayload } from '@/lib/channels/channel-client.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { openOutside, outsideAddress } from '@/lib/window/outside-address.ts';
import type { ChannelMessageView } from './channel-message-view.ts';

export interface MessageRowProps {
  message: ChannelMessageView;
  senderName: string;
  /** Shows the sender and the time. */
  isFirstInGroup: boolean;
  isOwn: boolean;
  onEdit: (payload: ChannelMessagePayload) => Promise<void>;
  onDelete: () => void;
  t: Translator;
}

const timeOf = (createdAt: string) =>
  new Date(createdAt).toLocaleTimeString([], { hour: '2-digit', minute: '2-digit' });

export function MessageRow({
  message,
  senderName,
  isFirstInGroup,
  isOwn,
  onEdit,
  onDelete,
  t,
}: MessageRowProps) {
  const [editing, setEditing] = useState(false);
  if (message.messageType === 'system') {
    return <p className="px-3 py-1 text-center text-muted-foreground text-xs">{message.body}</p>;
  }
  return (
    <article className={cn('group relative px-3 py-0.5 hover:bg-accent/50', isFirstInGroup && 'mt-2')}>
      {isFirstInGroup && (
        <header className="flex items-baseline gap-2">
          <span className="truncate font-semibold">{senderName}</span>
          {message.pod?.agent?.name && (
            <span className="shrink-0 rounded-sm bg-secondary px-1 font-mono text-muted-foreground text-xs">
              {message.pod.agent.name}
            </span>
          )}
          <time dateTime={message.createdAt} className="shrink-0 text-muted-foreground text-xs">
            {timeOf(message.createdAt)}
          </time>
        </header>
      )}
      {editing ? (
        <MessageEditor message={message} onSave={onEdit} onClose={() => setEditing(false)} t={t} />
      ) : (
        <>
          <Markdown compact highlightMentions content={message.body} className="[&_p]:whitespace-pre-line" />
          {message.editedAt && (
            <span className="text-muted-foreground text-xs">({t('channels.messages.edited')})</span>
          )}
          {message.attachment && <Attachment address={message.attachment} t={t} />}
        </>
      )}
      {isOwn && !editing && (
        <div className="absolute -top-2 right-3 flex rounded-md border bg-popover opacity-0 focus-within:opacity-100 group-hover:opacity-100">
          <IconButton label={t('channels.messages.editMessage')} onClick={() => setEditing(true)}>
            <Pencil />
          </IconButton>
          <IconButton label={t('channels.messages.deleteMessage')} onClick={onDelete}>
            <Trash2 />
          </IconButton>
        </div>
      )}
    </article>
  );
}

function Attachment({ address, t }: { address: string; t: Translator }) {
  const name = outsideAddress(address)?.split(/[?#]/)[0]?.split('/').findLast(Boolean);
  if (!name) return null;
  return (
    <Button
      variant="outline"
      size="sm"
      title={t('channels.attachment.download')}
      onClick={() => openOutside(address)}
      className="my-1 max-w-full"
    >
      <Paperclip />
      <span className="truncate">{name}</span>
    </Button>
  );
}

interface MessageEditorProps {
  message: ChannelMessageView;
  onSave: (payload: ChannelMessagePayload) => Promise<void>;
  onClose: () => void;
  t: Translator;
}

function MessageEditor({ message, onSave, onClose, t }: MessageEditorProps) {
  const [text, setText] = useState(message.body);
  const [saving, setSaving] = useState(false);

  const save = async () => {
    const source = text.trim();
    if (!source || text === message.body) {
      onClose();
      return;
    }
    setSaving(true);
    try {
      await onSave({ source, mentions: message.mentioned });
      onClose();
    } catch {
      // The store has logged it. The editor stays open with the text.
      setSaving(false);
    }
  };

  const followKeys = (event: KeyboardEvent) => {
    if (event.nativeEvent.isComposing) return;
    if (event.key === 'Escape') {
      event.stopPropagation();
      onClose();
    } else if (event.key === 'Enter' && !event.shiftKey) {
      event.preventDefault();
      void save();
    }
  };

  return (
    <div className="py-1">
      <Textarea
        autoFocus
        value={text}
        onChange={(event) => setText(event.target.value)}
        onKeyDown={followKeys}
        aria-label={t('channels.messages.editMessage')}
        className="field-sizing-content resize-none"
      />
      <div className="mt-1 flex items-center gap-2">
        <Button size="sm" loading={saving} onClick={save}>
          {t('channels.messages.save')}
        </Button>
        <Button size="sm" variant="ghost" onClick={onClose}>
          {t('channels.messages.cancel')}
        </Button>
        <span className="text-muted-foreground text-xs">{t('channels.messages.editHint')}</span>
      </div>
    </div>
  );
}
