// Whether a pane's pod can be shown, or what is in the way. A pod that this window doesn't know yet is fetched.
import type { CachedPod } from '@corvantile/state/pod/pod-records.ts';
import { useEffect, useRef, useState } from 'react';
import { isAlreadyGone } from '@/lib/errors/api-error.ts';
import { refetchPod, usePod, usePodStore } from '@/lib/pods/pod-store.ts';
import { reconnectRegistry } from '@/lib/realtime/reconnect-registry.ts';

const MAX_FETCH_RETRIES = 3;
const NOT_LOADED = 'Failed to load pod';

export interface PodStatus {
  /** "unknown" while the pod is not known here. */
  podStatus: string;
  /** It runs: its terminal or its agent can be shown. */
  isPodReady: boolean;
  podError: string | null;
  /** For a pod that could not be loaded, though it may be there. */
  onRetry?: () => void;
}

const LIVE = ['unknown', 'initializing', 'running'];

/** It runs no more, or not now. */
export function hasEnded({ podStatus }: Pick<PodStatus, 'podStatus'>): boolean {
  return !LIVE.includes(podStatus);
}

/** What ended a pod, as people read it; null for a pod that has not come to grief. */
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

  // biome-ignore lint/correctness/useExhaustiveDependencies: a person asks for another try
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

  // What became of it while the connection was away, no event tells any more.
  useEffect(
    () => reconnectRegistry.register({ name: 'pod:pane', priority: 'low', fn: () => refetchPod(podKey) }),
    [podKey],
  );

  const status = podStatusOf(pod, loadError);
  if (status.podError !== NOT_LOADED) return status;
  const onRetry = () => {
    loading.current = { isOver: false, tries: 0 };
    setLoadError(null);
    setRetries(retries + 1);
  };
  return { ...status, onRetry };
}
