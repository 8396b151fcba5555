// The open pods: side by side in a wide window, one at a time in a narrow one.
import { useCallback, useEffect, useState } from 'react';
import { onDemand } from '@/components/ui/on-demand.tsx';
import { CenteredSpinner } from '@/components/ui/Spinner.tsx';
import { useBreakpoint } from '@/lib/navigation/use-breakpoint.ts';
import { openTerminalWindow } from '@/lib/window/windowing.ts';
import { useWorkspaceStore } from '@/lib/workspace/workspace-store.ts';
import { PodSelectorModal } from './PodSelectorModal.tsx';
import { TerminalGrid } from './TerminalGrid.tsx';

const MobileTerminals = onDemand(() => import('./MobileTerminals.tsx'), <CenteredSpinner />);

export function WorkspaceManager({ className }: { className?: string }) {
  const isHydrated = useWorkspaceStore((state) => state._hasHydrated);
  const panes = useWorkspaceStore((state) => state.panes);
  const { isMobile } = useBreakpoint();
  const [isSelecting, setSelecting] = useState(false);
  const selectPod = useCallback(() => setSelecting(true), []);
  /** The pane stays open: the pod is then shown in both windows. */
  const popOut = useCallback((paneId: string) => {
    const { panes, setActivePane } = useWorkspaceStore.getState();
    const pane = panes.find(({ id }) => id === paneId);
    if (!pane) return;
    // Otherwise the button keeps the focus, and Enter opens another window when the user comes back.
    setActivePane(paneId);
    openTerminalWindow(pane.podKey);
  }, []);

  // The active pane gets the focus when the user comes back, even if the pod they used last has ended meanwhile.
  useEffect(() => {
    const { focusRequest, activePane, setActivePane } = useWorkspaceStore.getState();
    if (!focusRequest && activePane) setActivePane(activePane);
  }, []);

  if (!isHydrated) return <CenteredSpinner />;
  return (
    <>
      {isMobile ? (
        <MobileTerminals onAddNew={selectPod} className={className} />
      ) : (
        <TerminalGrid onPopout={popOut} onAddNew={selectPod} className={className} />
      )}
      {isSelecting && (
        <PodSelectorModal
          openPodKeys={panes.map((pane) => pane.podKey)}
          onSelect={(podKey) => {
            useWorkspaceStore.getState().addPane(podKey);
            setSelecting(false);
          }}
          onClose={() => setSelecting(false)}
        />
      )}
    </>
  );
}
