// The conversation about a ticket: a box to write in, and the comments with their answers.
import { useCallback, useDeferredValue, useEffect, useRef } from 'react';
import { toast } from 'sonner';
import { ConfirmDialog } from '@/components/ui/ConfirmDialog.tsx';
import { useConfirmDialog } from '@/components/ui/use-confirm-dialog.ts';
import { changeDraft, readDraft } from '@/lib/drafts/message-drafts.ts';
import { getLocalizedErrorMessage } from '@/lib/errors/api-error.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useCurrentUser } from '@/lib/session/auth-store.ts';
import type { TicketCommentRecord } from '@/lib/tickets/ticket-relations-client.ts';
import type { CommentActions } from '../detail/use-ticket-extra-data.ts';
import { CommentItem } from './CommentItem.tsx';
import { useCommentDraftPlace } from './comment-draft.ts';
import { NewComment } from './NewComment.tsx';

export interface CommentsListProps {
  /** Begun comments are kept under it. */
  ticketSlug: string;
  comments: readonly TicketCommentRecord[];
  /** There may be others: the list is still loading, or could not be loaded. */
  isPartial?: boolean;
  actions: CommentActions;
}

/** Comments out of view are laid out when they come near it. Their rings and buttons reach a little beyond them. */
const THREAD =
  'flex flex-col gap-3 [contain-intrinsic-height:auto_96px] [content-visibility:auto] [overflow-clip-margin:16px]';

export function CommentsList({ ticketSlug, comments, isPartial = false, actions }: CommentsListProps) {
  const t = useTranslations();
  const userId = useCurrentUser()?.id;
  const place = useCommentDraftPlace(ticketSlug);
  const { dialogProps, confirm } = useConfirmDialog();
  const box = useRef<HTMLTextAreaElement>(null);
  const list = useRef<HTMLDivElement>(null);
  const hasSent = useRef(false);
  const { addComment, updateComment, deleteComment } = actions;

  /** Hundreds of them are drawn bit by bit: keys and clicks don't wait for it. */
  const shown = useDeferredValue(comments);

  // New comments stand last, which may be out of view: whoever wrote one sees it, unless they write on already.
  useEffect(() => {
    const newest = shown.flatMap(({ id, replies = [] }) => [id, ...replies.map((reply) => reply.id)]);
    if (!hasSent.current || newest.length === 0) return;
    hasSent.current = false;
    if (readDraft(place).text !== '') return;
    const row = list.current?.querySelector(`[data-comment="${Math.max(...newest)}"]`);
    row?.scrollIntoView({ block: 'nearest' });
  }, [shown, place]);

  const reply = useCallback(
    ({ id, user }: TicketCommentRecord) => {
      changeDraft(place, { replyTo: { id, username: user?.username || 'unknown' } });
      box.current?.focus();
    },
    [place],
  );
  const remove = useCallback(
    async (comment: TicketCommentRecord) => {
      const confirmed = await confirm({
        title: t('tickets.detail.delete'),
        description: t('tickets.detail.deleteCommentConfirm'),
        variant: 'destructive',
        confirmText: t('common.delete'),
        cancelText: t('common.cancel'),
      });
      if (!confirmed) return;
      try {
        await deleteComment(comment.id);
        // Its button is gone, and the focus with it.
        if (document.activeElement === document.body) box.current?.focus();
      } catch (error) {
        console.error('Failed to delete a comment:', error);
        toast.error(getLocalizedErrorMessage(error, t, t('common.error')));
      }
    },
    [confirm, deleteComment, t],
  );
  const item = (comment: TicketCommentRecord, isAnswer: boolean) => (
    <CommentItem
      key={comment.id}
      comment={comment}
      isOwn={comment.user_id === userId}
      onReply={isAnswer ? undefined : reply}
      onUpdate={updateComment}
      onDelete={remove}
    />
  );

  return (
    <div ref={list} className="flex flex-col gap-4">
      <NewComment
        place={place}
        comments={comments}
        isPartial={isPartial}
        addComment={addComment}
        onSending={(isSending) => {
          hasSent.current = isSending;
        }}
        field={box}
      />
      {shown.map((comment) => (
        <div key={comment.id} className={THREAD}>
          {item(comment, false)}
          {comment.replies && (
            <div className="ml-3 flex flex-col gap-3 border-l pl-5">
              {comment.replies.map((answer) => item(answer, true))}
            </div>
          )}
        </div>
      ))}
      <ConfirmDialog {...dialogProps} />
    </div>
  );
}
