// The draft of a message that can't be sent any more, because its channel was archived or the user has left it. If the channel
// is open to them again, the draft is in its input field.
import { LeftoverText } from '@/components/ui/LeftoverText.tsx';
import { changeDraft } from '@/lib/drafts/message-drafts.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useChannelDraft } from './channel-drafts.ts';

export function UnsentMessage({ channelId }: { channelId: number }) {
  const t = useTranslations('leftoverTexts');
  const { draft, draftKey } = useChannelDraft(channelId);
  if (!draft.text.trim()) return null;
  return (
    <LeftoverText
      reason={t('notSent')}
      text={draft.text}
      onClose={() => changeDraft(draftKey, { text: '' })}
      className="mx-3 mb-3 shrink-0"
    />
  );
}
