// The comments of a ticket with their replies, below the input field for a new one.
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
import { useCommentDraftKey } from './comment-draft.ts';
import { NewComment } from './NewComment.tsx';
import { useAnnouncedComments } from './use-announced-comments.ts';

export interface CommentsListProps {
  /** Drafts of comments are stored by it. */
  ticketSlug: string;
  comments: readonly TicketCommentRecord[];
  /** The list is still loading or could not be loaded, so there may be more comments. */
  isPartial?: boolean;
  actions: CommentActions;
}

/** Comments are laid out only near the viewport. The margin leaves room for focus rings and buttons at their edges. */
const THREAD =
  'flex flex-col gap-3 [contain-intrinsic-height:auto_96px] [content-visibility:auto] [overflow-clip-margin:16px]';

const idsOf = (comments: readonly TicketCommentRecord[]) =>
  comments.flatMap(({ id, replies = [] }) => [id, ...replies.map((reply) => reply.id)]);

export function CommentsList({ ticketSlug, comments, isPartial = false, actions }: CommentsListProps) {
  const t = useTranslations();
  const userId = useCurrentUser()?.id;
  const draftKey = useCommentDraftKey(ticketSlug);
  const { dialogProps, confirm } = useConfirmDialog();
  const box = useRef<HTMLTextAreaElement>(null);
  const list = useRef<HTMLDivElement>(null);
  const hasSent = useRef(false);
  const deleted = useRef<number>(undefined);
  const { addComment, updateComment, deleteComment } = actions;
  useAnnouncedComments(comments, isPartial, userId);

  /** Hundreds of comments are rendered in the background, so that typing and clicking stay fast. */
  const shown = useDeferredValue(comments);

  // A new comment is added at the end, which may be out of view: it is scrolled into view, unless the user already types the
  // next one.
  useEffect(() => {
    const ids = idsOf(shown);
    if (!hasSent.current || ids.length === 0) return;
    hasSent.current = false;
    if (readDraft(draftKey).text !== '') return;
    const row = list.current?.querySelector(`[data-comment="${Math.max(...ids)}"]`);
    row?.scrollIntoView({ block: 'nearest' });
  }, [shown, draftKey]);

  // The button that deleted a comment disappears with it, and the focus must not be lost.
  useEffect(() => {
    if (deleted.current === undefined || idsOf(shown).includes(deleted.current)) return;
    deleted.current = undefined;
    if (document.activeElement === document.body) box.current?.focus();
  }, [shown]);

  const reply = useCallback(
    ({ id, user }: TicketCommentRecord) => {
      changeDraft(draftKey, { replyTo: { id, username: user?.username || 'unknown' } });
      box.current?.focus();
    },
    [draftKey],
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
      deleted.current = comment.id;
      try {
        await deleteComment(comment.id);
      } catch (error) {
        deleted.current = undefined;
        console.error('Failed to delete a comment:', error);
        toast.error(getLocalizedErrorMessage(error, t, t('common.error')));
      }
    },
    [confirm, deleteComment, t],
  );
  const item = (comment: TicketCommentRecord, isReply: boolean) => (
    <CommentItem
      key={comment.id}
      ticketSlug={ticketSlug}
      comment={comment}
      isOwn={comment.user_id === userId}
      onReply={isReply ? undefined : reply}
      onUpdate={updateComment}
      onDelete={remove}
    />
  );

  return (
    <div ref={list} className="flex flex-col gap-4">
      <NewComment
        draftKey={draftKey}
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
              {comment.replies.map((each) => item(each, true))}
            </div>
          )}
        </div>
      ))}
      <ConfirmDialog {...dialogProps} />
    </div>
  );
}
