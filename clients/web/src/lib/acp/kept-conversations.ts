// How long this window keeps a conversation with an agent. It can be long, and a window that stays open for weeks sees
// hundreds: once its last panel is closed, it stays only until enough others were left after it. Whoever opens it again
// gets it with the pod's connection.
import { useAcpSessionStore } from './acp-session-store.ts';
import { useQuenbyConsoleStore } from './quenby-console-store.ts';

/** More than people go to and fro between. */
const KEPT_WITHOUT_PANEL = 10;

/** How many panels show a pod. */
const panels = new Map<string, number>();
/** Pods whose last panel is closed, in that order. */
const left = new Set<string>();

/** For as long as a panel shows the pod; gives what ends it. */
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
