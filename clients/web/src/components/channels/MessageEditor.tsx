// Edits a message in place. The draft of an edit is stored until it is saved or cancelled.
import { type KeyboardEvent, useState } from 'react';
import { toast } from 'sonner';
import { Button } from '@/components/ui/Button.tsx';
import { Textarea } from '@/components/ui/Textarea.tsx';
import type { ChannelMessagePayload } from '@/lib/channels/channel-client.ts';
import { readStoredDraft, storeDraft, useStoredText } from '@/lib/drafts/draft-storage.ts';
import { getLocalizedErrorMessage } from '@/lib/errors/api-error.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { useLatestOnly } from '@/lib/requests/latest-only.ts';
import type { ChannelMessageView } from './channel-message-view.ts';
import { draftKeyOfEdit } from './edit-draft.ts';
import { mentionsInText } from './mention-text.ts';
import { extractMentionMap } from './message-content.ts';

export interface MessageEditorProps {
  message: ChannelMessageView;
  /**
   * Should be fulfilled only when the message is saved, since the draft may be dropped after that.
   * A rejection keeps the editor open with its text.
   */
  onSave: (payload: ChannelMessagePayload) => Promise<void>;
  onClose: () => void;
  t: Translator;
}

export function MessageEditor({ message, onSave, onClose, t }: MessageEditorProps) {
  // Computed on the first render only, so the draft stays under one key for as long as the editor
  // is mounted.
  const [draftKey] = useState(() => draftKeyOfEdit(message.id));
  // The stored draft is the only state of the text: typing writes to it, and the field shows what
  // is read back. `??` lets an empty draft stand, where `||` would bring the old body back as soon
  // as the user clears the field.
  const text = useStoredText(draftKey) ?? message.body;
  const requests = useLatestOnly();
  const [saving, setSaving] = useState(false);
  // Common exit for cancelling, Escape, unchanged text and a completed save. It drops the draft,
  // so the next edit starts from the message body.
  const close = () => {
    storeDraft(draftKey, undefined);
    onClose();
  };

  const save = async () => {
    const source = text.trim();
    // Clearing the field doesn't delete the message. Empty or unchanged text closes the editor
    // without a request.
    if (!source || text === message.body) {
      close();
      return;
    }
    // Taken before the request, so that `newest()` can be asked afterwards. If it returns false,
    // the draft is dropped without calling `onClose`.
    const turn = requests.start();
    setSaving(true);
    try {
      await onSave({
        source,
        mentions: mentionsInText(source, extractMentionMap(message.content)),
        attachment_key: message.content?.attachment_key,
      });
      // If the user has typed meanwhile, that is a further edit.
      if (readStoredDraft(draftKey) !== text) setSaving(false);
      else if (turn.newest()) close();
      else storeDraft(draftKey, undefined);
    } catch (error) {
      // The draft isn't touched, so the text stays in the field and can be saved again.
      toast.error(getLocalizedErrorMessage(error, t, t('common.error')));
      setSaving(false);
    }
  };

  const followKeys = (event: KeyboardEvent) => {
    if (event.nativeEvent.isComposing) return;
    // The conversation around the editor must not handle its keys.
    event.stopPropagation();
    if (event.key === 'Escape') {
      close();
    } else if (event.key === 'Enter' && !event.shiftKey) {
      // Otherwise the textarea would also insert a line break.
      event.preventDefault();
      // The button's loading state doesn't hold back keys, so a second Enter during a save is
      // ignored here.
      if (!saving) void save();
    }
  };

  return (
    <div className="py-1">
      <Textarea
        autoFocus
        value={text}
        onChange={(event) => storeDraft(draftKey, event.target.value)}
        onKeyDown={followKeys}
        aria-label={t('channels.messages.editMessage')}
        className="field-sizing-content max-h-80 resize-none"
      />
      <div className="mt-1 flex items-center gap-2">
        <Button size="sm" loading={saving} onClick={save}>
          {t('channels.messages.save')}
        </Button>
        <Button size="sm" variant="ghost" onClick={close}>
          {t('channels.messages.cancel')}
        </Button>
        <span className="text-muted-foreground text-xs">{t('channels.messages.editHint')}</span>
      </div>
    </div>
  );
}
