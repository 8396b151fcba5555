// The empty frame of a pane whose content is loading.
import type { ReactNode } from 'react';
import { PaneFrame } from './PaneFrame.tsx';
import { PaneHeader } from './PaneHeader.tsx';
import { usePodStatus } from './use-pod-status.ts';

export interface WaitingPaneProps {
  paneId: string;
  podKey: string;
  isActive: boolean;
  /** What takes the keys until then. */
  children?: ReactNode;
}

export function WaitingPane({ paneId, podKey, isActive, children }: WaitingPaneProps) {
  // Asks for the pod as well.
  const isKnown = usePodStatus(podKey).podStatus !== 'unknown';
  return (
    <PaneFrame paneId={paneId} isActive={isActive}>
      {isKnown ? (
        <PaneHeader podKey={podKey} dotClass="bg-boundary" dotLabel="Loading" />
      ) : (
        <div className="h-8 shrink-0 border-b bg-muted" />
      )}
      {children}
    </PaneFrame>
  );
}
