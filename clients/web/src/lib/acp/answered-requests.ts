// The windows of this application share a pod's connection, so the relay doesn't report to a window what another window has
// answered. The windows tell each other instead.
import { useAcpSessionStore } from './acp-session-store.ts';

const CHANNEL = 'corvantile.answered-agent-requests';

interface Answered {
  podKey: string;
  requestId: string;
}

/** The request is gone, here and in every other window that shows the pod. */
export function forgetRequestEverywhere(podKey: string, requestId: string): void {
  useAcpSessionStore.getState().removePermissionRequest(podKey, requestId);
  const channel = new BroadcastChannel(CHANNEL);
  channel.postMessage({ podKey, requestId } satisfies Answered);
  channel.close();
}

/** Returns the function that ends the subscription. */
export function followAnswersOfOtherWindows(): () => void {
  const channel = new BroadcastChannel(CHANNEL);
  channel.onmessage = ({ data }: MessageEvent<Answered>) =>
    useAcpSessionStore.getState().removePermissionRequest(data.podKey, data.requestId);
  return () => channel.close();
}
