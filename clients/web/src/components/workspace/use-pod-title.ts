// The title of a pod's pane, followed live.
import { getPodDisplayName, getShortPodKey } from '@/lib/pods/pod-display-name.ts';
import { usePod } from '@/lib/pods/pod-store.ts';

/** While the pod is not known here, the fallback or the short key stands for it. */
export function usePodTitle(podKey: string | null | undefined, fallback?: string): string {
  const pod = usePod(podKey);
  if (pod) return getPodDisplayName(pod, Number.POSITIVE_INFINITY);
  return fallback ?? (podKey ? getShortPodKey(podKey) : '');
}
