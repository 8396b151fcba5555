// The title of a pod's pane, followed live.
import { getPodDisplayName, getShortPodKey } from '@/lib/pods/pod-display-name.ts';
import { usePod } from '@/lib/pods/pod-store.ts';

/** The fallback or the short key until the pod is loaded. */
export function usePodTitle(podKey: string | null | undefined, fallback?: string): string {
  const pod = usePod(podKey);
  if (pod) return getPodDisplayName(pod, Number.POSITIVE_INFINITY);
  return fallback ?? (podKey ? getShortPodKey(podKey) : '');
}
