// Answers in a support ticket. What is written here and could not be sent stays, also while the page is closed.
import { Paperclip, Send } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { Notice } from '@/components/ui/Notice.tsx';
import { Textarea } from '@/components/ui/Textarea.tsx';
import { useKeptFocus } from '@/components/ui/use-kept-focus.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import {
  bringTextBack,
  isAmong,
  letGoOfArrived,
  newestOf,
  noteArrived,
  sendOrBringBack,
  useWrittenText,
  writeText,
} from '@/lib/saved-text/returned-texts.ts';
import { useUnsentPlace } from '@/lib/saved-text/unsent-texts.ts';
import type { SupportTicketMessage } from '@/lib/support/support-client.ts';
import { addSupportTicketMessage, type Begun } from '@/lib/support/support-posts.ts';
import { FileButton, PendingFileChips } from './PendingFileChips.tsx';
import { usePendingFiles } from './use-pending-files.ts';

export interface ReplyBoxProps {
  ticketId: number;
  /** What the ticket has so far. */
  messages: readonly SupportTicketMessage[];
  /** There is a new message, or it has got its files; also when nobody knows whether there is one. */
  onSent: () => void;
}

const ownTexts = (messages: readonly SupportTicketMessage[]) =>
  messages
    .filter(({ isAdminReply }) => !isAdminReply)
    .map(({ id, content }) => ({ id: Number(id), text: content }));

export function ReplyBox({ ticketId, messages, onSent }: ReplyBoxProps) {
  const t = useTranslations('support');
  const place = useUnsentPlace('support-replies', ticketId);
  const text = useWrittenText(place);
  const pending = usePendingFiles();
  const [sending, setSending] = useState(false);
  const [error, setError] = useState<string>();
  /** A message that is there, while its files are not. */
  const begun = useRef<Begun<SupportTicketMessage>>({});
  const box = useRef<HTMLDivElement>(null);
  useKeptFocus(box);
  const field = useRef<HTMLTextAreaElement>(null);
  const isWithoutFiles = begun.current.created !== undefined;
  const isRepeat = isWithoutFiles && pending.files.length > 0;
  const canSend = !sending && (isRepeat || text.trim() !== '');

  useEffect(() => {
    // Only the answer was lost.
    if (letGoOfArrived(place, (sent) => isAmong(ownTexts(messages), sent))) setError(undefined);
  }, [place, messages]);

  const send = async () => {
    if (!canSend) return;
    if (!isRepeat) begun.current = {};
    const post = begun.current;
    const { files } = pending;
    setSending(true);
    setError(undefined);
    // The next reply can be begun at once, also after a press on the button.
    field.current?.focus();
    const sent = { text: text.trim(), after: newestOf(ownTexts(messages)) };
    if (!isRepeat) writeText(place, { text: '' });
    try {
      await sendOrBringBack(
        place,
        sent.text,
        () => addSupportTicketMessage(ticketId, sent.text, files, post),
        () => {
          if (!post.created) bringTextBack(place, sent);
        },
      );
      begun.current = {};
      pending.remove(files);
    } catch (failure) {
      console.error('Failed to send support message:', failure);
      setError(t(post.created ? 'error.messageFilesFailed' : 'error.sendFailed'));
    }
    if (post.created) noteArrived(place, Number(post.created.id));
    onSent();
    setSending(false);
  };

  return (
    <div ref={box} tabIndex={-1} className="flex flex-col gap-2 border-t p-3 outline-none">
      <Textarea
        ref={field}
        rows={3}
        value={text}
        aria-label={t('replyPlaceholder')}
        placeholder={t('replyPlaceholder')}
        onChange={(event) => writeText(place, { text: event.target.value })}
        onKeyDown={(event) => {
          if (event.key !== 'Enter' || !(event.ctrlKey || event.metaKey) || event.nativeEvent.isComposing)
            return;
          event.preventDefault();
          void send();
        }}
      />
      <PendingFileChips pending={pending} disabled={sending} />
      {/* Whoever has taken the files out has nothing left to repeat. */}
      <Notice>{isWithoutFiles && !isRepeat ? undefined : error}</Notice>
      <div className="flex items-center justify-between gap-2">
        <FileButton pending={pending} variant="ghost" size="sm">
          <Paperclip />
          {t('attach')}
        </FileButton>
        <Button type="button" size="sm" loading={sending} disabled={!canSend} onClick={send}>
          {!sending && <Send />}
          {t(sending ? 'sending' : 'send')}
        </Button>
      </div>
    </div>
  );
}
