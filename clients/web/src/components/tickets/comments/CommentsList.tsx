// The conversation about a ticket: a box to write in, and the comments with their answers.
import { X } from 'lucide-react';
import { useCallback, useEffect, useRef } from 'react';
import { toast } from 'sonner';
import { ConfirmDialog } from '@/components/ui/ConfirmDialog.tsx';
import { IconButton } from '@/components/ui/IconButton.tsx';
import { useConfirmDialog } from '@/components/ui/use-confirm-dialog.ts';
import { getLocalizedErrorMessage, isAlreadyGone } from '@/lib/errors/api-error.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import {
  bringTextBack,
  isAmong,
  letGoOfArrived,
  newestOf,
  sendOrBringBack,
  useWrittenText,
  writeText,
} from '@/lib/saved-text/returned-texts.ts';
import { keepUnsent, readUnsent, useUnsent } from '@/lib/saved-text/unsent-texts.ts';
import { useCurrentUser } from '@/lib/session/auth-store.ts';
import type { CommentMentionRecord, TicketCommentRecord } from '@/lib/tickets/ticket-relations-client.ts';
import type { CommentActions } from '../detail/use-ticket-extra-data.ts';
import { CommentInput } from './CommentInput.tsx';
import { CommentItem } from './CommentItem.tsx';
import { ownTexts, type ReplyTarget, useCommentDraftPlaces } from './comment-draft.ts';

export interface CommentsListProps {
  /** Begun comments are kept under it. */
  ticketSlug: string;
  comments: readonly TicketCommentRecord[];
  /** There may be others: the list is still loading, or could not be loaded. */
  isPartial?: boolean;
  actions: CommentActions;
}

export function CommentsList({ ticketSlug, comments, isPartial = false, actions }: CommentsListProps) {
  const t = useTranslations();
  const userId = useCurrentUser()?.id;
  const { place, replyPlace } = useCommentDraftPlaces(ticketSlug);
  const text = useWrittenText(place);
  const replyTo = useUnsent<ReplyTarget>(replyPlace);
  const setReplyTo = (target: ReplyTarget | undefined) => keepUnsent(replyPlace, target);
  const { dialogProps, confirm } = useConfirmDialog();
  const box = useRef<HTMLTextAreaElement>(null);
  const list = useRef<HTMLDivElement>(null);
  const hasSent = useRef(false);

  const latest = useRef(comments);
  latest.current = comments;
  /** Of what came back although the ticket has it: only the answer was lost. */
  const letGo = useCallback(() => {
    const hadArrived = letGoOfArrived(place, (sent) => isAmong(ownTexts(latest.current), sent));
    if (hadArrived && readUnsent(place) === undefined) keepUnsent(replyPlace, undefined);
    return hadArrived;
  }, [place, replyPlace]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: every new comment may be one of them
  useEffect(() => void letGo(), [comments, letGo]);

  // New comments stand last, which may be out of view: whoever wrote one sees it, unless they write on already.
  useEffect(() => {
    const newest = comments.flatMap(({ id, replies = [] }) => [id, ...replies.map((reply) => reply.id)]);
    if (!hasSent.current || newest.length === 0) return;
    hasSent.current = false;
    if (readUnsent(place) !== undefined) return;
    const row = list.current?.querySelector(`[data-comment="${Math.max(...newest)}"]`);
    row?.scrollIntoView({ block: 'nearest' });
  }, [comments, place]);

  // A begun answer is still one when its writer comes back. Without a text there is none.
  useEffect(
    () => () => {
      if (readUnsent(place) === undefined) keepUnsent(replyPlace, undefined);
    },
    [place, replyPlace],
  );

  const remove = async (comment: TicketCommentRecord) => {
    const confirmed = await confirm({
      title: t('tickets.detail.delete'),
      description: t('tickets.detail.deleteCommentConfirm'),
      variant: 'destructive',
      confirmText: t('common.delete'),
      cancelText: t('common.cancel'),
    });
    if (!confirmed) return;
    try {
      await actions.deleteComment(comment.id);
      // Its button is gone, and the focus with it.
      if (document.activeElement === document.body) box.current?.focus();
    } catch (error) {
      console.error('Failed to delete a comment:', error);
      toast.error(getLocalizedErrorMessage(error, t, t('common.error')));
    }
  };
  /** What is typed from now on is the next comment. A refused one comes back before it, also when the ticket was left. */
  const send = async (content: string, mentions: CommentMentionRecord[]) => {
    keepUnsent(place, undefined);
    setReplyTo(undefined);
    hasSent.current = true;
    const sent = { text: content, after: isPartial ? undefined : newestOf(ownTexts(comments)) };
    const bringBack = (failure?: unknown) => {
      hasSent.current = false;
      bringTextBack(place, sent);
      // To what is gone there is no answer: the text can be sent as a comment of its own.
      setReplyTo(readUnsent<ReplyTarget>(replyPlace) ?? (isAlreadyGone(failure) ? undefined : replyTo));
    };
    try {
      await sendOrBringBack(
        place,
        content,
        () => actions.addComment(content, replyTo?.id, mentions),
        bringBack,
      );
    } catch (error) {
      if (!letGo()) throw error;
    }
  };
  const item = (comment: TicketCommentRecord, isAnswer: boolean) => (
    <CommentItem
      key={comment.id}
      comment={comment}
      isOwn={comment.user_id === userId}
      onReply={
        isAnswer
          ? undefined
          : () => {
              setReplyTo({ id: comment.id, username: comment.user?.username || 'unknown' });
              box.current?.focus();
            }
      }
      onUpdate={(content, mentions) => actions.updateComment(comment.id, content, mentions)}
      onDelete={() => void remove(comment)}
    />
  );

  return (
    <div ref={list} className="flex flex-col gap-4">
      <div className="flex flex-col gap-2">
        {replyTo && (
          <p className="flex items-center gap-1 pl-11 text-muted-foreground text-xs">
            {t('tickets.detail.replyTo', { username: replyTo.username })}
            <IconButton label={t('tickets.detail.cancelReply')} onClick={() => setReplyTo(undefined)}>
              <X className="size-3.5" />
            </IconButton>
          </p>
        )}
        <CommentInput
          key={place}
          field={box}
          text={text}
          onTextChange={(next) => writeText(place, { text: next })}
          onSubmit={send}
        />
      </div>
      {comments.map((comment) => (
        <div key={comment.id} className="flex flex-col gap-3">
          {item(comment, false)}
          {comment.replies && (
            <div className="ml-3 flex flex-col gap-3 border-l pl-5">
              {comment.replies.map((reply) => item(reply, true))}
            </div>
          )}
        </div>
      ))}
      <ConfirmDialog {...dialogProps} />
    </div>
  );
}
