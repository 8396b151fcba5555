// What a pod's agent has got from people, to tell whether a prompt has arrived. Prompts have no ids: each is known by its
// place among them.
import { useAcpSessionStore } from '@/lib/acp/acp-session-store.ts';
import type { ArrivedText } from '@/lib/saved-text/returned-texts.ts';

/** Nothing while the conversation is not known. */
export function promptsOf(podKey: string): ArrivedText[] | undefined {
  return useAcpSessionStore
    .getState()
    .cache.get(podKey)
    ?.messages.filter(({ role }) => role === 'user')
    .map(({ text }, index) => ({ id: index + 1, text }));
}
