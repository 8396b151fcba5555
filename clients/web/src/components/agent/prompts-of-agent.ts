// What a pod's agent has got from people, to tell whether a prompt has arrived. Prompts have no ids: each is known by its
// place among them.
import { useAcpSessionStore } from '@/lib/acp/acp-session-store.ts';
import { type ArrivedText, forgetArrived, newestOf, type SentText } from '@/lib/saved-text/returned-texts.ts';

/** Without the blanks around them. Nothing while the conversation is not known. */
export function promptsOf(podKey: string): ArrivedText[] | undefined {
  return useAcpSessionStore
    .getState()
    .cache.get(podKey)
    ?.messages.filter(({ role }) => role === 'user')
    .map(({ text }, index) => ({ id: index + 1, text: text.trim() }));
}

/** An agent may leave out the blanks around a prompt. */
export const asShown = (sent: SentText): SentText => ({ ...sent, text: sent.text.trim() });

/** By place, as it was when a prompt was last sent from there. */
const lastNewest = new Map<string, number>();

/** The newest prompt before one that is sent now. */
export function newestPrompt(place: string, podKey: string): number | undefined {
  const prompts = promptsOf(podKey);
  if (!prompts) return undefined;
  const newest = newestOf(prompts);
  // A pod that has started again has a new agent, whose prompts count from one.
  if (newest < (lastNewest.get(place) ?? 0)) forgetArrived(place);
  lastNewest.set(place, newest);
  return newest;
}
