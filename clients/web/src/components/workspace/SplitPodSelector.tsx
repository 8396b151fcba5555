// Asks which pod goes into the other half of a pane that is being split.
import type { SplitDirection } from '@/lib/workspace/split-tree.ts';
import { useWorkspaceStore } from '@/lib/workspace/workspace-store.ts';
import { PodSelectorModal } from './PodSelectorModal.tsx';

export interface SplitPodSelectorProps {
  paneId: string;
  /** "horizontal" puts the pod at the right, "vertical" below; null closes the dialog. */
  direction: SplitDirection | null;
  /** A pod was chosen, or the dialog was cancelled. */
  onDone: () => void;
}

export function SplitPodSelector({ paneId, direction, onDone }: SplitPodSelectorProps) {
  const panes = useWorkspaceStore((state) => state.panes);
  const setActivePane = useWorkspaceStore((state) => state.setActivePane);
  if (!direction) return null;
  return (
    <PodSelectorModal
      openPodKeys={panes.map((pane) => pane.podKey)}
      onSelect={(podKey) => {
        useWorkspaceStore.getState().splitPane(paneId, direction, podKey);
        onDone();
      }}
      onClose={() => {
        // The user types on in the pane; otherwise the focus would return to the header's button.
        setActivePane(paneId);
        onDone();
      }}
    />
  );
}
