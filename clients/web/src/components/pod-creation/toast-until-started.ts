// Dismisses the toast "Pod created! Waiting for it to start", which covers the new pane, as soon as the pod has started.
import { getPodState } from '@corvantile/desktop-adapter/service-registry.ts';
import type { ExternalToast } from 'sonner';
import { toast } from 'sonner';
import { usePodStore } from '@/lib/pods/pod-store.ts';

/** `show` has to show the toast with the given options. */
export function toastUntilStarted(podKey: string, show: (options: ExternalToast) => string | number): void {
  let stopWatching = () => {};
  const id = show({ onAutoClose: () => stopWatching(), onDismiss: () => stopWatching() });
  stopWatching = usePodStore.subscribe(() => {
    // A pod that isn't in the store yet has just been created.
    const status = getPodState().cache.pod(podKey)?.status ?? 'initializing';
    if (status === 'initializing') return;
    stopWatching();
    toast.dismiss(id);
  });
}
