// Answers in a support ticket. What is written here and could not be sent stays, also while the page is closed.
import { Paperclip, Send } from 'lucide-react';
import { useCallback, useEffect, useRef, useState } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { Notice } from '@/components/ui/Notice.tsx';
import { Textarea } from '@/components/ui/Textarea.tsx';
import { TextsOnTheirWay } from '@/components/ui/TextsOnTheirWay.tsx';
import { useKeptFocus } from '@/components/ui/use-kept-focus.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { changeDraft, dropArrivedFrom, readDraft, sendFromDraft, useDraft } from '@/lib/saved-text/drafts.ts';
import { forgetFiles, type KeptFile } from '@/lib/saved-text/kept-files.ts';
import { useUnsentPlace } from '@/lib/saved-text/unsent-texts.ts';
import type { SupportTicketMessage } from '@/lib/support/support-client.ts';
import { addSupportTicketMessage } from '@/lib/support/support-posts.ts';
import {
  attachMissing,
  forgetAttached,
  forgetMissing,
  hasMissing,
  noteMissing,
  useMissingFiles,
} from './missing-files.ts';
import { FileButton, PendingFileChips } from './PendingFileChips.tsx';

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
  const draft = useDraft(place);
  const { text, files = [] } = draft;
  const filesPlace = useUnsentPlace('support-files', ticketId);
  const missing = useMissingFiles(filesPlace);
  const [sending, setSending] = useState(false);
  const [error, setError] = useState<'sendFailed' | 'messageFilesFailed'>();
  const box = useRef<HTMLDivElement>(null);
  useKeptFocus(box);
  const field = useRef<HTMLTextAreaElement>(null);
  const canSend = !sending && (missing.length > 0 || text.trim() !== '');
  /** They stay in view until they are attached. */
  const shownFiles = [...missing, ...draft.sending.flatMap((reply) => reply.files ?? []), ...files];

  const latest = useRef(messages);
  latest.current = messages;
  const readArrived = useCallback(() => ownTexts(latest.current), []);

  const sendFiles = useCallback(async () => {
    try {
      await attachMissing(filesPlace, ticketId);
    } catch (failure) {
      console.error('Failed to attach files to a support message:', failure);
      setError('messageFilesFailed');
    }
  }, [filesPlace, ticketId]);
  const sendText = async () => {
    const content = text.trim();
    const after = Math.max(0, ...readArrived().map(({ id }) => id));
    const create = async () => Number((await addSupportTicketMessage(ticketId, content)).id);
    try {
      const id = await sendFromDraft(place, { text: content, files, after }, create, readArrived);
      if (id !== undefined) noteMissing(filesPlace, files, id);
    } catch (failure) {
      console.error('Failed to send support message:', failure);
      setError('sendFailed');
    }
  };
  const send = async () => {
    if (!canSend) return;
    setSending(true);
    setError(undefined);
    // The next reply can be begun at once, also after a press on the button.
    field.current?.focus();
    if (text.trim()) await sendText();
    await sendFiles();
    onSent();
    setSending(false);
  };

  const openedPlace = useRef<string>(undefined);
  useEffect(() => {
    const { returned } = readDraft(place);
    // Only the answer was lost.
    const arrived = dropArrivedFrom(place, readArrived);
    for (const { id, files: sent = [] } of returned) {
      const messageId = arrived.get(id);
      if (messageId !== undefined) noteMissing(filesPlace, sent, messageId);
    }
    forgetAttached(filesPlace, messages);
    if (arrived.size > 0) setError(undefined);
    // The window may have closed before they were attached.
    const isTimeToAttach = arrived.size > 0 || openedPlace.current !== filesPlace;
    openedPlace.current = filesPlace;
    if (!isTimeToAttach || !hasMissing(filesPlace)) return;
    setSending(true);
    void sendFiles().then(() => {
      onSent();
      setSending(false);
    });
  }, [place, filesPlace, messages, readArrived, sendFiles, onSent]);

  const removeFile = (file: KeptFile) => {
    changeDraft(place, { files: files.filter(({ id }) => id !== file.id) });
    forgetMissing(filesPlace, ({ id }) => id === file.id);
    forgetFiles([file]);
  };

  return (
    <div ref={box} tabIndex={-1} className="flex flex-col gap-2 border-t p-3 outline-none">
      <TextsOnTheirWay draft={draft} readArrived={readArrived} className="px-3" />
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
      <PendingFileChips files={shownFiles} onRemove={removeFile} disabled={sending} />
      {/* Without the files there is nothing left to repeat. */}
      <Notice>
        {error && (error === 'sendFailed' || missing.length > 0) ? t(`error.${error}`) : undefined}
      </Notice>
      <div className="flex items-center justify-between gap-2">
        <FileButton
          variant="ghost"
          size="sm"
          onChoose={(chosen) => changeDraft(place, { files: [...(readDraft(place).files ?? []), ...chosen] })}
        >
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
