// Answers in a support ticket. What is written here and could not be sent stays, also while the page is closed.
import { Paperclip, Send } from 'lucide-react';
import { useCallback, useEffect, useRef, useState } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { Notice } from '@/components/ui/Notice.tsx';
import { Textarea } from '@/components/ui/Textarea.tsx';
import { useKeptFocus } from '@/components/ui/use-kept-focus.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { changeDraft, dropArrivedFrom, sendFromDraft, useDraft } from '@/lib/saved-text/drafts.ts';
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

const messageNamed = (messages: readonly SupportTicketMessage[], id: number | undefined) =>
  messages.find((message) => Number(message.id) === id);

export function ReplyBox({ ticketId, messages, onSent }: ReplyBoxProps) {
  const t = useTranslations('support');
  const place = useUnsentPlace('support-replies', ticketId);
  const draft = useDraft(place);
  const { text } = draft;
  const pending = usePendingFiles();
  const [sending, setSending] = useState(false);
  const [error, setError] = useState<string>();
  /** A message that is there, while its files are not. */
  const begun = useRef<Begun<SupportTicketMessage>>({});
  /** The files of an unconfirmed reply. They follow once the reply shows in the ticket. */
  const unconfirmed = useRef<readonly File[]>([]);
  const box = useRef<HTMLDivElement>(null);
  useKeptFocus(box);
  const field = useRef<HTMLTextAreaElement>(null);
  const isWithoutFiles = begun.current.created !== undefined;
  const isRepeat = isWithoutFiles && pending.files.length > 0;
  const canSend = !sending && (isRepeat || text.trim() !== '');

  const latest = useRef(messages);
  latest.current = messages;
  const readArrived = useCallback(() => ownTexts(latest.current), []);

  const sendFiles = async (files: readonly File[]) => {
    try {
      await addSupportTicketMessage(ticketId, '', files, begun.current);
      begun.current = {};
      pending.remove(files);
    } catch (failure) {
      console.error('Failed to attach files to a support message:', failure);
      setError(t('error.messageFilesFailed'));
    }
  };
  const sendText = async (files: readonly File[]) => {
    const post: Begun<SupportTicketMessage> = {};
    const content = text.trim();
    const after = Math.max(0, ...readArrived().map(({ id }) => id));
    const create = async () => Number((await addSupportTicketMessage(ticketId, content, [], post)).id);
    unconfirmed.current = files;
    try {
      const id = await sendFromDraft(place, { text: content, after }, create, readArrived);
      begun.current = { created: post.created ?? messageNamed(latest.current, id) };
      unconfirmed.current = [];
    } catch (failure) {
      console.error('Failed to send support message:', failure);
      setError(t('error.sendFailed'));
    }
  };
  const send = async () => {
    if (!canSend) return;
    const { files } = pending;
    setSending(true);
    setError(undefined);
    // The next reply can be begun at once, also after a press on the button.
    field.current?.focus();
    if (!isRepeat) {
      begun.current = {};
      await sendText(files);
    }
    if (begun.current.created) await sendFiles(files);
    onSent();
    setSending(false);
  };

  const followUp = useRef(sendFiles);
  followUp.current = sendFiles;
  useEffect(() => {
    // Only the answer was lost.
    const [id] = dropArrivedFrom(place, readArrived).values();
    if (id === undefined) return;
    setError(undefined);
    const files = unconfirmed.current;
    unconfirmed.current = [];
    if (files.length === 0) return;
    begun.current = { created: messageNamed(messages, id) };
    setSending(true);
    void followUp.current(files).then(() => {
      onSent();
      setSending(false);
    });
  }, [place, messages, readArrived, onSent]);

  return (
    <div ref={box} tabIndex={-1} className="flex flex-col gap-2 border-t p-3 outline-none">
      <Textarea
        ref={field}
        rows={3}
        value={text}
        aria-label={t('replyPlaceholder')}
        placeholder={t('replyPlaceholder')}
        onChange={(event) => changeDraft(place, { text: event.target.value }, draft)}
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
