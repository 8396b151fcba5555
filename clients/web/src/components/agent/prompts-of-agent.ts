// What a pod's agent has got from people, to tell whether a prompt has arrived. Prompts have no ids: each is known by its
// place among them.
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

/** By the place of the draft, how many prompts the agent showed when one was last sent from there. */
const lastShown = new Map<string, number>();

/** The newest prompt before one that is sent now. */
export function newestPrompt(place: string, podKey: string): number | undefined {
  const shown = promptsOf(podKey)?.length;
  if (shown === undefined) return undefined;
  // A pod that has started again has a new agent, whose prompts count from one.
  if (shown < (lastShown.get(place) ?? 0)) forgetArrived(place);
  lastShown.set(place, shown);
  return shown;
}
