// The name of a message's sender.
import { getPodDisplayName, type NamedPod } from '@/lib/pods/pod-display-name.ts';
import { usePod } from '@/lib/pods/pod-store.ts';
import type { ChannelMessageView } from './channel-message-view.ts';

/** Uses the current name of a pod, which may have changed since the message. */
export function useSenderName(message: ChannelMessageView): string {
  return senderName(message, usePod(message.pod?.podKey));
}

export function senderName({ pod, user }: ChannelMessageView, known?: NamedPod): string {
  if (pod) return getPodDisplayName(known ?? { pod_key: pod.podKey, alias: pod.alias, agent: pod.agent });
  return user?.name || user?.username || 'Unknown';
}
