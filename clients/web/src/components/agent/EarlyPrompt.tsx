// Takes what the user types for an agent that isn't there yet, since its pod is starting or its code is loading. It is the draft
// of the agent's prompt, which shows it later.
import { useFocusRequest } from '@/components/workspace/pane-focus.ts';
import { useDraftKey } from '@/lib/drafts/draft-storage.ts';
import { changeDraft, useDraft } from '@/lib/drafts/message-drafts.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { usePromptFocus } from './use-prompt-focus.ts';

export function EarlyPrompt({ paneId, podKey }: { paneId: string; podKey: string }) {
  const t = useTranslations('acp.promptInput');
  const place = useDraftKey('agent-prompts', podKey);
  const draft = useDraft(place);
  return (
    <textarea
      ref={usePromptFocus(useFocusRequest(paneId))}
      data-prompt
      value={draft.text}
      onChange={({ target }) => changeDraft(place, { text: target.value }, draft)}
      // Nothing can be sent yet: the text stays in the prompt.
      onKeyDown={(event) => {
        if (event.key === 'Enter' && !event.shiftKey) event.preventDefault();
      }}
      aria-label={t('placeholder')}
      className="sr-only"
    />
  );
}
