// Where a comment is written. Its draft is read here and not in the list, so that a key costs the same however many comments
// stand below.
import { X } from 'lucide-react';
import { type Ref, useCallback, useEffect, useRef } from 'react';
import { IconButton } from '@/components/ui/IconButton.tsx';
import { TextsOnTheirWay } from '@/components/ui/TextsOnTheirWay.tsx';
import { isAlreadyGone } from '@/lib/errors/api-error.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { changeDraft, dropArrivedFrom, readDraft, sendFromDraft, useDraft } from '@/lib/saved-text/drafts.ts';
import type { CommentMentionRecord, TicketCommentRecord } from '@/lib/tickets/ticket-relations-client.ts';
import type { CommentActions } from '../detail/use-ticket-extra-data.ts';
import { CommentInput } from './CommentInput.tsx';
import { ownComments } from './comment-draft.ts';

export interface NewCommentProps {
  place: string;
  comments: readonly TicketCommentRecord[];
  /** There may be others: the list is still loading, or could not be loaded. */
  isPartial: boolean;
  addComment: CommentActions['addComment'];
  /** A comment is on its way, or came back. */
  onSending: (isSending: boolean) => void;
  field: Ref<HTMLTextAreaElement>;
}

export function NewComment({ place, comments, isPartial, addComment, onSending, field }: NewCommentProps) {
  const t = useTranslations();
  const draft = useDraft(place);
  const { text, replyTo } = draft;
  const latest = useRef(comments);
  latest.current = comments;
  const readArrived = useCallback(() => ownComments(latest.current), []);

  // Only the answer was lost.
  // biome-ignore lint/correctness/useExhaustiveDependencies: every new comment may be one of them
  useEffect(() => void dropArrivedFrom(place, readArrived), [place, comments, readArrived]);

  // A begun answer is still one when its writer comes back. Without a text there is none.
  useEffect(
    () => () => {
      const left = readDraft(place);
      if (left.text.trim() === '' && left.replyTo) changeDraft(place, { replyTo: undefined });
    },
    [place],
  );

  /** What is typed from now on is the next comment. A refused one comes back before it, also when the ticket was left. */
  const send = async (content: string, mentions: CommentMentionRecord[]) => {
    onSending(true);
    const after = isPartial ? undefined : Math.max(0, ...readArrived().map(({ id }) => id));
    try {
      await sendFromDraft(
        place,
        { text: content, replyTo, after },
        () => addComment(content, replyTo?.id, mentions),
        readArrived,
      );
    } catch (error) {
      onSending(false);
      // To what is gone there is no answer: the text can be sent as a comment of its own.
      if (isAlreadyGone(error) && readDraft(place).replyTo?.id === replyTo?.id)
        changeDraft(place, { replyTo: undefined });
      throw error;
    }
  };

  return (
    <div className="flex flex-col gap-2">
      {replyTo && (
        <p className="flex items-center gap-1 pl-11 text-muted-foreground text-xs">
          {t('tickets.detail.replyTo', { username: replyTo.username })}
          <IconButton
            label={t('tickets.detail.cancelReply')}
            onClick={() => changeDraft(place, { replyTo: undefined })}
          >
            <X className="size-3.5" />
          </IconButton>
        </p>
      )}
      <CommentInput
        key={place}
        field={field}
        text={text}
        onTextChange={(next) => changeDraft(place, { text: next }, draft)}
        onSubmit={send}
      />
      <TextsOnTheirWay draft={draft} readArrived={readArrived} className="pl-11" />
    </div>
  );
}
