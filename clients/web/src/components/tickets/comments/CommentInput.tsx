// The input field for a new comment, a reply or an edited comment. Typing "@" offers the members of the organisation.
import { Send } from 'lucide-react';
import { type Ref, useId, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { toast } from 'sonner';
import { MentionDropdown } from '@/components/channels/MentionDropdown.tsx';
import { mentionOptionId } from '@/components/channels/mention-option-id.ts';
import { useMentionAutocomplete } from '@/components/channels/use-mention-autocomplete.ts';
import { personToMention } from '@/components/channels/use-mention-candidates.ts';
import { Avatar } from '@/components/ui/Avatar.tsx';
import { Button } from '@/components/ui/Button.tsx';
import { cn } from '@/components/ui/class-names.ts';
import { fieldLook } from '@/components/ui/Input.tsx';
import { useOrganizationMembers } from '@/lib/account/organization-members.ts';
import { getLocalizedErrorMessage } from '@/lib/errors/api-error.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useCurrentUser } from '@/lib/session/auth-store.ts';
import type { CommentMentionRecord } from '@/lib/tickets/ticket-relations-client.ts';
import { mentionsIn } from './comment-text.ts';

export interface CommentInputProps {
  /** Rejects if the comment could not be saved. */
  onSubmit: (content: string, mentions: CommentMentionRecord[]) => Promise<void>;
  /** The parent keeps the text, and empties it after sending. */
  text: string;
  onTextChange: (text: string) => void;
  /** Set while a comment is edited: there is a "Cancel" button, and no avatar. */
  onCancel?: () => void;
  /**
   * Gets the textarea as well, so that the parent can move the focus into it.
   */
  field?: Ref<HTMLTextAreaElement>;
}

/**
 * The text belongs to the parent, so this component neither empties the field after sending nor
 * restores it after a failure. It keeps just the sending state and the mention list, and passes
 * each change of the text up.
 */
export function CommentInput({ onSubmit, text, onTextChange, onCancel, field }: CommentInputProps) {
  const t = useTranslations();
  const user = useCurrentUser();
  const [submitting, setSubmitting] = useState(false);
  // The component needs the element itself, for the cursor, the mentions and the place of their
  // list, whether or not the parent passes `field`.
  const box = useRef<HTMLTextAreaElement>(null);
  // The cursor goes to the end of a draft.
  useLayoutEffect(() => box.current?.setSelectionRange(-1, -1), []);
  // Ties the textarea to the mention list for screen readers, because the focus stays in the
  // textarea while an option is active.
  const listId = useId();
  const { members } = useOrganizationMembers();
  const candidates = useMemo(
    () => members.map((person) => personToMention(person, person.name && `@${person.username}`)),
    [members],
  );
  const mentions = useMentionAutocomplete({ candidates, field: box });
  const isListOpen = mentions.filtered.length > 0;
  const isEdit = onCancel !== undefined;
  /** The user can send the next comment while the last one is still being sent. */
  const isWaiting = submitting && (isEdit || !text.trim());

  // The Enter key and the button both end here. In a new comment, sending "first" empties the text
  // and makes the field wait; as soon as "next" is typed, `isWaiting` is false and a second call
  // gets through. An edit keeps its text, so it waits until the first call has settled.
  const submit = async () => {
    const content = text.trim();
    // Enter reaches this line even while the button is disabled, so blank text and repeated sends
    // are stopped here too.
    if (!content || isWaiting) return;
    setSubmitting(true);
    try {
      // The mentions are read from the same trimmed text that is sent.
      await onSubmit(content, mentionsIn(content));
    } catch (error) {
      console.error('Failed to send a comment:', error);
      // The error ends here, which is why callers can ignore the promise of `submit`.
      toast.error(getLocalizedErrorMessage(error, t, t('common.error')));
    } finally {
      setSubmitting(false);
    }
  };

  return (
    <div className="flex gap-3">
      {!isEdit && (
        <Avatar name={user?.name || user?.username} picture={user?.avatar_url} className="size-8" />
      )}
      <div className="flex min-w-0 flex-1 flex-col gap-2">
        <textarea
          ref={(element) => {
            // The element goes to both refs. They are filled before the layout effect above runs,
            // so it finds the textarea on the first render.
            box.current = element;
            // The result is handed back because React accepts a cleanup function from a ref
            // callback.
            if (typeof field === 'function') return field(element);
            if (field) field.current = element;
          }}
          rows={isEdit ? 2 : 1}
          value={text}
          aria-label={t('tickets.detail.addComment')}
          placeholder={t('tickets.detail.addComment')}
          aria-controls={isListOpen ? listId : undefined}
          aria-activedescendant={isListOpen ? mentionOptionId(listId, mentions.activeIndex) : undefined}
          onChange={(event) => {
            onTextChange(event.target.value);
            // Takes the value from the event, since `text` still holds the one before this change.
            mentions.followText(event.target.value, event.target.selectionStart);
          }}
          onBlur={mentions.close}
          onKeyDown={(event) => {
            // Must come before the Enter and Escape cases: Enter may confirm a composed character,
            // and a key that the mention list has used must not also send the comment or cancel
            // the edit.
            if (event.nativeEvent.isComposing || mentions.followKey(event)) return;
            if (event.key === 'Enter' && !event.shiftKey) {
              // Keeps the line break out of the text. Shift+Enter skips this branch and gets the
              // browser's own line break.
              event.preventDefault();
              void submit();
            } else if (event.key === 'Escape' && onCancel) {
              // Escape ends just the edit; handlers further up don't see the key.
              event.stopPropagation();
              onCancel();
            }
          }}
          className={cn(fieldLook, 'field-sizing-content max-h-30 resize-none px-3 py-1.5')}
        />
        <div className="flex items-center justify-end gap-2">
          {isEdit ? (
            <Button variant="outline" size="sm" onClick={onCancel}>
              {t('tickets.detail.cancelReply')}
            </Button>
          ) : (
            <span className="mr-auto text-muted-foreground text-xs">
              Enter to send · Shift+Enter for new line
            </span>
          )}
          <Button size="sm" variant="outline" disabled={!text.trim()} loading={isWaiting} onClick={submit}>
            {!isWaiting && <Send />}
            {t('tickets.detail.submit')}
          </Button>
        </div>
      </div>
      {isListOpen && (
        <MentionDropdown
          id={listId}
          items={mentions.filtered}
          activeIndex={mentions.activeIndex}
          onPick={mentions.pick}
          anchor={box}
        />
      )}
    </div>
  );
}
