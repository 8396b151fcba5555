// The prompts that a pod's agent has received, to tell whether a prompt has arrived. Prompts have no ids: each is known by
// its position in the conversation.
import { useAcpSessionStore } from '@/lib/acp/acp-session-store.ts';
import type { ArrivedMessage } from '@/lib/drafts/draft-record.ts';
import { forgetArrived } from '@/lib/drafts/message-drafts.ts';

/** Nothing while the conversation is not known. */
export function promptsOf(podKey: string): ArrivedMessage[] | undefined {
  return useAcpSessionStore
    .getState()
    .cache.get(podKey)
    ?.messages.filter(({ role }) => role === 'user')
    .map(({ text }, index) => ({ id: index + 1, text }));
}

/** How many prompts the agent showed when the last one was sent, by the place of the draft. */
const lastShown = new Map<string, number>();

/** The newest prompt at the time of sending another. */
export function newestPrompt(place: string, podKey: string): number | undefined {
  const shown = promptsOf(podKey)?.length;
  if (shown === undefined) return undefined;
  // A restarted pod has a new agent, whose prompts are counted from the beginning.
  if (shown < (lastShown.get(place) ?? 0)) forgetArrived(place);
  lastShown.set(place, shown);
  return shown;
}
