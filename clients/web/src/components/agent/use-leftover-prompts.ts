// Prompts that the user was writing when their pod ended, in any window or while none was open: they are offered to be copied.
import { getPodState } from '@corvantile/desktop-adapter/service-registry.ts';
import { useEffect } from 'react';
import { draftKeyOf, draftsRestored, storedDraftKeys } from '@/lib/drafts/draft-storage.ts';
import { keepLeftoverText } from '@/lib/drafts/leftover-texts.ts';
import { discardDraft, readDraft } from '@/lib/drafts/message-drafts.ts';
import { type Translator, useTranslations } from '@/lib/i18n/translations.tsx';
import { getPodDisplayName } from '@/lib/pods/pod-display-name.ts';
import { refetchPod, usePodStore } from '@/lib/pods/pod-store.ts';

/** Paused and orphaned pods may run again. */
const ENDED = ['terminated', 'failed', 'error', 'completed'];

/** `asked` has the pods that were fetched because of their prompt. */
function keepLeftoverPrompts(t: Translator, asked: Set<string>): void {
  const prefix = draftKeyOf('agent-prompts', '');
  for (const key of storedDraftKeys('agent-prompts')) {
    if (!key.startsWith(prefix)) continue;
    const { text, sending } = readDraft(key);
    // A prompt that is being sent returns to the draft if that fails.
    if (!text.trim() || sending.length > 0) continue;
    const podKey = key.slice(prefix.length);
    const pod = getPodState().cache.pod(podKey);
    if (!pod && !asked.has(podKey)) {
      asked.add(podKey);
      refetchPod(podKey);
    }
    if (!pod || !ENDED.includes(pod.status)) continue;
    keepLeftoverText(t('podEnded', { pod: getPodDisplayName(pod, 40) }), text);
    discardDraft(key);
  }
}

export function useLeftoverPrompts(): void {
  const t = useTranslations('leftoverTexts');
  useEffect(() => {
    const asked = new Set<string>();
    const keep = () => keepLeftoverPrompts(t, asked);
    void draftsRestored.then(keep);
    return usePodStore.subscribe(keep);
  }, [t]);
}
