// Whether a pane covers the window. Only the active one may: it would hide the pane that gets the keys.
import { useState } from 'react';
import { useWorkspaceStore } from '@/lib/workspace/workspace-store.ts';

/** Gives with it what the header's button does. */
export function useMaximized(paneId: string, isActive: boolean): [isMaximized: boolean, toggle: () => void] {
  const [isMaximized, setMaximized] = useState(false);
  if (isMaximized && !isActive) setMaximized(false);
  const toggle = () => {
    // The next keys are meant for the content; on the button, Enter would shrink the pane again.
    useWorkspaceStore.getState().setActivePane(paneId);
    setMaximized(!isMaximized);
  };
  return [isMaximized, toggle];
}
