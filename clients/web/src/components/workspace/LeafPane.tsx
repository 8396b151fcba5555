// One pane of the grid: the agent panel for a pod that talks by messages, a terminal for every other.
import { memo, useCallback } from 'react';
import { EarlyPrompt } from '@/components/agent/EarlyPrompt.tsx';
import { POD_MODE_ACP } from '@/components/pod-creation/interaction-modes.ts';
import { onDemand } from '@/components/ui/on-demand.tsx';
import { usePod } from '@/lib/pods/pod-store.ts';
import { useWorkspaceStore } from '@/lib/workspace/workspace-store.ts';
import { PaneBoundary } from './PaneBoundary.tsx';
import { PaneFrame } from './PaneFrame.tsx';
import { TerminalPane } from './TerminalPane.tsx';
import { useRestoring } from './use-restoring.ts';
import { WaitingPane } from './WaitingPane.tsx';

/**
 * Finds a pane's pod by the pane's id and picks what to draw from the pod's interaction mode. The
 * agent panel's code is loaded on demand, with an early prompt in its place until then. Both kinds
 * get the same props, and a boundary keyed by the pod surrounds them.
 */
const AgentPanel = onDemand(
  async () => {
    const { AgentPanel } = await import('@/components/agent/AgentPanel.tsx');
    return { default: AgentPanel };
  },
  (pane) => (
    <WaitingPane {...pane}>
      <EarlyPrompt {...pane} />
    </WaitingPane>
  ),
);

export interface LeafPaneProps {
  paneId: string;
  isActive: boolean;
  onClose: (paneId: string) => void;
  onPopout?: (paneId: string) => void;
}

/** Drawn again only when something about this pane has changed, not while panes are moved or resized. */
export const LeafPane = memo(function LeafPane({ paneId, isActive, onClose, onPopout }: LeafPaneProps) {
  // Selects only the key, a string, so changes to other panes don't redraw this one. It is
  // undefined once the pane is gone, and then nothing is drawn.
  const podKey = useWorkspaceStore((state) => state.panes.find((pane) => pane.id === paneId)?.podKey);
  const pod = usePod(podKey);
  const isRestoring = useRestoring(paneId);
  const close = useCallback(() => onClose(paneId), [onClose, paneId]);
  const popOut = useCallback(() => onPopout?.(paneId), [onPopout, paneId]);
  if (!podKey) return null;
  // popOut exists even without onPopout, so it is passed on only when there is something for it to
  // call.
  const pane = { paneId, podKey, isActive, onClose: close, onPopout: onPopout && popOut };
  // Until the pod is known, its mode is too; after restoring, an unknown pod gets the terminal.
  if (!pod && isRestoring) return <WaitingPane {...pane} />;
  return (
    <PaneBoundary
      of={podKey}
      onClose={close}
      frame={(message) => (
        <PaneFrame paneId={paneId} isActive={isActive}>
          {message}
        </PaneFrame>
      )}
    >
      {pod?.interaction_mode === POD_MODE_ACP ? (
        <AgentPanel {...pane} />
      ) : (
        <TerminalPane {...pane} showHeader />
      )}
    </PaneBoundary>
  );
});
