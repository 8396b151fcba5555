// A comment with its actions. An unfinished edit is still there when its author comes back to the ticket.
import { Trash2 } from 'lucide-react';
import { memo, useEffect, useRef } from 'react';
import { Avatar } from '@/components/ui/Avatar.tsx';
import { Button } from '@/components/ui/Button.tsx';
import { IconButton } from '@/components/ui/IconButton.tsx';
import { Markdown } from '@/components/ui/Markdown.tsx';
import { RelativeTime } from '@/components/ui/RelativeTime.tsx';
import { readStoredDraft, storeDraft, useStoredText } from '@/lib/drafts/draft-storage.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import type { CommentMentionRecord, TicketCommentRecord } from '@/lib/tickets/ticket-relations-client.ts';
import { CommentInput } from './CommentInput.tsx';
import { useCommentEditKey } from './comment-draft.ts';
import { authorName, isEdited } from './comment-text.ts';

export interface CommentItemProps {
  ticketSlug: string;
  comment: TicketCommentRecord;
  isOwn: boolean;
  /** Missing for replies, which can't be replied to. */
  onReply?: ((comment: TicketCommentRecord) => void) | undefined;
  onUpdate: (commentId: number, content: string, mentions: CommentMentionRecord[]) => Promise<void>;
  onDelete: (comment: TicketCommentRecord) => void;
}

export const CommentItem = memo(function CommentItem({
  ticketSlug,
  comment,
  isOwn,
  onReply,
  onUpdate,
  onDelete,
}: CommentItemProps) {
  const t = useTranslations();
  const { user } = comment;
  const editButton = useRef<HTMLButtonElement>(null);
  const editField = useRef<HTMLTextAreaElement>(null);
  const draftKey = useCommentEditKey(ticketSlug, comment.id);
  const edited = useStoredText(draftKey);
  const isEditing = isOwn && edited !== undefined;
  /** An edit that changes nothing is not stored. */
  const edit = (text: string) => storeDraft(draftKey, text, text !== comment.content);
  const endEdit = () => storeDraft(draftKey, undefined);
  const wasEditing = useRef(isEditing);
  useEffect(() => {
    const isOther = wasEditing.current !== isEditing;
    wasEditing.current = isEditing;
    // The focus moves only if it was on an element that has just gone: the edit may have started or ended in another window.
    if (!isOther || document.activeElement !== document.body) return;
    editButton.current?.focus();
    editField.current?.focus();
  }, [isEditing]);
  useEffect(() => {
    // The edit changes nothing, or it was saved although the service's reply was lost.
    const endIfUnchanged = () => {
      if (readStoredDraft(draftKey) === comment.content) storeDraft(draftKey, undefined);
    };
    endIfUnchanged();
    return endIfUnchanged;
  }, [draftKey, comment.content]);
  const update = async (content: string, mentions: CommentMentionRecord[]) => {
    await onUpdate(comment.id, content, mentions);
    // What the user has typed meanwhile is a further edit.
    if (readStoredDraft(draftKey) === edited) endEdit();
  };
  return (
    <article data-comment={comment.id} className="flex gap-3">
      <Avatar name={user?.name || user?.username} picture={user?.avatar_url} className="size-6" />
      <div className="min-w-0 flex-1">
        <header className="flex min-h-6 flex-wrap items-center gap-x-1.5 text-muted-foreground text-xs">
          <span className="font-medium text-foreground text-sm">{authorName(comment)}</span>
          ·
          <RelativeTime time={comment.created_at} format="comment" />
          {isEdited(comment) && <span>({t('tickets.detail.edited')})</span>}
        </header>
        {isEditing ? (
          <CommentInput
            field={editField}
            text={edited}
            onTextChange={edit}
            onSubmit={update}
            onCancel={endEdit}
          />
        ) : (
          <>
            <Markdown
              content={comment.content}
              compact
              highlightMentions
              // Shows the lines as they were typed. The line end behind a `br` would be a second one.
              className="select-text whitespace-pre-wrap [&_br]:hidden"
            />
            <div className="-ml-2 flex items-center text-muted-foreground">
              {onReply && (
                <Button variant="ghost" size="sm" className="h-7 px-2" onClick={() => onReply(comment)}>
                  {t('tickets.detail.reply')}
                </Button>
              )}
              {isOwn && (
                <>
                  <Button
                    ref={editButton}
                    variant="ghost"
                    size="sm"
                    className="h-7 px-2"
                    onClick={() => edit(comment.content)}
                  >
                    {t('tickets.detail.edit')}
                  </Button>
                  <IconButton label={t('common.delete')} onClick={() => onDelete(comment)}>
                    <Trash2 className="size-3.5" />
                  </IconButton>
                </>
              )}
            </div>
          </>
        )}
      </div>
    </article>
  );
});
