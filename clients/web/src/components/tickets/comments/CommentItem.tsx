// One comment, and what may be done with it.
import { Trash2 } from 'lucide-react';
import { useEffect, useRef } from 'react';
import { Avatar } from '@/components/ui/Avatar.tsx';
import { Button } from '@/components/ui/Button.tsx';
import { IconButton } from '@/components/ui/IconButton.tsx';
import { Markdown } from '@/components/ui/Markdown.tsx';
import { RelativeTime } from '@/components/ui/RelativeTime.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import type { CommentMentionRecord, TicketCommentRecord } from '@/lib/tickets/ticket-relations-client.ts';
import { CommentInput } from './CommentInput.tsx';
import { isEdited } from './comment-text.ts';

export interface CommentItemProps {
  comment: TicketCommentRecord;
  isOwn: boolean;
  isEditing: boolean;
  /** Only comments that answer none can be answered. */
  onReply?: () => void;
  onEdit: () => void;
  onEndEdit: () => void;
  onUpdate: (content: string, mentions: CommentMentionRecord[]) => Promise<void>;
  onDelete: () => void;
}

export function CommentItem({
  comment,
  isOwn,
  isEditing,
  onReply,
  onEdit,
  onEndEdit,
  onUpdate,
  onDelete,
}: CommentItemProps) {
  const t = useTranslations();
  const { user } = comment;
  const editButton = useRef<HTMLButtonElement>(null);
  const editField = useRef<HTMLTextAreaElement>(null);
  const wasEditing = useRef(false);
  useEffect(() => {
    if (isEditing) editField.current?.focus();
    else if (wasEditing.current && document.activeElement === document.body) editButton.current?.focus();
    wasEditing.current = isEditing;
  }, [isEditing]);
  return (
    <article data-comment={comment.id} className="flex gap-3">
      <Avatar name={user?.name || user?.username} picture={user?.avatar_url} className="size-6" />
      <div className="min-w-0 flex-1">
        <header className="flex min-h-6 flex-wrap items-center gap-x-1.5 text-muted-foreground text-xs">
          <span className="font-medium text-foreground text-sm">
            {user?.name || user?.username || 'Unknown'}
          </span>
          ·
          <RelativeTime time={comment.created_at} format="comment" />
          {isEdited(comment) && <span>({t('tickets.detail.edited')})</span>}
        </header>
        {isEditing ? (
          <CommentInput
            field={editField}
            initialContent={comment.content}
            onSubmit={onUpdate}
            onCancel={onEndEdit}
          />
        ) : (
          <>
            <Markdown content={comment.content} compact highlightMentions className="select-text" />
            <div className="-ml-2 flex items-center text-muted-foreground">
              {onReply && (
                <Button variant="ghost" size="sm" className="h-7 px-2" onClick={onReply}>
                  {t('tickets.detail.reply')}
                </Button>
              )}
              {isOwn && (
                <>
                  <Button ref={editButton} variant="ghost" size="sm" className="h-7 px-2" onClick={onEdit}>
                    {t('tickets.detail.edit')}
                  </Button>
                  <IconButton label={t('common.delete')} onClick={onDelete}>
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
}
