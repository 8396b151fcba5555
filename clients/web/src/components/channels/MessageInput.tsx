// The input field for messages. Enter sends, Shift+Enter starts a new line, "@" offers names.
import {
  type KeyboardEvent,
  type Ref,
  useEffect,
  useId,
  useImperativeHandle,
  useLayoutEffect,
  useRef,
} from 'react';
import { toast } from 'sonner';
import { cn } from '@/components/ui/class-names.ts';
import { goOnIn } from '@/components/ui/type-text.ts';
import type { ChannelMessagePayload } from '@/lib/channels/channel-client.ts';
import { changeDraft, sendFromDraft } from '@/lib/drafts/message-drafts.ts';
import { getLocalizedErrorMessage } from '@/lib/errors/api-error.ts';
import { isWriting } from '@/lib/focus/writing.ts';
import { cutText } from '@/lib/i18n/cut-text.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { attachFile, detachFile, resumeUpload, useChannelDraft } from './channel-drafts.ts';
import { MentionDropdown } from './MentionDropdown.tsx';
import { AttachmentChip, MessageInputToolbar } from './MessageInputToolbar.tsx';
import { mentionOptionId } from './mention-option-id.ts';
import { mentionsInText } from './mention-text.ts';
import { newestMessageId, ownMessages } from './own-messages.ts';
import { useMentionAutocomplete } from './use-mention-autocomplete.ts';
import { useMentionCandidates } from './use-mention-candidates.ts';

/** In the empty field, which can't break long words. */
const LONGEST_NAME = 100;

export interface MessageInputProps {
  /** If it rejects, the message is returned to the draft. */
  onSend: (payload: ChannelMessagePayload, draftId: string) => Promise<void>;
  /**
   * Selects the draft, the candidates for mentions and the messages that are consulted when
   * sending.
   */
  channelId: number;
  channelName?: string;
  /** Replaces the default, which names the channel. */
  placeholder?: string;
  /**
   * Blocks sending as well as typing, since `canSend` includes it.
   */
  disabled?: boolean;
  /** In one line, for panels with little height. */
  compact?: boolean;
  /** To focus the field. */
  ref?: Ref<{ focus: () => void }>;
}

/**
 * The text lives in the channel's draft rather than in this component. Changes go to the draft,
 * the autocomplete follows them, and `send` builds the payload from the draft and passes it
 * through `sendFromDraft` to `onSend`.
 */
export function MessageInput({
  onSend,
  channelId,
  channelName,
  placeholder,
  disabled = false,
  compact = false,
  ref,
}: MessageInputProps) {
  const t = useTranslations();
  const { draft, file, draftKey } = useChannelDraft(channelId);
  const { text, mentions: picked } = draft;
  const field = useRef<HTMLTextAreaElement>(null);
  const listId = useId();
  // Gives the parent only `focus`, not the textarea itself.
  useImperativeHandle(ref, () => ({ focus: () => field.current?.focus() }));

  // Users who open a channel can type at once, behind their draft. The field may also appear while they write elsewhere, when
  // a colleague unarchives the channel or a panel is unfolded.
  useLayoutEffect(() => {
    // Puts the caret at the end. The browser converts -1 to the largest unsigned 32-bit number and
    // limits that to the length of the text, so a draft of 12 characters gets the caret at 12.
    field.current?.setSelectionRange(-1, -1);
    if (field.current && !isWriting()) goOnIn(field.current);
  }, []);

  // Runs on mounting and again when the draft key changes. `void` makes the effect return
  // undefined, as React would take a returned promise for a clean-up function.
  useEffect(() => void resumeUpload(draftKey), [draftKey]);

  // Works on the same textarea as this component. It has to be told of each text change, gets the
  // keys first, and is closed on blur and on sending.
  const mentions = useMentionAutocomplete({
    candidates: useMentionCandidates(channelId),
    field,
    // Adds the pick to the earlier ones, and replaces one of the same name. Deleting a name from
    // the text doesn't pass through here, so `send` matches the picks against the final text with
    // `mentionsInText`.
    onPick: (name, mention) => changeDraft(draftKey, { mentions: { ...picked, [name]: mention } }),
  });

  // A file counts only once it has an address. With a file still uploading, a blank text can't be
  // sent, whereas "hi" can, without the file. An uploaded file is enough without any text.
  const canSend = !disabled && (text.trim() !== '' || file?.address !== undefined);
  const send = async () => {
    // Enter gets here even if the send button is disabled.
    if (!canSend) return;
    const source = text.trim();
    // Complete before the first wait, so what the user types next doesn't end up in this message.
    // The optional fields are set only if there is something to send.
    const payload: ChannelMessagePayload = { source };
    const presentMentions = mentionsInText(source, picked ?? {});
    if (presentMentions) payload.mentions = presentMentions;
    if (file?.address) payload.attachment_key = file.address;
    mentions.close();
    // A click on the send button has moved the focus there. It is returned before the wait, so the
    // user can go on typing while the message is on its way.
    field.current?.focus();
    try {
      await sendFromDraft(
        draftKey,
        {
          text: source,
          mentions: presentMentions,
          // A file that is still being uploaded is kept for the next message.
          file: file?.address ? { name: file.name, address: file.address } : undefined,
          after: newestMessageId(channelId),
        },
        async (draftId) => {
          await onSend(payload, draftId);
          // Read again after `onSend` is fulfilled, so it can differ from `after`, which was read
          // before sending.
          return newestMessageId(channelId);
        },
        () => ownMessages(channelId),
      );
    } catch (error) {
      // Only reports the failure. Returning the message to the draft is left to `sendFromDraft`.
      toast.error(getLocalizedErrorMessage(error, t, t('common.error')));
    }
  };

  const followKeys = (event: KeyboardEvent) => {
    // The order matters: Enter that ends a composition is ignored, and a key that the mention list
    // takes for itself must not send the message as well.
    if (event.nativeEvent.isComposing || mentions.followKey(event)) return;
    // Only Shift is checked, so Enter together with Ctrl or Cmd sends too.
    if (event.key !== 'Enter' || event.shiftKey) return;
    // Comes before `send` checks whether there is anything to send, so Enter in an empty field
    // doesn't add a blank line.
    event.preventDefault();
    void send();
  };

  // Also serves as the accessible name, since a placeholder disappears once there is text. Without
  // a channel name, the general wording is used.
  const label =
    placeholder ??
    (channelName
      ? t('channels.composer.placeholder', { channel: cutText(channelName, LONGEST_NAME) })
      : t('mesh.messageInput.placeholder'));
  // The list is open exactly while there are matches. The ARIA attributes depend on the same value
  // as the dropdown, so they don't refer to options that aren't rendered.
  const isListOpen = mentions.filtered.length > 0;
  return (
    <div
      className={cn(
        'flex shrink-0 gap-1 rounded-md border border-input focus-within:border-ring',
        compact ? 'mx-2 mb-2 items-end p-0.5' : 'mx-3 mb-3 flex-col p-1.5',
      )}
    >
      <textarea
        ref={field}
        data-message-field
        rows={1}
        value={text}
        disabled={disabled}
        onChange={({ target }) => {
          changeDraft(draftKey, { text: target.value }, draft);
          // Gets the value from the event, because `text` still holds the previous one until the
          // next render.
          mentions.followText(target.value, target.selectionStart);
        }}
        onKeyDown={followKeys}
        onBlur={mentions.close}
        placeholder={label}
        aria-label={label}
        aria-autocomplete="list"
        aria-haspopup="listbox"
        aria-controls={isListOpen ? listId : undefined}
        aria-activedescendant={isListOpen ? mentionOptionId(listId, mentions.activeIndex) : undefined}
        className="field-sizing-content max-h-50 min-h-7 w-full resize-none bg-transparent px-1.5 py-1 text-sm outline-none placeholder:text-muted-foreground disabled:opacity-50"
      />
      {file && (
        <AttachmentChip
          file={file}
          onRemove={() => {
            detachFile(draftKey);
            // The chip disappears together with the button that was clicked, and the focus would
            // be lost with it.
            field.current?.focus();
          }}
        />
      )}
      <MessageInputToolbar
        field={field}
        disabled={disabled}
        canSend={canSend}
        file={file}
        compact={compact}
        onAttach={(chosen) => void attachFile(draftKey, chosen)}
        onMention={mentions.trigger}
        onSend={send}
      />
      {isListOpen && (
        <MentionDropdown
          id={listId}
          items={mentions.filtered}
          activeIndex={mentions.activeIndex}
          onPick={mentions.pick}
          anchor={field}
        />
      )}
    </div>
  );
}
