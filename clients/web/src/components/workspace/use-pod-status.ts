// Whether a pane's pod can be shown, or what is in the way. A pod that this window doesn't know yet is fetched.
import type { CachedPod } from '@corvantile/state/pod/pod-records.ts';
import { useEffect, useRef, useState } from 'react';
import { isAlreadyGone } from '@/lib/errors/api-error.ts';
import { refetchPod, usePod, usePodStore } from '@/lib/pods/pod-store.ts';
import { useRenewal } from '@/lib/realtime/use-renewal.ts';

const MAX_FETCH_RETRIES = 3;
const NOT_LOADED = 'Failed to load pod';

export interface PodStatus {
  /** "unknown" while the pod is not known here. */
  podStatus: string;
  /** It runs: its terminal or its agent can be shown. */
  isPodReady: boolean;
  podError: string | null;
  /** Loads the pod again after a failure. Absent when that can't help. */
  onRetry?: () => void;
}

const LIVE = ['unknown', 'initializing', 'running'];

/** The pod has ended, or doesn't run at the moment. */
export function hasEnded({ podStatus }: Pick<PodStatus, 'podStatus'>): boolean {
  return !LIVE.includes(podStatus);
}

/** The text for a pod that has failed or was terminated; null for any other. */
function podErrorOf(pod: CachedPod): string | null {
  switch (pod.status) {
    case 'failed':
      return 'Pod failed';
    case 'terminated':
      return 'Pod terminated';
    case 'error':
      return pod.error_message || 'Pod error';
    default:
      return null;
  }
}

export function podStatusOf(pod: CachedPod | undefined, loadError: string | null): PodStatus {
  if (pod?.status) {
    return { podStatus: pod.status, isPodReady: pod.status === 'running', podError: podErrorOf(pod) };
  }
  return { podStatus: loadError ? 'error' : 'unknown', isPodReady: false, podError: loadError };
}

export function usePodStatus(podKey: string): PodStatus {
  const pod = usePod(podKey);
  const [loadError, setLoadError] = useState<string | null>(null);
  const loading = useRef({ isOver: false, tries: 0 });
  const [retries, setRetries] = useState(0);

  // biome-ignore lint/correctness/useExhaustiveDependencies: `retries` starts another attempt
  useEffect(() => {
    const progress = loading.current;
    if (pod || progress.isOver || progress.tries >= MAX_FETCH_RETRIES) return;
    progress.tries++;
    usePodStore
      .getState()
      .fetchPod(podKey)
      .then(
        () => {
          progress.isOver = true;
        },
        (failure: unknown) => {
          progress.isOver = isAlreadyGone(failure);
          setLoadError(progress.isOver ? 'Pod not found' : NOT_LOADED);
        },
      );
  }, [podKey, pod, retries]);

  // Events that were missed during a break of the connection are not sent again.
  useRenewal(async () => refetchPod(podKey), {});

  const status = podStatusOf(pod, loadError);
  if (status.podError !== NOT_LOADED) return status;
  const onRetry = () => {
    loading.current = { isOver: false, tries: 0 };
    setLoadError(null);
    setRetries(retries + 1);
  };
  return { ...status, onRetry };
}
