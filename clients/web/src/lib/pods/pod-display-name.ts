// The displayed names of pods.
import { cutText } from '@/lib/i18n/cut-text.ts';

/** The fields for the label. A `CachedPod` has all of them. */
export interface NamedPod {
  pod_key: string;
  alias?: string;
  title?: string;
  ticket?: { title?: string; slug?: string };
  loop?: { name?: string };
  agent?: { name?: string };
}

const SHORT_KEY_LENGTH = 8;

export function getShortPodKey(podKey: string): string {
  return podKey.slice(0, SHORT_KEY_LENGTH);
}

/** The label of a pod: its alias, else its task, else its agent and key. */
export function getPodDisplayName(pod: NamedPod, maxLength = 20): string {
  for (const name of [pod.alias, pod.ticket?.title, pod.loop?.name, pod.title]) {
    const text = name?.trim();
    if (text) return text.length > maxLength ? `${cutText(text, maxLength - 3)}...` : text;
  }
  if (pod.ticket?.slug) return pod.ticket.slug;
  const agent = pod.agent?.name?.trim();
  return agent ? `${agent} (${getShortPodKey(pod.pod_key)})` : `${getShortPodKey(pod.pod_key)}...`;
}

/** The name to insert after "@" in a message: one word. */
export function getMentionSafeName(pod: NamedPod): string {
  if (pod.alias) return pod.alias.replace(/\s+/g, '_');
  return pod.ticket?.slug || getShortPodKey(pod.pod_key);
}
