// The input field for a new comment. It reads the draft by itself, so that typing doesn't render the list of comments.
import { X } from 'lucide-react';
import { type Ref, useCallback, useEffect, useRef } from 'react';
import { IconButton } from '@/components/ui/IconButton.tsx';
import { TextsOnTheirWay } from '@/components/ui/TextsOnTheirWay.tsx';
import {
  changeDraft,
  dropArrivedFrom,
  readDraft,
  sendFromDraft,
  useDraft,
} from '@/lib/drafts/message-drafts.ts';
import { isAlreadyGone } from '@/lib/errors/api-error.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import type { CommentMentionRecord, TicketCommentRecord } from '@/lib/tickets/ticket-relations-client.ts';
import type { CommentActions } from '../detail/use-ticket-extra-data.ts';
import { CommentInput } from './CommentInput.tsx';
import { ownComments } from './comment-draft.ts';

export interface NewCommentProps {
  draftKey: string;
  comments: readonly TicketCommentRecord[];
  /** The list is still loading or could not be loaded, so there may be more comments. */
  isPartial: boolean;
  addComment: CommentActions['addComment'];
  /** True when a comment is being sent, false when that has failed. */
  onSending: (isSending: boolean) => void;
  field: Ref<HTMLTextAreaElement>;
}

export function NewComment({ draftKey, comments, isPartial, addComment, onSending, field }: NewCommentProps) {
  const t = useTranslations();
  const draft = useDraft(draftKey);
  const { text, replyTo } = draft;
  const latest = useRef(comments);
  latest.current = comments;
  const readArrived = useCallback(() => ownComments(latest.current), []);

  // Removes returned comments that the ticket has after all.
  // biome-ignore lint/correctness/useExhaustiveDependencies: each new comment may be one of them
  useEffect(() => void dropArrivedFrom(draftKey, readArrived), [draftKey, comments, readArrived]);

  // The draft of a reply stays one when its author leaves the ticket, unless it is empty.
  useEffect(
    () => () => {
      const left = readDraft(draftKey);
      if (left.text.trim() === '' && left.replyTo) changeDraft(draftKey, { replyTo: undefined });
    },
    [draftKey],
  );

  /**
   * The user can type the next comment at once. If sending fails, the comment is returned to the draft, before the next one,
   * even when the user has left the ticket.
   */
  const send = async (content: string, mentions: CommentMentionRecord[]) => {
    onSending(true);
    const after = isPartial ? undefined : Math.max(0, ...readArrived().map(({ id }) => id));
    try {
      await sendFromDraft(
        draftKey,
        { text: content, replyTo, after },
        (draftId) => addComment(content, replyTo?.id, mentions, draftId),
        readArrived,
      );
    } catch (error) {
      onSending(false);
      // The comment that this one replies to is deleted, so the text can only be sent as a comment of its own.
      if (isAlreadyGone(error) && readDraft(draftKey).replyTo?.id === replyTo?.id)
        changeDraft(draftKey, { replyTo: undefined });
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
            onClick={() => changeDraft(draftKey, { replyTo: undefined })}
          >
            <X className="size-3.5" />
          </IconButton>
        </p>
      )}
      <CommentInput
        key={draftKey}
        field={field}
        text={text}
        onTextChange={(next) => changeDraft(draftKey, { text: next }, draft)}
        onSubmit={send}
      />
      <TextsOnTheirWay draft={draft} readArrived={readArrived} className="pl-11" />
    </div>
  );
}
