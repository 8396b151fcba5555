// Where a message is written. Enter sends it, Shift+Enter begins a new line.
import { ArrowUp } from 'lucide-react';
import { type KeyboardEvent, useEffect, useRef, useState } from 'react';
import { toast } from 'sonner';
import { cn } from '@/components/ui/class-names.ts';
import { IconButton } from '@/components/ui/IconButton.tsx';
import { fieldLook } from '@/components/ui/Input.tsx';
import type { ChannelMessagePayload } from '@/lib/channels/channel-client.ts';
import { getLocalizedErrorMessage } from '@/lib/errors/api-error.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { clearChannelDraft, getChannelDraft, setChannelDraft } from './channel-drafts.ts';

const DRAFT_DELAY_MS = 400;

export interface MessageInputProps {
  /** Rejects when the message was not sent: its text comes back then. */
  onSend: (payload: ChannelMessagePayload) => Promise<void>;
  placeholder: string;
  /** Give the composer a new `key` for every channel. */
  channelId: number;
}

/** A text that could not be sent, before what has been typed since. */
const broughtBack = (unsent: string, typed: string) => (typed.trim() ? `${unsent}\n${typed}` : unsent);

export function MessageInput({ onSend, placeholder, channelId }: MessageInputProps) {
  const t = useTranslations();
  const [text, setText] = useState(() => getChannelDraft(channelId));
  const latest = useRef<string | null>(text);
  latest.current = text;

  useEffect(() => {
    const timer = setTimeout(() => setChannelDraft(channelId, text), DRAFT_DELAY_MS);
    return () => clearTimeout(timer);
  }, [channelId, text]);

  useEffect(() => {
    return () => {
      if (latest.current !== null) setChannelDraft(channelId, latest.current);
      latest.current = null;
    };
  }, [channelId]);

  const send = async () => {
    const source = text.trim();
    if (!source) return;
    setText('');
    clearChannelDraft(channelId);
    try {
      await onSend({ source });
    } catch (error) {
      toast.error(getLocalizedErrorMessage(error, t, t('common.error')));
      // The composer may have been closed meanwhile: then the text waits in the draft.
      if (latest.current === null)
        setChannelDraft(channelId, broughtBack(source, getChannelDraft(channelId)));
      else setText((typed) => broughtBack(source, typed));
    }
  };

  const sendOnEnter = (event: KeyboardEvent) => {
    if (event.key !== 'Enter' || event.shiftKey || event.nativeEvent.isComposing) return;
    event.preventDefault();
    void send();
  };

  return (
    <div className="flex shrink-0 items-end gap-2 border-t px-2 py-1.5">
      <textarea
        rows={1}
        value={text}
        onChange={(event) => setText(event.target.value)}
        onKeyDown={sendOnEnter}
        placeholder={placeholder}
        aria-label={placeholder}
        className={cn(fieldLook, 'field-sizing-content max-h-32 min-h-8 resize-none px-3 py-1.5 text-sm')}
      />
      <IconButton
        size="lg"
        variant="default"
        label={t('channels.composer.send')}
        side="top"
        disabled={!text.trim()}
        onClick={send}
        className="text-primary-foreground"
      >
        <ArrowUp />
      </IconButton>
    </div>
  );
}
