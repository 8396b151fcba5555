// The draft of a message that can't be sent, because the conversation is closed to the user: archived, for example. Once it is
// open again, the draft is in its input field.
import { changeDraft, useDraft } from '@/lib/drafts/message-drafts.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { LeftoverText } from './LeftoverText.tsx';

export function UnsentText({ draftKey }: { draftKey: string }) {
  const t = useTranslations('leftoverTexts');
  const { text } = useDraft(draftKey);
  if (!text.trim()) return null;
  return (
    <LeftoverText
      reason={t('notSent')}
      text={text}
      onClose={() => changeDraft(draftKey, { text: '' })}
      className="m-3 shrink-0"
    />
  );
}
