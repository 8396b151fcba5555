// What was written for a pod's agent and not sent yet. It outlives the panel and the window.
import { create } from 'zustand';

const storageKey = (podKey: string) => `corvantile.agent-prompt.${podKey}`;

/** By pod key, as far as this window has asked. */
const usePromptDraftStore = create<Readonly<Record<string, string>>>()(() => ({}));

export function readPromptDraft(podKey: string): string {
  const known = usePromptDraftStore.getState()[podKey];
  if (known !== undefined) return known;
  try {
    return window.localStorage.getItem(storageKey(podKey)) ?? '';
  } catch (error) {
    console.warn('The stored prompt is unreadable:', error);
    return '';
  }
}

export function writePromptDraft(podKey: string, text: string): void {
  usePromptDraftStore.setState({ [podKey]: text });
  try {
    if (text) window.localStorage.setItem(storageKey(podKey), text);
    else window.localStorage.removeItem(storageKey(podKey));
  } catch (error) {
    console.warn('The prompt is kept only while this window is open:', error);
  }
}

export function usePromptDraft(podKey: string): string {
  return usePromptDraftStore((drafts) => drafts[podKey]) ?? readPromptDraft(podKey);
}

/** Puts a text that could not be sent back, before what has been typed since. */
export function bringPromptBack(podKey: string, unsent: string): void {
  const typed = readPromptDraft(podKey);
  writePromptDraft(podKey, typed.trim() ? `${unsent}\n${typed}` : unsent);
}
