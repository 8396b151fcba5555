// The conversation of a support ticket: the user's messages on the left, the operators' on the right.
import { Download, ShieldCheck, User } from 'lucide-react';
import type { Ref } from 'react';
import { toast } from 'sonner';
import { Avatar } from '@/components/ui/Avatar.tsx';
import { Badge } from '@/components/ui/Badge.tsx';
import { Button } from '@/components/ui/Button.tsx';
import { ConversationList, type ConversationListHandle } from '@/components/ui/ConversationList.tsx';
import { cn } from '@/components/ui/class-names.ts';
import { RelativeTime } from '@/components/ui/RelativeTime.tsx';
import { formatFileSize } from '@/lib/files/file-size.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import {
  getSupportTicketAttachmentUrl,
  type SupportTicketAttachment,
  type SupportTicketMessage,
} from '@/lib/support/support-client.ts';
import { openOutside } from '@/lib/window/outside-address.ts';
import { authorOf } from './message-author.ts';

/**
 * Passes the messages to a ConversationList, which draws each as a bubble under its id. Both
 * functions for this stand outside the component, so they stay the same from one render to the
 * next. `isAdminReply` alone decides a bubble's side, icon, colour and badge. Attachments are
 * buttons below the text, and their web address is requested only on a click, so showing the
 * conversation needs no such request.
 */
const ROW_HEIGHT = 76;
const idOf = ({ id }: SupportTicketMessage) => String(id);
const bubble = (message: SupportTicketMessage) => <SupportMessageBubble message={message} />;

export interface SupportMessageListProps {
  messages: readonly SupportTicketMessage[];
  /** Names the list. */
  label: string;
  /**
   * Gives the parent the handle of the list. It is not set while there are no messages, because a
   * plain paragraph is rendered in place of the list.
   */
  ref: Ref<ConversationListHandle>;
}

export function SupportMessageList({ messages, label, ref }: SupportMessageListProps) {
  const t = useTranslations('support');
  if (messages.length === 0) {
    return <p className="p-6 text-center text-muted-foreground">{t('detail.noComments')}</p>;
  }
  return (
    <ConversationList
      ref={ref}
      label={label}
      items={messages}
      keyOf={idOf}
      row={bubble}
      rowHeight={ROW_HEIGHT}
      className="max-h-[500px] py-2"
    />
  );
}

/**
 * Operators' messages are mirrored by the flex direction alone, so avatar and text keep their
 * order in the document on both sides. The content is rendered as plain text: its line breaks are
 * kept, long words are broken to fit, and any markup in it shows as typed.
 */
export function SupportMessageBubble({ message }: { message: SupportTicketMessage }) {
  const { isAdminReply, content, createdAt, attachments } = message;
  return (
    <article className={cn('flex gap-3 px-4 py-2', isAdminReply && 'flex-row-reverse')}>
      <Avatar className={cn('size-8', isAdminReply && 'bg-primary/10 text-primary')}>
        {isAdminReply ? <ShieldCheck /> : <User />}
      </Avatar>
      <div
        className={cn('flex min-w-0 max-w-4/5 flex-col gap-1', isAdminReply ? 'items-end' : 'items-start')}
      >
        <header className="flex max-w-full items-center gap-1.5 text-muted-foreground text-xs">
          <span className="min-w-0 truncate font-medium text-foreground">{authorOf(message)}</span>
          {isAdminReply && <Badge variant="outline">Admin</Badge>}
          <RelativeTime time={createdAt} />
        </header>
        <p
          className={cn(
            'max-w-full select-text whitespace-pre-wrap break-words rounded-md px-3 py-2',
            isAdminReply ? 'bg-primary/10' : 'bg-muted',
          )}
        >
          {content}
        </p>
        {attachments.map((attachment) => (
          <AttachmentButton key={String(attachment.id)} attachment={attachment} />
        ))}
      </div>
    </article>
  );
}

/**
 * The name is cut off when it is too long, but the size is not; the full name stays available as
 * the title.
 */
function AttachmentButton({
  attachment: { id, originalName, size },
}: {
  attachment: SupportTicketAttachment;
}) {
  const t = useTranslations('support');
  // The button can be clicked again after a failure, since nothing about the attempt is stored.
  const download = async () => {
    try {
      // Requested anew for each click; the address is not kept for the next one.
      const { url } = await getSupportTicketAttachmentUrl(Number(id));
      // Throwing brings a refused address to the same place as a failed request. Otherwise the
      // click would seem to do nothing.
      if (!openOutside(url)) throw new Error(`not a web address: ${url}`);
    } catch (error) {
      console.error('Failed to download attachment:', error);
      toast.error(t('downloadFailed'));
    }
  };
  // For screen readers the `aria-label` replaces the content of the button, so they announce the
  // action and the name, but not the size.
  return (
    <Button
      type="button"
      variant="outline"
      size="sm"
      title={originalName}
      aria-label={`${t('download')} ${originalName}`}
      onClick={download}
      className="h-7 max-w-full gap-1.5 px-2"
    >
      <Download className="size-3.5" />
      <span className="min-w-0 truncate">{originalName}</span>
      <span className="shrink-0 text-muted-foreground">({formatFileSize(Number(size))})</span>
    </Button>
  );
}
