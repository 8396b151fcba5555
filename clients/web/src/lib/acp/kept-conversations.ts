// How long this window keeps a conversation with an agent in memory. A window that stays open for weeks sees hundreds of
// them, so only those whose panels were closed last are kept. The others come again with the pod's connection when the user
// opens them.
import { useAcpSessionStore } from './acp-session-store.ts';
import { useQuenbyConsoleStore } from './quenby-console-store.ts';

/** More than users switch between. */
const KEPT_WITHOUT_PANEL = 10;

/** How many panels show a pod. */
const panels = new Map<string, number>();
/** Pods whose last panel is closed, in that order. */
const left = new Set<string>();

/** Keeps the conversation while a panel shows the pod; returns the function to call when the panel closes. */
export function keepConversation(podKey: string): () => void {
  panels.set(podKey, (panels.get(podKey) ?? 0) + 1);
  left.delete(podKey);
  return () => {
    const others = (panels.get(podKey) ?? 1) - 1;
    if (others > 0) {
      panels.set(podKey, others);
      return;
    }
    panels.delete(podKey);
    left.add(podKey);
    const [longestAgo] = left;
    if (left.size <= KEPT_WITHOUT_PANEL || longestAgo === undefined) return;
    left.delete(longestAgo);
    useAcpSessionStore.getState().clearSession(longestAgo);
    useQuenbyConsoleStore.getState().clearSession(longestAgo);
  };
}
