// What a pane shows of its pod: the pod itself while it runs, else why it can't be shown.
import type { ReactNode } from 'react';
import { usePodStore } from '@/lib/pods/pod-store.ts';
import { PaneBoundary } from './PaneBoundary.tsx';
import { PaneErrorState } from './PaneErrorState.tsx';
import { PaneLoadingState } from './PaneLoadingState.tsx';
import { PaneReconnectingState } from './PaneReconnectingState.tsx';
import type { PodStatus } from './use-pod-status.ts';

export interface PodPaneBodyProps {
  podKey: string;
  status: PodStatus;
  onClose?: () => void;
  /** The running pod's terminal or agent. */
  children: ReactNode;
}

export function PodPaneBody({ podKey, status, onClose, children }: PodPaneBodyProps) {
  const initProgress = usePodStore((state) => state.initProgress[podKey]);
  if (status.isPodReady) {
    return (
      <PaneBoundary of={podKey} onClose={onClose}>
        {children}
      </PaneBoundary>
    );
  }
  if (status.podError !== null)
    return <PaneErrorState error={status.podError} onRetry={status.onRetry} onClose={onClose} />;
  if (status.podStatus === 'orphaned') return <PaneReconnectingState onClose={onClose} />;
  return <PaneLoadingState podStatus={status.podStatus} initProgress={initProgress} onClose={onClose} />;
}
