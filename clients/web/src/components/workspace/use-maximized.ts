// Whether a pane is maximized. Only the active pane may be: any other would hide the pane that has the focus.
import { useState } from 'react';
import { useWorkspaceStore } from '@/lib/workspace/workspace-store.ts';

/** `toggle` is the action of the header's button. */
export function useMaximized(paneId: string, isActive: boolean): [isMaximized: boolean, toggle: () => void] {
  const [isMaximized, setMaximized] = useState(false);
  if (isMaximized && !isActive) setMaximized(false);
  const toggle = () => {
    // Moves the focus to the content; on the button, Enter would restore the pane.
    useWorkspaceStore.getState().setActivePane(paneId);
    setMaximized(!isMaximized);
  };
  return [isMaximized, toggle];
}
