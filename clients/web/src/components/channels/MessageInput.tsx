// Where a message is written. Enter sends it, Shift+Enter begins a new line.
import { ArrowUp } from 'lucide-react';
import { type KeyboardEvent, useEffect } from 'react';
import { toast } from 'sonner';
import { cn } from '@/components/ui/class-names.ts';
import { IconButton } from '@/components/ui/IconButton.tsx';
import { fieldLook } from '@/components/ui/Input.tsx';
import type { ChannelMessagePayload } from '@/lib/channels/channel-client.ts';
import { getLocalizedErrorMessage } from '@/lib/errors/api-error.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { getChannelDraft, saveChannelDrafts, setChannelDraft, useChannelDraft } from './channel-drafts.ts';

export interface MessageInputProps {
  /** Rejects when the message was not sent: its text comes back then. */
  onSend: (payload: ChannelMessagePayload) => Promise<void>;
  placeholder: string;
  channelId: number;
}

export function MessageInput({ onSend, placeholder, channelId }: MessageInputProps) {
  const t = useTranslations();
  const text = useChannelDraft(channelId);

  useEffect(() => {
    window.addEventListener('pagehide', saveChannelDrafts);
    return () => {
      window.removeEventListener('pagehide', saveChannelDrafts);
      saveChannelDrafts();
    };
  }, []);

  const send = async () => {
    const source = text.trim();
    if (!source) return;
    setChannelDraft(channelId, '');
    try {
      await onSend({ source });
    } catch (error) {
      // What has been typed since stays, wherever the user is by now.
      const typed = getChannelDraft(channelId);
      setChannelDraft(channelId, typed.trim() ? `${source}\n${typed}` : source);
      toast.error(getLocalizedErrorMessage(error, t, t('common.error')));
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
        onChange={(event) => setChannelDraft(channelId, event.target.value)}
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
