// The input field for replies in a support ticket. A reply that could not be sent stays here, even when the page is closed.
import { Paperclip, Send } from 'lucide-react';
import { useCallback, useEffect, useRef, useState } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { Notice } from '@/components/ui/Notice.tsx';
import { Textarea } from '@/components/ui/Textarea.tsx';
import { TextsOnTheirWay } from '@/components/ui/TextsOnTheirWay.tsx';
import { useKeptFocus } from '@/components/ui/use-kept-focus.ts';
import { useDraftKey } from '@/lib/drafts/draft-storage.ts';
import {
  changeDraft,
  dropArrivedFrom,
  readDraft,
  sendFromDraft,
  useDraft,
} from '@/lib/drafts/message-drafts.ts';
import { deletePendingFiles, type PendingFile } from '@/lib/drafts/pending-files.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import type { SupportTicketMessage } from '@/lib/support/support-client.ts';
import { addSupportTicketMessage } from '@/lib/support/support-posts.ts';
import { FileButton, PendingFileChips } from './PendingFileChips.tsx';
import {
  addPendingAttachments,
  attachPending,
  hasPendingAttachments,
  removeAttached,
  removePendingAttachments,
  usePendingAttachments,
} from './pending-attachments.ts';

/**
 * Sends a reply in two stages: first the text becomes a message, then the files are attached to
 * that message by its id. The draft holds text and files until the id is known; then the files
 * move to the pending attachments, which have a key of their own. An effect compares each new
 * `messages` with replies whose answer was lost, and resumes attaching what is left. Both stages
 * catch their own errors, so `onSent` is reached and `sending` is reset either way.
 */
export interface ReplyBoxProps {
  ticketId: number;
  /** The messages of the ticket so far. */
  messages: readonly SupportTicketMessage[];
  /** Called after each attempt to send, since even a failed one may have reached the service. */
  onSent: () => void;
}

/**
 * An operator's message can't be a reply that the user sent from here, so it must not be taken for
 * one that arrived.
 */
const ownTexts = (messages: readonly SupportTicketMessage[]) =>
  messages
    .filter(({ isAdminReply }) => !isAdminReply)
    .map(({ id, content }) => ({ id: Number(id), text: content }));

export function ReplyBox({ ticketId, messages, onSent }: ReplyBoxProps) {
  const t = useTranslations('support');
  const draftKey = useDraftKey('support-replies', ticketId);
  const draft = useDraft(draftKey);
  const { text, files = [] } = draft;
  const attachmentsKey = useDraftKey('support-files', ticketId);
  const unattached = usePendingAttachments(attachmentsKey);
  const [sending, setSending] = useState(false);
  const [error, setError] = useState<'sendFailed' | 'messageFilesFailed'>();
  const box = useRef<HTMLDivElement>(null);
  useKeptFocus(box);
  const field = useRef<HTMLTextAreaElement>(null);
  // Pending files suffice, as sending with an empty text just tries them again. Files that are
  // only in the draft do not: they need a text, since a new message gives them the id to be
  // attached to.
  const canSend = !sending && (unattached.length > 0 || text.trim() !== '');
  /** Files are shown until they are attached. */
  const shownFiles = [...unattached, ...draft.sending.flatMap((reply) => reply.files ?? []), ...files];

  // Lets `readArrived` see the newest messages, even in a send that began before they came, while
  // the function itself stays the same and does not restart the effect.
  const latest = useRef(messages);
  latest.current = messages;
  const readArrived = useCallback(() => ownTexts(latest.current), []);

  const sendFiles = useCallback(async () => {
    try {
      await attachPending(attachmentsKey, ticketId);
    } catch (failure) {
      console.error('Failed to attach files to a support message:', failure);
      setError('messageFilesFailed');
    }
  }, [attachmentsKey, ticketId]);
  const sendText = async () => {
    const content = text.trim();
    // Own messages 12 and 15 give 15. The 0 covers a ticket without any, where Math.max alone
    // would give -Infinity.
    const after = Math.max(0, ...readArrived().map(({ id }) => id));
    // The empty list is deliberate in this order of work: files follow later, by the id returned
    // here.
    const create = async (draftId: string) =>
      Number((await addSupportTicketMessage(ticketId, content, [], draftId)).id);
    try {
      const id = await sendFromDraft(draftKey, { text: content, files, after }, create, readArrived);
      // Without an id there is no message to attach the files to, so nothing is added.
      if (id !== undefined) addPendingAttachments(attachmentsKey, files, id);
    } catch (failure) {
      console.error('Failed to send support message:', failure);
      setError('sendFailed');
    }
  };
  const send = async () => {
    // The keyboard shortcut gets here without the button, so the button's disabled state is not
    // enough.
    if (!canSend) return;
    setSending(true);
    setError(undefined);
    // The user can type the next reply at once, even after a click on the button.
    field.current?.focus();
    // The text must come first, because it puts its files among the pending ones that the next
    // step attaches. If it fails, files left from earlier replies are still tried.
    if (text.trim()) await sendText();
    await sendFiles();
    onSent();
    setSending(false);
  };

  // Empty at first, so that files left over are tried once on mounting, and once more when the
  // ticket changes.
  const openedKey = useRef<string>(undefined);
  useEffect(() => {
    // Read before the arrived replies are dropped, since their files are still needed in the loop.
    const { returned } = readDraft(draftKey);
    // Replies that the service has, although its answer was lost.
    const arrived = dropArrivedFrom(draftKey, readArrived);
    for (const { id, files: sent = [] } of returned) {
      const messageId = arrived.get(id);
      if (messageId !== undefined) addPendingAttachments(attachmentsKey, sent, messageId);
    }
    // Comes after the loop and before the check below, so that files the messages already have are
    // not attached again.
    removeAttached(attachmentsKey, messages);
    if (arrived.size > 0) setError(undefined);
    // Files may be left from a window that closed before they were attached.
    const isTimeToAttach = arrived.size > 0 || openedKey.current !== attachmentsKey;
    openedKey.current = attachmentsKey;
    // New messages alone start no attempt. If `onSent` reloads them, a failing file would
    // otherwise be tried again without end.
    if (!isTimeToAttach || !hasPendingAttachments(attachmentsKey)) return;
    setSending(true);
    void sendFiles().then(() => {
      onSent();
      setSending(false);
    });
  }, [draftKey, attachmentsKey, messages, readArrived, sendFiles, onSent]);

  // A chip can come from the draft or from the pending attachments, so the file leaves both before
  // its stored content is deleted.
  const removeFile = (file: PendingFile) => {
    changeDraft(draftKey, { files: files.filter(({ id }) => id !== file.id) });
    removePendingAttachments(attachmentsKey, ({ id }) => id === file.id);
    deletePendingFiles([file]);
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
        onChange={(event) => changeDraft(draftKey, { text: event.target.value }, draft)}
        onKeyDown={(event) => {
          // Enter alone starts a new line; with Ctrl or Cmd it sends. During composition with an
          // input method, Enter confirms the characters and must not send.
          if (event.key !== 'Enter' || !(event.ctrlKey || event.metaKey) || event.nativeEvent.isComposing)
            return;
          event.preventDefault();
          void send();
        }}
      />
      <PendingFileChips files={shownFiles} onRemove={removeFile} disabled={sending} />
      {/* Once all files are attached or removed, there is nothing to retry. */}
      <Notice>
        {error && (error === 'sendFailed' || unattached.length > 0) ? t(`error.${error}`) : undefined}
      </Notice>
      <div className="flex items-center justify-between gap-2">
        <FileButton
          variant="ghost"
          size="sm"
          onChoose={(chosen) =>
            changeDraft(draftKey, { files: [...(readDraft(draftKey).files ?? []), ...chosen] })
          }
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
