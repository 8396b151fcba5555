// Corrects a message where it stands. What can't be saved stays in the field, and so does what was begun when its writer
// comes back to the channel.
import { type KeyboardEvent, useState } from 'react';
import { toast } from 'sonner';
import { Button } from '@/components/ui/Button.tsx';
import { Textarea } from '@/components/ui/Textarea.tsx';
import type { ChannelMessagePayload } from '@/lib/channels/channel-client.ts';
import { draftKeyOf, readStoredDraft, storeDraft, useStoredText } from '@/lib/drafts/draft-storage.ts';
import { getLocalizedErrorMessage } from '@/lib/errors/api-error.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { useLatestOnly } from '@/lib/session/latest-only.ts';
import type { ChannelMessageView } from './channel-message-view.ts';
import { standingMentions } from './mention-text.ts';
import { extractMentionMap } from './message-content.ts';

export interface MessageEditorProps {
  message: ChannelMessageView;
  onSave: (payload: ChannelMessagePayload) => Promise<void>;
  onClose: () => void;
  t: Translator;
}

const placeOf = (messageId: number) => draftKeyOf('message-edits', messageId);

/** An edit that says what the message says is saved: only the answer was lost. */
export function hasBegunEdit({ id, body }: ChannelMessageView): boolean {
  const text = readStoredDraft(placeOf(id));
  return text !== undefined && text !== body;
}

export function MessageEditor({ message, onSave, onClose, t }: MessageEditorProps) {
  const [place] = useState(() => placeOf(message.id));
  const text = useStoredText(place) ?? message.body;
  const requests = useLatestOnly();
  const [saving, setSaving] = useState(false);
  const close = () => {
    storeDraft(place, undefined);
    onClose();
  };

  const save = async () => {
    const source = text.trim();
    if (!source || text === message.body) {
      close();
      return;
    }
    const turn = requests.start();
    setSaving(true);
    try {
      await onSave({
        source,
        mentions: standingMentions(source, extractMentionMap(message.content)),
        attachment_key: message.content?.attachment_key,
      });
      // What was typed meanwhile is a further correction, here or where its writer came back to.
      if (readStoredDraft(place) !== text) setSaving(false);
      else if (turn.newest()) close();
      else storeDraft(place, undefined);
    } catch (error) {
      toast.error(getLocalizedErrorMessage(error, t, t('common.error')));
      setSaving(false);
    }
  };

  const followKeys = (event: KeyboardEvent) => {
    if (event.nativeEvent.isComposing) return;
    // The keys of the conversation around it are not meant here.
    event.stopPropagation();
    if (event.key === 'Escape') {
      close();
    } else if (event.key === 'Enter' && !event.shiftKey) {
      event.preventDefault();
      if (!saving) void save();
    }
  };

  return (
    <div className="py-1">
      <Textarea
        autoFocus
        value={text}
        onFocus={({ currentTarget }) => currentTarget.setSelectionRange(text.length, text.length)}
        onChange={(event) => storeDraft(place, event.target.value)}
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
